namespace net;

/// <summary>A picture or a record that is won panel by panel.</summary>
public interface IPanels
{
    const int OfPicture = 9, OfRecord = 16;

    string Id { get; }

    PanelsState State { get; set; }

    /// <summary>How many panels make it complete.</summary>
    int Size { get; }

    /// <summary>The panels won, in their order.</summary>
    List<int> Held { get; }

    /// <summary>One for each panel.</summary>
    List<int> Panels { get; }

    bool IsFull => Held.Count == Size;

    bool HasNew => Panels.Contains((int)PanelState.New);

    /// <summary>The player has seen the new panels; with the last of them the whole is complete.</summary>
    void Confirm()
    {
        for (int i = 0; i < Panels.Count; i++)
            if (Panels[i] == (int)PanelState.New)
                Panels[i] = (int)PanelState.Opened;
        if (IsFull && State == PanelsState.Collecting)
            State = PanelsState.Complete;
    }
}
