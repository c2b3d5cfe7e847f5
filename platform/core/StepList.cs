namespace Platform;

/// <summary>The started components of one pass, by step order and then by creation.</summary>
sealed class StepList(Steps step)
{
    static readonly Comparison<Entry> Order = static (a, b) =>
        a.Order != b.Order ? a.Order.CompareTo(b.Order) : a.Component.Serial.CompareTo(b.Component.Serial);

    readonly List<Entry> entries = [];
    bool sorted = true;

    internal void Add(Component component, Steps steps, int order)
    {
        if ((steps & step) != 0)
        {
            entries.Add(new Entry(component, order));
            sorted = false;
        }
    }

    internal void Run()
    {
        if (!sorted)
        {
            entries.RemoveAll(static e => e.Component.Gone);
            entries.Sort(Order);
            sorted = true;
        }
        int count = entries.Count;
        bool ended = false;
        for (int i = 0; i < count; i++)
        {
            var component = entries[i].Component;
            if (component.Live)
                component.RunStep(step);
            ended |= component.Gone;
        }
        if (ended)
            entries.RemoveAll(static e => e.Component.Gone);
    }

    internal void Clear() => entries.Clear();

    readonly record struct Entry(Component Component, int Order);
}
