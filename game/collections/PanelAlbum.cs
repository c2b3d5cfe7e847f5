using System.Collections;
using System.Globalization;
using net;

namespace Velmira;

/// <summary>A screen that lists pictures or records with what is missing of each.</summary>
public abstract class PanelAlbum : PanelScreen
{
    static readonly Color Thin = new(1, 1, 1, 160 / 255f);

    public UiCamera ViewCamera;

    /// <summary>The first place of the list; the others are copies.</summary>
    public SceneObject ThumbnailBase;

    bool noticeRead;

    /// <summary>The line with which the navigator greets.</summary>
    protected abstract int NaviLine { get; }

    /// <summary>The player's pictures or records that the tables know, by their ids.</summary>
    protected abstract IEnumerable<IPanels> Collections { get; }

    /// <summary>Tells the server that the player has seen the new panels.</summary>
    protected abstract IEnumerator Receive(string id);

    protected abstract IEnumerator ReceiveReward(string id);

    protected abstract void SetScreen();

    protected abstract void ShowRewardOf(string id);

    protected abstract bool IsListShown { get; }

    /// <summary>Back from what is shown large.</summary>
    protected abstract void ShowList();

    protected override void OnStart()
    {
        Bars.Open();
        StartRoutine(Open());
    }

    public override void PushBackButton()
    {
        if (busy)
            return;
        if (IsListShown)
        {
            ExitBack();
            return;
        }
        Common.PlaySe("SE_CANCEL");
        ShowList();
    }

    /// <summary>Closes the word about a reward.</summary>
    public void PushOKButton()
    {
        Common.PlaySe("SE_OK");
        CompleteRoot.SetActive(false);
        noticeRead = true;
    }

    IEnumerator Open()
    {
        foreach (var panels in Collections.Where(static panels => panels.HasNew).ToArray())
        {
            yield return Receive(panels.Id);
            if (!Granted)
                break;
            panels.Confirm();
        }
        List<string> rewarded = [];
        foreach (var panels in Collections.Where(static panels => panels.State == PanelsState.Complete).ToArray())
        {
            yield return ReceiveReward(panels.Id);
            if (!Granted)
                break;
            panels.State = PanelsState.Got;
            User.PresentCount++;
            rewarded.Add(panels.Id);
        }
        SetScreen();
        yield return Uncover();
        if (rewarded.Count == 0)
            CommonVoice.PlayNavi(NaviLine);
        foreach (string id in rewarded)
        {
            noticeRead = false;
            ShowRewardOf(id);
            while (!noticeRead)
                yield return null;
        }
        busy = false;
    }

    /// <summary>Takes off the covers as far as the player is, and says how many panels are missing.</summary>
    /// <param name="shown">Panels with which anything of the picture is seen.</param>
    /// <param name="thin">Panels with which the veil becomes thin.</param>
    protected static void SetProgress(SceneObject frame, IPanels? panels, int shown, int thin)
    {
        int held = panels?.Held.Count ?? 0;
        if (held < shown)
            return;
        frame.FindChild("Mirror").SetActive(false);
        var veil = frame.FindChild("ClearMirror");
        if (panels!.IsFull)
        {
            veil.SetActive(false);
            return;
        }
        frame.FindChild("Label").Get<Label>().Text = (panels.Panels.Count - held).ToString(CultureInfo.InvariantCulture);
        frame.FindChild("Label2").SetActive(true);
        if (held >= thin)
            veil.Get<Sprite>().Color = Thin;
    }
}
