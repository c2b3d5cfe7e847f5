namespace Velmira;

/// <summary>Finds or creates the objects shared by all screens, such as the dialog and the bars.</summary>
static class SharedObject
{
    /// <summary>Returns the shared instance. If there is none yet, finds it in the scene or creates it.</summary>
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

            var clone = template.Clone();
            clone.Name = name;
            clone.SetParent(kx_uo.GetRootSystem2D());
            instance = clone.Get<T>();
        }

        initialize(instance);
        return instance;
    }
}
