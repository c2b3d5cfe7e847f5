namespace Velmira;

/// <summary>An idol on stage, with the plate that shows her charge and her skill.</summary>
public sealed class PazzleDeckIdol : Component
{
    public Picture Picture;

    /// <summary>Parent of the image. Its position and scale are adjusted to each card.</summary>
    public SceneObject Holder;

    public Sprite Plate;
    public kx_ManageValueGaugeNoFixed Gauge;

    /// <summary>Played when the idol receives charge.</summary>
    public AnimPlayer GaugeAnim;

    /// <summary>Shown when the gauge is full.</summary>
    public SceneObject Full;

    public Label SkillName;

    /// <summary>Shown while the idol's skill is in effect.</summary>
    public SceneObject SkillOn;
}
