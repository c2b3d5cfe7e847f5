namespace Velmira;

/// <summary>Turns a button of the interface kit grey while it cannot be used.</summary>
public sealed class ButtonStyle : Component
{
    (string Plate, Color Caption, Color Edge)? enabledStyle;

    public static void SetEnabled(Button button, bool enabled)
    {
        ShowEnabled(button, enabled);
        button.Enabled = enabled;
    }

    /// <summary>Only the look: taps are still taken.</summary>
    public static void ShowEnabled(Button button, bool enabled) => (button.Get<ButtonStyle>() ?? button.Self.Add<ButtonStyle>()).Apply(enabled);

    void Apply(bool enabled)
    {
        var (plate, caption) = (Get<Sprite>(), Self.GetInChildren<Label>(hidden: true));
        enabledStyle ??= (plate.SpriteName, caption.Color, caption.Outline);
        string grey = plate.SpriteName.Split('_')[0] + "_off";
        (plate.SpriteName, caption.Color, caption.Outline) = enabled ? enabledStyle.Value : (grey, new Color(1, 1, 1), Color.Named("edge_off"));
    }
}
