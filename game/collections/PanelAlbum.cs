using System.Collections;
using net;

namespace Velmira;

/// <summary>Base class for the gallery and the music record collection. Shows thumbnails and a large view.</summary>
public abstract class PanelAlbum : PanelScreen
{
    /// <summary>Number of open panels required to show the title.</summary>
    const int MinPanelsForTitle = 2;

    // The list of thumbnails.
    public SceneObject GridObj;
    public Grid ThumbnailGrid;
    public UiCamera ViewCamera;

    /// <summary>Large view of the selected picture or record.</summary>
    public SceneObject ArtBoad;

    bool isRewardDialogClosed;

    /// <summary>Number of the voice line played when the screen opens, unless there are rewards to show.</summary>
    protected abstract int GreetingLineId { get; }

    protected abstract IEnumerable<IPanelArt> Artworks { get; }

    /// <summary>The panels that the player has won, grouped by picture or record.</summary>
    protected abstract IEnumerable<IPanels> OwnedPanels { get; }

    protected abstract Texture? LoadArt(string image);

    protected abstract Texture? LoadThumbnail(string image);

    /// <summary>Notifies the server that the player has seen the new panels.</summary>
    protected abstract IEnumerator ReportPanelsSeen(string id);

    protected abstract IEnumerator ClaimReward(string id);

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

    /// <summary>Closes the reward dialog.</summary>
    public void PushOKButton()
    {
        Common.PlaySe("SE_OK");
        CompleteRoot.SetActive(false);
        isRewardDialogClosed = true;
    }

    IEnumerator Open()
    {
        IPanelArt[] artworks = [.. Artworks.OrderBy(static artwork => artwork.Id, StringComparer.Ordinal)];
        List<RewardSlot> rewards = [];

        yield return MarkNewPanelsAsSeen(artworks);
        yield return ClaimRewards(artworks, rewards);

        ScrollViewGrid.Fill(ThumbnailGrid, ViewCamera, artworks, (PanelFrame frame, IPanelArt artwork) =>
        {
            Common.SetTexture(frame.Art, LoadThumbnail(artwork.Image + "_S"));
            frame.Show(artwork, FindPanels(artwork));
        });

        yield return FadeFromBlack();

        if (rewards.Count == 0)
            CommonVoice.PlayNavi(GreetingLineId);

        foreach (var reward in rewards)
        {
            isRewardDialogClosed = false;
            ShowReward(reward);
            while (!isRewardDialogClosed)
                yield return null;
        }

        busy = false;
    }

    IEnumerator MarkNewPanelsAsSeen(IPanelArt[] artworks)
    {
        IPanels[] ownedPanels = [.. artworks.Select(FindPanels).OfType<IPanels>()];
        foreach (var panels in ownedPanels.Where(static panels => panels.HasNew))
        {
            yield return ReportPanelsSeen(panels.Id);
            if (!RequestSucceeded)
                yield break;

            panels.Confirm();
        }
    }

    /// <summary>Claims rewards for completed pictures or records and adds them to <paramref name="rewards"/>.</summary>
    IEnumerator ClaimRewards(IPanelArt[] artworks, List<RewardSlot> rewards)
    {
        foreach (var artwork in artworks)
        {
            if (FindPanels(artwork) is not { State: PanelsState.Complete } panels)
                continue;

            yield return ClaimReward(artwork.Id);
            if (!RequestSucceeded)
                yield break;

            panels.State = PanelsState.Got;
            rewards.Add(artwork.Reward);
        }
    }

    public void PushThumbnail(PanelFrame frame)
    {
        if (!busy && frame.ShownArt.Number != IPanelArt.NoNumber)
            ShowArt(frame.ShownArt);
    }

    /// <summary>Opens the large view. Panels that the player hasn't won stay covered.</summary>
    protected virtual void ShowArt(IPanelArt artwork)
    {
        Common.PlaySe("SE_TAP");
        var panels = FindPanels(artwork);
        int panelCount = panels?.Held.Count ?? 0;

        // If all panels are covered, don't show the image, since its edges would be visible between the covers.
        Art.Texture = panelCount > 0 ? LoadArt(artwork.Image) : null;
        Art.Get<Collider>().Enabled = IsComplete(artwork);

        for (int i = 0; i < ClosePanel.Length; i++)
        {
            bool isUncovered = panels != null && panels.Held.Contains(i);
            ClosePanel[i].Self.SetActive(!isUncovered);
        }

        Title_Label.Text = panelCount >= MinPanelsForTitle ? artwork.Name : "？？？";
        ID_Label.Text = artwork.Number;
        ArtBoad.SetActive(true);
        GridObj.SetActive(false);
    }

    protected virtual void ShowList()
    {
        GridObj.SetActive(true);
        ArtBoad.SetActive(false);
    }

    protected bool IsComplete(IPanelArt artwork) => FindPanels(artwork) is { IsFull: true };

    /// <summary>
    /// Returns the panels that the player has won, or null if there are none. Also returns null for discontinued music
    /// records, so that their artwork stays covered. They aren't in the list, but the buttons for the previous and next
    /// level of a song can still open them.
    /// </summary>
    IPanels? FindPanels(IPanelArt artwork)
    {
        bool isAvailable = artwork.Number != IPanelArt.NoNumber && Artworks.Contains(artwork);
        return isAvailable ? OwnedPanels.FirstOrDefault(panels => panels.Id == artwork.Id) : null;
    }
}
