namespace Velmira;

/// <summary>Turns a button of the interface kit grey while it cannot be used.</summary>
public sealed class ButtonLook : Component
{
    (string Plate, Color Caption, Color Edge)? own;

    public static void SetEnabled(Button button, bool enabled)
    {
        SetUseful(button, enabled);
        button.Enabled = enabled;
    }

    /// <summary>Only the look: taps are still taken.</summary>
    public static void SetUseful(Button button, bool useful) => (button.Get<ButtonLook>() ?? button.Self.Add<ButtonLook>()).Show(useful);

    void Show(bool enabled)
    {
        var (plate, caption) = (Get<Sprite>(), Self.GetInChildren<Label>(hidden: true));
        own ??= (plate.SpriteName, caption.Color, caption.Outline);
        string grey = plate.SpriteName.Split('_')[0] + "_off";
        (plate.SpriteName, caption.Color, caption.Outline) = enabled ? own.Value : (grey, new Color(1, 1, 1), Color.Named("edge_off"));
    }
}
