namespace Velmira;

/// <summary>One of the idols that a new player can choose from.</summary>
public sealed class IdolChoice : Component
{
    public Picture Picture = null!;
    public Collider Collider = null!;
}
