using System.Linq.Expressions;
using System.Numerics;

namespace Platform;

/// <summary>Sets fields and properties to interpolated numbers, vectors and colors without boxing.</summary>
static class Interpolation
{
    static readonly Dictionary<Member, Action<object, Vector4>> Setters = [];

    /// <summary>Returns whether values of this type can be interpolated.</summary>
    internal static bool Supports(Type type) => GetConverter(type) != null;

    internal static Vector4 Parse(string text, Type type) => ValueParser.Parse(text, type) switch
    {
        float number => new Vector4(number),
        int number => new Vector4(number),
        Vector2 vector => new Vector4(vector, 0, 0),
        Vector3 vector => new Vector4(vector, 0),
        Color color => new Vector4(color.R, color.G, color.B, color.A),
        _ => default,
    };

    internal static Action<object, Vector4> GetSetter(Member member)
    {
        if (!Setters.TryGetValue(member, out var setter))
        {
            // Compiles (owner, value) => ((TOwner)owner).Member = convert(value).
            var owner = Expression.Parameter(typeof(object));
            var value = Expression.Parameter(typeof(Vector4));

            var target = Expression.MakeMemberAccess(
                Expression.Convert(owner, member.Info.DeclaringType!), member.Info);
            var converted = Expression.Invoke(GetConverter(member.Type)!, value);
            var assignment = Expression.Assign(target, converted);

            setter = Expression.Lambda<Action<object, Vector4>>(assignment, owner, value).Compile();
            Setters[member] = setter;
        }

        return setter;
    }

    static LambdaExpression? GetConverter(Type type) =>
        type == typeof(float) ? (Expression<Func<Vector4, float>>)(v => v.X)
        : type == typeof(int) ? (Expression<Func<Vector4, int>>)(v => (int)MathF.Round(v.X))
        : type == typeof(Vector2) ? (Expression<Func<Vector4, Vector2>>)(v => new Vector2(v.X, v.Y))
        : type == typeof(Vector3) ? (Expression<Func<Vector4, Vector3>>)(v => new Vector3(v.X, v.Y, v.Z))
        : type == typeof(Color) ? (Expression<Func<Vector4, Color>>)(v => new Color(v.X, v.Y, v.Z, v.W))
        : null;
}
