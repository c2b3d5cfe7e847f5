using System.Reflection;

namespace Platform;

/// <summary>
/// Copies a property through delegates. This is faster than reflection, which matters for lists that clone hundreds of
/// rows.
/// </summary>
abstract class PropertyCopier
{
    internal static PropertyCopier Create(PropertyInfo property) => (PropertyCopier)Activator.CreateInstance(
        typeof(Typed<,>).MakeGenericType(property.DeclaringType!, property.PropertyType), property)!;

    internal abstract void Copy(object from, object to);

    sealed class Typed<TOwner, TValue>(PropertyInfo property) : PropertyCopier
        where TOwner : class
    {
        readonly Func<TOwner, TValue> get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue>>();
        readonly Action<TOwner, TValue> set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();

        internal override void Copy(object from, object to)
        {
            TValue value, current;
            try
            {
                value = get((TOwner)from);
                current = get((TOwner)to);
            }
            catch (Exception)
            {
                // Some properties throw until their component has been created, so there is nothing to copy.
                return;
            }

            // Set only values that differ. Once a sprite's width is set, it no longer adapts to the image.
            if (!EqualityComparer<TValue>.Default.Equals(value, current))
                set((TOwner)to, value);
        }
    }
}
