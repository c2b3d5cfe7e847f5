namespace Velmira;

/// <summary>Grays out a button while it's disabled.</summary>
public sealed class ButtonStyle : Component
{
    string? enabledSpriteName;
    Color enabledTextColor, enabledOutline;

    public static void SetEnabled(Button button, bool enabled)
    {
        ApplyEnabledStyle(button, enabled);
        button.Enabled = enabled;
    }

    /// <summary>Changes only the look. A grayed-out button still accepts taps.</summary>
    public static void ApplyEnabledStyle(Button button, bool enabled)
    {
        ButtonStyle style = button.Get<ButtonStyle>() ?? button.Self.Add<ButtonStyle>();
        style.Apply(enabled);
    }

    void Apply(bool enabled)
    {
        var sprite = Get<Sprite>();
        var label = Self.GetInChildren<Label>(includeHidden: true);

        // Remember the original look before changing it for the first time.
        if (enabledSpriteName == null)
        {
            enabledSpriteName = sprite.SpriteName;
            enabledTextColor = label.Color;
            enabledOutline = label.Outline;
        }

        if (enabled)
        {
            sprite.SpriteName = enabledSpriteName;
            label.Color = enabledTextColor;
            label.Outline = enabledOutline;
        }
        else
        {
            string baseName = sprite.SpriteName.Split('_')[0];
            sprite.SpriteName = baseName + "_off";
            label.Color = new Color(1, 1, 1);
            label.Outline = Color.Named("edge_off");
        }
    }
}
