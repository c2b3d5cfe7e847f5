using System.Collections;

namespace Velmira;

/// <summary>Base class for screens where the player can clear the cache.</summary>
public abstract class CacheClearMain : ScreenMain
{
    /// <summary>Dialog that asks for confirmation.</summary>
    public SceneObject Dialog;

    /// <summary>Dialog shown after the cache has been cleared.</summary>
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
        bool isCleared = AssetBundleLoader.GetInstance().ClearCache();
        Log.Line($"CachClear:{isCleared}");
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

    /// <summary>Opens the screen that downloads the data again.</summary>
    protected abstract void ReloadData();

    /// <summary>Waits one frame, so that the tap on the close button doesn't trigger anything behind it.</summary>
    IEnumerator UnlockBusy()
    {
        yield return null;
        busy = false;
    }
}
