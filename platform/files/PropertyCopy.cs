using System.Reflection;

namespace Platform;

/// <summary>
/// Takes a number, text or asset over from one component to another as compiled code would: a long list copies its row
/// hundreds of times, and reflection puts each value into a box.
/// </summary>
abstract class PropertyCopy
{
    internal static PropertyCopy Of(PropertyInfo property) => (PropertyCopy)Activator.CreateInstance(
        typeof(Typed<,>).MakeGenericType(property.DeclaringType!, property.PropertyType), property)!;

    internal abstract void Run(object from, object to);

    sealed class Typed<TOwner, TValue>(PropertyInfo property) : PropertyCopy
        where TOwner : class
    {
        readonly Func<TOwner, TValue> get = property.GetMethod!.CreateDelegate<Func<TOwner, TValue>>();
        readonly Action<TOwner, TValue> set = property.SetMethod!.CreateDelegate<Action<TOwner, TValue>>();

        internal override void Run(object from, object to)
        {
            TValue value, present;
            try
            {
                (value, present) = (get((TOwner)from), get((TOwner)to));
            }
            catch (Exception)
            {
                // It leans on what its component only has once it is created: then there is nothing to copy.
                return;
            }
            // A width that follows from the picture must stay unset in the copy.
            if (!EqualityComparer<TValue>.Default.Equals(value, present))
                set((TOwner)to, value);
        }
    }
}
