namespace Velmira;

/// <summary>Finds the objects that all screens share and that live for the whole run.</summary>
static class SharedObject
{
    /// <summary>
    /// The one object of a class: the known one, else one in the loaded scenes, else a new one from its template,
    /// placed under the system root. A new or found one is prepared once, before anybody uses it.
    /// </summary>
    internal static T Get<T>(ref T? instance, Action<T> initialize)
        where T : Component
    {
        if (instance != null)
            return instance;
        instance = SceneObject.Find<T>();
        if (instance == null)
        {
            string name = typeof(T).Name;
            var template = Resources.Load<SceneObject>("IF_Common/" + name);
            if (template == null)
                return null!;
            var made = template.Clone();
            made.Name = name;
            made.SetParent(kx_uo.GetRootSystem2D());
            instance = made.Get<T>();
        }
        initialize(instance);
        return instance;
    }
}
