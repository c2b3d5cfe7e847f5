namespace Velmira;

/// <summary>
/// Base class for screens that apply changes immediately but send them to the server only when the player leaves. The
/// header and footer wait for the response before they open another screen.
/// </summary>
public abstract class SaveOnExitScreen : Component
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

    /// <summary>Saves the changes, then leaves. Disables touch input, because later changes would be lost.</summary>
    protected void Leave(bool goBack)
    {
        if (isLeaving)
            return;

        isLeaving = true;
        isGoingBack = goBack;
        foreach (var touchable in Self.GetAll<Collider>(includeHidden: true))
            touchable.Enabled = false;
        Save();
    }

    /// <summary>Sends the changes, if there are any, and then calls <see cref="FinishLeaving"/>.</summary>
    protected abstract void Save();

    protected void FinishLeaving()
    {
        if (isGoingBack)
            LoadSceneBack();
        else
            Bars.DisableExitCallbackWait();
    }
}
