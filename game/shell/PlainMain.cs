namespace Velmira;

/// <summary>A screen that is still being built: it says so, and leads on by its bars and its button.</summary>
public class PlainMain : ScreenMain
{
    /// <summary>Where the button leads; "" goes back.</summary>
    public string NextScene = "";

    protected override void OnStart()
    {
        Bars.Open();
        Common.PlayBgm("MENU");
        StartRoutine(FadeIn());
    }

    public virtual void PushNext()
    {
        if (busy)
            return;
        if (NextScene == "")
        {
            ExitBack();
            return;
        }
        Common.PlaySe("SE_TAP");
        Exit(() => NullScene.MoveNextScene(NextScene));
    }
}
