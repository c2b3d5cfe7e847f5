namespace Platform;

/// <summary>The components that run in one step of the frame, sorted by step order and creation order.</summary>
sealed class StepList(Steps step)
{
    static readonly Comparison<Entry> EntryOrder = static (a, b) =>
        a.Order != b.Order ? a.Order.CompareTo(b.Order) : a.Component.CreationOrder.CompareTo(b.Component.CreationOrder);

    readonly List<Entry> entries = [];
    bool isSorted = true;

    internal void Add(Component component, Steps componentSteps, int order)
    {
        bool usesStep = (componentSteps & step) != 0;
        if (!usesStep)
            return;
        entries.Add(new Entry(component, order));
        isSorted = false;
    }

    internal void Run()
    {
        if (!isSorted)
        {
            entries.RemoveAll(static e => e.Component.IsDestroyed);
            entries.Sort(EntryOrder);
            isSorted = true;
        }

        // Components that are added during this loop run in the next frame.
        int count = entries.Count;
        bool hasDestroyed = false;

        for (int i = 0; i < count; i++)
        {
            var component = entries[i].Component;
            if (component.IsLive)
                component.RunStep(step);
            hasDestroyed |= component.IsDestroyed;
        }

        if (hasDestroyed)
            entries.RemoveAll(static e => e.Component.IsDestroyed);
    }

    internal void Clear() => entries.Clear();

    readonly record struct Entry(Component Component, int Order);
}
