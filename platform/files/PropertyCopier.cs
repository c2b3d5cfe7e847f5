using System.Reflection;

namespace Platform;

/// <summary>
/// Takes a number, text or asset over from one component to another as compiled code would: a long list copies its row
/// hundreds of times, and reflection puts each value into a box.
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
                // It leans on what its component only has once it is created: then there is nothing to copy.
                return;
            }
            // A width that follows from the picture must stay unset in the copy.
            if (!EqualityComparer<TValue>.Default.Equals(value, current))
                set((TOwner)to, value);
        }
    }
}
