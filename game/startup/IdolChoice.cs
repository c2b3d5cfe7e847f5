namespace Velmira;

/// <summary>An idol with whom a new player can begin.</summary>
public sealed class IdolChoice : Component
{
    public Picture Picture = null!;
    public Collider Collider = null!;
}
