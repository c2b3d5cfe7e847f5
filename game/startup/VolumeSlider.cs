namespace Velmira;

/// <summary>Slider for a volume from 0 to 5.</summary>
public sealed class VolumeSlider : Component
{
    public string Title = "";
    public Label Caption = null!;

    /// <summary>Tappable marks, one for each volume.</summary>
    public SceneObject[] Marks = [];

    public SceneObject Knob = null!;
    public Sprite Bar = null!;

    /// <summary>Displays the given volume. The bar ends slightly past the center of the knob.</summary>
    public void Show(int volume)
    {
        float x = Marks[volume].Position.X;
        Caption.Text = $"{Title} 音量：{volume}";
        Knob.Position = Knob.Position with { X = x };

        Bar.Enabled = volume > 0;
        bool isMaximum = volume == Marks.Length - 1;
        int overlap = isMaximum ? 30 : 10;
        Bar.Width = (int)(x - Bar.Self.Position.X) + overlap;
    }
}
