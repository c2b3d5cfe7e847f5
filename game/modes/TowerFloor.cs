namespace Velmira;

/// <summary>A floor of the tower.</summary>
public sealed class TowerFloor : Component
{
    public Picture Room = null!, Poster = null!;
    public Label Number = null!;

    /// <summary>For those who find no room on the ground, the lower one first.</summary>
    public SceneObject[] Benches = [];

    public SceneObject Roof = null!;

    /// <summary>Tells how this floor can be had.</summary>
    public SceneObject Soon = null!;
}
