namespace net;

/// <summary>A picture or music record that players collect panel by panel.</summary>
public interface IPanels
{
    const int PanelsPerPicture = 9, PanelsPerRecord = 16;

    string Id { get; }

    PanelsState State { get; set; }

    /// <summary>Number of panels needed to complete the picture or record.</summary>
    int Size { get; }

    /// <summary>Indexes of the collected panels, in the order in which the player got them.</summary>
    List<int> Held { get; }

    /// <summary>The <see cref="PanelState"/> of each panel.</summary>
    List<int> Panels { get; }

    bool IsFull => Held.Count == Size;

    bool HasNew => Panels.Contains((int)PanelState.New);

    /// <summary>Marks new panels as seen. If all panels are collected, this completes the picture or record.</summary>
    void Confirm()
    {
        for (int i = 0; i < Panels.Count; i++)
            if (Panels[i] == (int)PanelState.New)
                Panels[i] = (int)PanelState.Opened;
        if (IsFull && State == PanelsState.Collecting)
            State = PanelsState.Complete;
    }
}
