using System.Reflection;

namespace Platform;

/// <summary>
/// A method call that a scene file binds to an event. Calls the component of the given type that is nearest to the
/// sender, so that each copy of a template calls its own components.
/// </summary>
sealed record EventCall(Type Type, MethodInfo Method, object? Argument)
{
    internal void Run(SceneObject sender)
    {
        var target = FindTarget(sender);
        if (target == null)
        {
            Log.Error($"{sender.Path}: no {Type.Name} found to call {Method.Name}.");
            return;
        }

        object?[] arguments = Method.GetParameters().Length == 0 ? [] : [Argument];
        Method.Invoke(target, BindingFlags.DoNotWrapExceptions, binder: null, arguments, culture: null);
    }

    Component? FindTarget(SceneObject sender)
    {
        for (var current = sender; current is not null; current = current.Parent)
        {
            if (current.Get(Type) is { } component)
                return component;
        }

        return SceneObject.Find(Type, sender.Scene) ?? SceneObject.Find(Type, scene: null);
    }
}
