using System.Reflection;

namespace Platform;

/// <summary>
/// A method call that a scene file binds to an event. It goes to the nearest component of the given class, so that
/// clones and templates call components in their own part of the scene.
/// </summary>
sealed record EventCall(Type Type, MethodInfo Method, object? Argument)
{
    internal void Run(SceneObject sender)
    {
        var target = Find(sender);
        if (target == null)
        {
            Log.Error($"{sender.Path}: no {Type.Name} found to call {Method.Name}.");
            return;
        }
        object?[] arguments = Method.GetParameters().Length == 0 ? [] : [Argument];
        Method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);
    }

    Component? Find(SceneObject sender)
    {
        for (var current = sender; current is not null; current = current.Parent)
        {
            if (current.Get(Type) is { } component)
                return component;
        }
        return SceneObject.Find(Type, sender.Scene) ?? SceneObject.Find(Type, null);
    }
}
