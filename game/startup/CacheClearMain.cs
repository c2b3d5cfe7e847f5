using System.Collections;

namespace Velmira;

/// <summary>What the screens have in common on which a player can have the downloaded data read again.</summary>
public abstract class CacheClearMain : ScreenMain
{
    /// <summary>Asks whether to do it.</summary>
    public SceneObject Dialog;

    /// <summary>Tells that it is done.</summary>
    public SceneObject Dialog2;

    public virtual void PushClearCach()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Dialog.SetActive(true);
        busy = true;
    }

    public void PushClose()
    {
        Common.PlaySe("SE_CANCEL");
        Dialog.SetActive(false);
        StartRoutine(UnlockBusy());
    }

    public virtual void PushClearDecide()
    {
        Common.PlaySe("SE_CACHE_CLEAR");
        Log.Line($"CachClear:{AssetBundleLoader.GetInstance().ClearCache()}");
        Dialog.SetActive(false);
        Dialog2.SetActive(true);
    }

    public void PushClearComp()
    {
        Common.PlaySe("SE_OK");
        kx_uo.GetSound().StopBgm();
        Dialog2.SetActive(false);
        ReloadData();
    }

    /// <summary>Goes to where the data come from.</summary>
    protected abstract void ReloadData();

    /// <summary>The tap that closed the panel must do nothing below it.</summary>
    IEnumerator UnlockBusy()
    {
        yield return null;
        busy = false;
    }
}
