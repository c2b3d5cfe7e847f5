using System.Collections;
using net;

namespace Velmira;

/// <summary>A screen that lists pictures or records with what is missing of each, and shows them large.</summary>
public abstract class PanelAlbum : PanelScreen
{
    /// <summary>Panels that tell the name.</summary>
    const int MinPanelsForTitle = 2;

    /// <summary>The list as a whole, and its places.</summary>
    public SceneObject GridObj;
    public Grid ThumbnailGrid;
    public UiCamera ViewCamera;

    /// <summary>Shows one of them large.</summary>
    public SceneObject ArtBoad;

    bool isRewardClosed;

    /// <summary>The line with which the navigator greets.</summary>
    protected abstract int GreetingLine { get; }

    protected abstract IEnumerable<IPanelArt> Arts { get; }

    /// <summary>The player's part of them.</summary>
    protected abstract IEnumerable<IPanels> OwnedPanels { get; }

    protected abstract Texture? LoadArt(string image);

    /// <summary>A small copy for the list.</summary>
    protected abstract Texture? LoadThumbnail(string image);

    /// <summary>Tells the server that the player has seen the new panels.</summary>
    protected abstract IEnumerator Receive(string id);

    protected abstract IEnumerator ReceiveReward(string id);

    protected override void OnStart()
    {
        Bars.Open();
        StartRoutine(Open());
    }

    public override void PushBackButton()
    {
        if (busy)
            return;
        if (GridObj.Active)
        {
            GoBack();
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
        isRewardClosed = true;
    }

    IEnumerator Open()
    {
        var arts = Arts.OrderBy(static art => art.Id, StringComparer.Ordinal).ToArray();
        var ownedPanels = arts.Select(FindPanels).OfType<IPanels>().ToArray();
        foreach (var panels in ownedPanels.Where(static panels => panels.HasNew))
        {
            yield return Receive(panels.Id);
            if (!RequestSucceeded)
                break;
            panels.Confirm();
        }
        List<RewardSlot> rewards = [];
        foreach (var art in arts)
        {
            if (FindPanels(art) is not { State: PanelsState.Complete } panels)
                continue;
            yield return ReceiveReward(art.Id);
            if (!RequestSucceeded)
                break;
            panels.State = PanelsState.Got;
            rewards.Add(art.Reward);
        }
        ScrollViewGrid.Fill(ThumbnailGrid, ViewCamera, arts, (PanelFrame frame, IPanelArt art) =>
        {
            Common.SetTexture(frame.Art, LoadThumbnail(art.Image + "_S"));
            frame.Show(art, FindPanels(art));
        });
        yield return FadeFromBlack();
        if (rewards.Count == 0)
            CommonVoice.PlayNavi(GreetingLine);
        foreach (var reward in rewards)
        {
            isRewardClosed = false;
            ShowReward(reward);
            while (!isRewardClosed)
                yield return null;
        }
        busy = false;
    }

    public void PushThumbnail(PanelFrame frame)
    {
        if (!busy && frame.ShownArt.Number != IPanelArt.NoNumber)
            ShowArt(frame.ShownArt);
    }

    /// <summary>Shows a picture or a record large, as far as its panels are there.</summary>
    protected virtual void ShowArt(IPanelArt art)
    {
        Common.PlaySe("SE_TAP");
        var panels = FindPanels(art);
        int panelCount = panels?.Held.Count ?? 0;
        // Between the covers would else be slivers of the last one.
        Art.Texture = panelCount > 0 ? LoadArt(art.Image) : null;
        Art.Get<Collider>().Enabled = IsComplete(art);
        for (int i = 0; i < ClosePanel.Length; i++)
            ClosePanel[i].Self.SetActive(panels == null || !panels.Held.Contains(i));
        Title_Label.Text = panelCount >= MinPanelsForTitle ? art.Name : "？？？";
        ID_Label.Text = art.Number;
        ArtBoad.SetActive(true);
        GridObj.SetActive(false);
    }

    /// <summary>Back from what is shown large.</summary>
    protected virtual void ShowList()
    {
        GridObj.SetActive(true);
        ArtBoad.SetActive(false);
    }

    protected bool IsComplete(IPanelArt art) => FindPanels(art) is { IsFull: true };

    /// <summary>Nothing is known of what the tables have withdrawn, though the levels of a song still lead there.</summary>
    IPanels? FindPanels(IPanelArt art) =>
        art.Number == IPanelArt.NoNumber || !Arts.Contains(art) ? null : OwnedPanels.FirstOrDefault(panels => panels.Id == art.Id);
}
