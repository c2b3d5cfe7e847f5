namespace Velmira;

/// <summary>An idol on the stage, with the plate that tells her charge and her skill.</summary>
public sealed class PazzleDeckIdol : Component
{
    public Picture Picture;

    /// <summary>Moves and grows as the card's picture wants it.</summary>
    public SceneObject Holder;

    public Sprite Plate;
    public kx_ManageValueGaugeNoFixed Gauge;

    /// <summary>Plays when charge is added.</summary>
    public AnimPlayer GaugeAnim;

    /// <summary>Marks a full gauge.</summary>
    public SceneObject Full;

    public Label SkillName;

    /// <summary>Shown while her skill is at work.</summary>
    public SceneObject SkillOn;
}
