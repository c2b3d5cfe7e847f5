namespace Velmira;

/// <summary>The ground behind the board.</summary>
public class PazzleBg : Component
{
    public SceneObject BgFever;

    public void SetFeverActive(bool active) => BgFever.SetActive(active);
}
