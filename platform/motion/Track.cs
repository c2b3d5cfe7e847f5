using System.Numerics;

namespace Platform;

/// <summary>The keyframes of one field, together with the object or component that they animate.</summary>
sealed class Track
{
    readonly object target;
    readonly float[] times;
    readonly Action<object, Vector4>? setInterpolated;
    readonly Vector4[] vectors = [];
    readonly Action<object, object?>? setValue;
    readonly object?[] values = [];
    int lastAppliedKey = -1;

    /// <summary>Throws a <see cref="FormatException"/> if the keyframes don't match the object.</summary>
    internal Track(SceneObject root, KeyframeTrack keys)
    {
        var animated = keys.Path == "." ? root : root.FindChild(keys.Path);
        if (animated is null)
            throw new FormatException($"Object \"{keys.Path}\" not found.");

        if (keys.T == null || keys.V == null || keys.T.Length == 0 || keys.T.Length != keys.V.Length)
            throw new FormatException($"{keys.Path} {keys.Field} must have the same number of times and values.");

        times = keys.T;
        if (keys.Field == nameof(SceneObject.Active))
        {
            target = animated;
            values = Array.ConvertAll(keys.V, static v => ValueParser.Parse(v, typeof(bool)));
            setValue = static (to, on) => ((SceneObject)to).SetActive((bool)on!);
            return;
        }

        string field = keys.Field ?? "";
        int dot = field.IndexOf('.');
        target = dot < 0 ? animated : FindComponent(animated, typeName: field[..dot], keys.Path);

        string memberName = field[(dot + 1)..];
        var member = Member.Find(target.GetType(), memberName)
            ?? throw new FormatException($"Unknown field {field}.");

        if (Interpolation.Supports(member.Type))
        {
            vectors = Array.ConvertAll(keys.V, v => Interpolation.Parse(v, member.Type));
            setInterpolated = Interpolation.GetSetter(member);
        }
        else
        {
            values = Array.ConvertAll(keys.V, v => Parse(v, member));
            setValue = member.Set;
        }
    }

    internal void Apply(float time)
    {
        int nextKey = 0;
        while (nextKey < times.Length && times[nextKey] <= time + Clock.Tolerance)
            nextKey++;
        int currentKey = Math.Max(nextKey - 1, 0);

        if (setValue != null)
        {
            // Setting these values is slow, so do it only when a new keyframe is reached.
            if (currentKey != lastAppliedKey)
            {
                lastAppliedKey = currentKey;
                setValue(target, values[currentKey]);
            }

            return;
        }

        var vector = vectors[currentKey];
        if (nextKey > 0 && nextKey < times.Length)
        {
            float progress = Math.Max(0, time - times[currentKey]) / (times[nextKey] - times[currentKey]);
            vector = Vector4.Lerp(vector, vectors[nextKey], progress);
        }

        setInterpolated!(target, vector);
    }

    /// <summary>
    /// Makes the next <see cref="Apply"/> set the value again, even if the keyframe is still the same.
    /// </summary>
    internal void Reset() => lastAppliedKey = -1;

    static Component FindComponent(SceneObject owner, string typeName, string path) =>
        owner.Components.Find(c => IsOrDerivesFrom(c.GetType(), typeName))
        ?? throw new FormatException($"\"{path}\" has no {typeName}.");

    static bool IsOrDerivesFrom(Type? type, string name) =>
        type != null && (type.Name == name || IsOrDerivesFrom(type.BaseType, name));

    static object? Parse(string text, Member member) => member.Kind switch
    {
        ValueKind.Plain => ValueParser.Parse(text, member.Type),
        ValueKind.Asset => SceneBuilder.LoadAsset(member.Type, text),
        _ => throw new FormatException($"Clips can't animate {member.Name}."),
    };
}
