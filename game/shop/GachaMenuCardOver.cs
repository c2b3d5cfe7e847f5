namespace Velmira;

/// <summary>Page shown when the card box is too full for a draw.</summary>
public class GachaMenuCardOver : GachaMenuPage
{
    public SceneObject ModeCardOverRoot;

    protected override SceneObject Root => ModeCardOverRoot;

    public void OnHud() => Open(GachaMenuMain.ModeT.CardOver);

    public void OnClickOk() => ReturnToMenu("SE_OK");

    public void OnClickShop() => GoToShop();

    public void OnClickClose() => ReturnToMenu("SE_CLOSE");
}
