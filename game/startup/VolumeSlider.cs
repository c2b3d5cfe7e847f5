namespace Velmira;

/// <summary>Shows a volume from 0 to 5.</summary>
public sealed class VolumeSlider : Component
{
    public string Title = "";
    public Label Caption = null!;

    /// <summary>One for each volume, to be touched.</summary>
    public SceneObject[] Marks = [];

    public SceneObject Knob = null!;
    public Sprite Bar = null!;

    /// <summary>The bar reaches a little under the knob.</summary>
    public void Show(int volume)
    {
        float x = Marks[volume].Position.X;
        Caption.Text = $"{Title} 音量：{volume}";
        Knob.Position = Knob.Position with { X = x };
        Bar.Enabled = volume > 0;
        Bar.Width = (int)(x - Bar.Self.Position.X) + (volume == Marks.Length - 1 ? 30 : 10);
    }
}
