namespace Platform;

/// <summary>An on-off switch. The toggles of a group other than 0 switch each other off.</summary>
public sealed class Toggle : Component
{
    /// <summary>The player switched it; code that sets <see cref="Value"/> does not count.</summary>
    public Event Change = new();

    bool value;
    SceneObject mark;

    public int Group { get; set; }

    public bool Value
    {
        get => value;
        set
        {
            Switch(value);
            if (value)
            {
                foreach (var other in Others())
                    other.Switch(false);
            }
        }
    }

    /// <summary>Shown while the switch is on.</summary>
    public SceneObject Mark
    {
        get => mark;
        set
        {
            mark = value;
            ShowMark();
        }
    }

    /// <summary>The player's tap. One of a group stays on until another is tapped.</summary>
    internal void Tap()
    {
        if (value && Group != 0)
            return;
        var off = value ? [] : Others().Where(static other => other.value).ToArray();
        Value = !value;
        foreach (var other in off)
            other.Change.Run(other.Self);
        Change.Run(Self);
    }

    protected override void OnCreate() => ShowMark();

    void Switch(bool on)
    {
        value = on;
        ShowMark();
    }

    /// <summary>While a file is read nothing is shown or hidden yet.</summary>
    void ShowMark()
    {
        if (mark != null && Self?.Scene != null)
            mark.SetActive(value);
    }

    IEnumerable<Toggle> Others() => Group == 0 || Self?.Scene == null
        ? []
        : Self.Scene.RootList.SelectMany(static root => root.GetAll<Toggle>(hidden: true))
            .Where(other => other != this && other.Group == Group);
}
