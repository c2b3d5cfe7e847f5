namespace Velmira;

/// <summary>The team panel of the stage entrance.</summary>
public class PazzleEntranceTeam : Component
{
    /// <summary>Masks the cards that the stage does not admit.</summary>
    public virtual void SetCharaIconMaskLimitLive()
    {
    }
}
