namespace Platform;

/// <summary>An on-off switch. The toggles of a group other than 0 switch each other off.</summary>
public sealed class Toggle : Component
{
    private bool value;
    private SceneObject mark;

    /// <summary>The player switched it; code that sets <see cref="Value"/> does not count.</summary>
    public Event Change = new();

    public int Group { get; set; }

    public bool Value
    {
        get => value;
        set => this.value = value;
    }

    /// <summary>Shown while the switch is on.</summary>
    public SceneObject Mark
    {
        get => mark;
        set => mark = value;
    }
}
