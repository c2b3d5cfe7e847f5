namespace Velmira;

/// <summary>Stamina for a short film. The game has no films yet, so there is none left to watch on any day.</summary>
public class AdsManager : Component
{
    public AdsButton Ads_Button;

    /// <summary>Stops touches while a film is on.</summary>
    public SceneObject TouchGuard;

    /// <summary>Films that the player may still watch today.</summary>
    public int ViewCount => 0;

    public bool IsBusy => false;

    public void ShowStaminaAd()
    {
    }

    /// <summary>Grants what an earlier film still owes.</summary>
    public void CheckUnacquired()
    {
    }
}
