using System.Reflection;

namespace Platform;

/// <summary>
/// Copies a property with compiled delegates. Long lists clone their rows hundreds of times, and reflection would box
/// every value.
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
                (value, current) = (get((TOwner)from), get((TOwner)to));
            }
            catch (Exception)
            {
                // The property depends on something that exists only after the component was created, so there is
                // nothing to copy.
                return;
            }
            // Set only values that differ, so that a width that defaults to the image's width stays unset.
            if (!EqualityComparer<TValue>.Default.Equals(value, current))
                set((TOwner)to, value);
        }
    }
}
