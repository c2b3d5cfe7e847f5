namespace Velmira;

/// <summary>
/// A screen on which changes count at once. The server is told of them when the player leaves, by the back button or by a
/// bar, which waits for that.
/// </summary>
public abstract class SavingScreen : Component
{
    bool isLeaving;
    bool isGoingBack;

    public void LoadSceneBack()
    {
        Common.PlaySe("SE_CANCEL");
        Bars.SetExitCallback(null);
        NullScene.MoveSceneBack(1);
    }

    protected void OpenBars()
    {
        Bars.Open();
        Bars.SetExitCallback(() => Leave(goBack: false));
    }

    /// <summary>Once; nothing on the screen can be touched any more, for the server would not hear of it.</summary>
    protected void Leave(bool goBack)
    {
        if (isLeaving)
            return;
        (isLeaving, isGoingBack) = (true, goBack);
        foreach (var touchable in Self.GetAll<Collider>(hidden: true))
            touchable.Enabled = false;
        Save();
    }

    /// <summary>Tells the server what changed, if anything did, and then calls <see cref="FinishLeaving"/>.</summary>
    protected abstract void Save();

    protected void FinishLeaving()
    {
        if (isGoingBack)
            LoadSceneBack();
        else
            Bars.DisableExitCallbackWait();
    }
}
