namespace Velmira;

public sealed class TowerFloor : Component
{
    public Picture Room = null!, Poster = null!;
    public Label Number = null!;

    /// <summary>Benches for residents who don't fit on the ground, from bottom to top.</summary>
    public SceneObject[] Benches = [];

    public SceneObject Roof = null!;

    /// <summary>Sign that explains how to unlock this floor.</summary>
    public SceneObject Soon = null!;
}
