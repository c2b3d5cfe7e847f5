namespace Platform;

/// <summary>An on/off switch. Only one toggle in each group can be on. Group 0 means no group.</summary>
public sealed class Toggle : Component
{
    /// <summary>Raised when the player switches the toggle, but not when code sets <see cref="Value"/>.</summary>
    public Event Change = new();

    bool value;
    SceneObject mark;

    public int Group { get; set; }

    public bool Value
    {
        get => value;
        set
        {
            SetValueWithoutNotify(value);
            if (value)
            {
                foreach (var other in GetOthersInGroup())
                    other.SetValueWithoutNotify(false);
            }
        }
    }

    /// <summary>Object that is shown while the toggle is on.</summary>
    public SceneObject Mark
    {
        get => mark;
        set
        {
            mark = value;
            UpdateMark();
        }
    }

    /// <summary>
    /// Handles a tap by the player. In a group, a toggle that is on can only be switched off by tapping another one.
    /// </summary>
    internal void Tap()
    {
        bool isSelectedInGroup = value && Group != 0;
        if (isSelectedInGroup)
            return;

        bool isOn = !value;
        var othersToSwitchOff = isOn ? GetOthersInGroup().Where(static other => other.value).ToArray() : [];
        // If this toggle is switched on, the setter also switches off the others.
        Value = isOn;

        foreach (var other in othersToSwitchOff)
            other.Change.Run(other.Self);
        Change.Run(Self);
    }

    protected override void OnCreate() => UpdateMark();

    void SetValueWithoutNotify(bool isOn)
    {
        value = isOn;
        UpdateMark();
    }

    /// <summary>Shows or hides the mark. Does nothing while the scene file is being loaded.</summary>
    void UpdateMark()
    {
        if (mark != null && Self?.Scene != null)
            mark.SetActive(value);
    }

    IEnumerable<Toggle> GetOthersInGroup()
    {
        if (Group == 0 || Self?.Scene == null)
            return [];
        var toggles = Self.Scene.RootList.SelectMany(static root => root.GetAll<Toggle>(includeHidden: true));
        return toggles.Where(other => other != this && other.Group == Group);
    }
}
