using System.Collections;
using net;

namespace Velmira;

/// <summary>The present box: what was won waits here until the player takes it, one by one or all at once.</summary>
public class PresentMain : ScreenMain
{
    const int ITEM_MAX_IN_PAGE = 100;
    const int WEB_API_RECEIVE_MAX = 10;

    public SceneObject BackButton;
    public SceneObject MasseReceiveButton;
    public SceneObject CautionObj;
    public SceneObject PageCntObj;

    public SceneObject PageArrowObj, NextArrow, PreviousArrow;

    /// <summary>The newest first.</summary>
    readonly List<PresentInfo> presents = [];

    PresentBanner Banner;
    int pageNowIdx;

    /// <summary>A card came: the server may have opened a chapter for it.</summary>
    bool receiveCard;

    bool missionClear;
    bool missionClearDialogDone;

    int PageCount => (presents.Count + ITEM_MAX_IN_PAGE - 1) / ITEM_MAX_IN_PAGE;

    protected override void OnCreate()
    {
        base.OnCreate();
        Banner = Get<PresentBanner>();
    }

    protected override void OnStart()
    {
        Bars.Open();
        Bars.SetButtonEnable(false);
        Bars.SetExitCallback(WebAPIChapterState);
        foreach (var part in (SceneObject[])[BackButton, MasseReceiveButton, CautionObj, PageCntObj, PageArrowObj])
            part.SetActive(false);
        StartRoutine(StartScene());
    }

    IEnumerator StartScene()
    {
        kx_uo.FadeIn();
        yield return FetchPresents();
        foreach (var part in (SceneObject[])[BackButton, MasseReceiveButton, CautionObj])
            part.SetActive(true);
        ShowPage(0);
        while (kx_uo.IsFade())
            yield return null;
        if (presents.Count == 0)
        {
            yield return ShowEmptyAndExit();
            yield break;
        }
        Bars.SetButtonEnable(true);
        busy = false;
        CommonVoice.PlayNavi(11);
    }

    IEnumerator FetchPresents()
    {
        if (Logined.Instance.IsLogined)
            yield return RequestRoutine.Send<ResponsePresentGetList>(WebAPI.PresentGetList, static response => UserPrefs.Instance.WebSetPresentInfo(response.presents));
        presents.Clear();
        presents.AddRange(UserPrefs.Instance.User.PresentInfo.Where(IsSupported).OrderByDescending(static present => present.receiveTime));
        UserPrefs.Instance.User.PresentCount = presents.Count;
    }

    static bool IsSupported(PresentInfo present)
    {
        if (present.itemType is ItemKind.Item or ItemKind.SkillItem or ItemKind.Card or ItemKind.EventItem)
            return true;
        Log.Line($"id={present.itemId}x{present.count} itemType={present.itemType}");
        return false;
    }

    // Pages

    public void ClickRightArrow() => TurnPage(1);

    public void ClickLeftArrow() => TurnPage(-1);

    /// <summary>Also while presents are being received.</summary>
    void TurnPage(int step)
    {
        Common.PlaySe("SE_TAP");
        ShowPage(pageNowIdx + step);
    }

    void ShowPage(int page)
    {
        pageNowIdx = Math.Clamp(page, 0, Math.Max(PageCount - 1, 0));
        bool hasSeveralPages = PageCount > 1;
        PageCntObj.SetActive(hasSeveralPages);
        PageCntObj.Get<Label>().Text = $"{pageNowIdx + 1}/{PageCount}";
        PageArrowObj.SetActive(hasSeveralPages);
        NextArrow.SetActive(pageNowIdx < PageCount - 1);
        PreviousArrow.SetActive(pageNowIdx > 0);
        Log.Line($"data_cnt={presents.Count} page_max={PageCount} in_page={pageNowIdx}");
        Banner.SettingPage([.. presents.Skip(pageNowIdx * ITEM_MAX_IN_PAGE).Take(ITEM_MAX_IN_PAGE)]);
    }

    // Receiving

    public void OnClickReceive(SceneObject row)
    {
        if (busy)
            return;
        int index = row.Index + (pageNowIdx * ITEM_MAX_IN_PAGE);
        Log.Line($"OnClickReceive idx={index} page={pageNowIdx}");
        Receive([presents[index]]);
    }

    /// <summary>The oldest come first. What stays is shown from its beginning.</summary>
    public void OnClickMasseReceive()
    {
        if (busy)
            return;
        Log.Line($"OnClickMasseReceive ItemCnt={presents.Count}");
        pageNowIdx = 0;
        Receive([.. presents.AsEnumerable().Reverse()]);
    }

    void Receive(List<PresentInfo> selected)
    {
        busy = true;
        Common.PlaySe("SE_OK");
        StartRoutine(ReceivePresents(selected));
    }

    IEnumerator ReceivePresents(List<PresentInfo> selected)
    {
        Bars.SetButtonEnable(false);
        yield return Wait.Seconds(0.2f);
        bool allReceived = true;
        List<PresentInfo> valid = ChkValidReceive(selected);
        foreach (var batch in valid.Chunk(WEB_API_RECEIVE_MAX))
        {
            List<PresentInfo> received = [];
            yield return SendBatch(batch, received);
            allReceived &= received.Count == batch.Length;
            presents.RemoveAll(received.Contains);
            // Before the dialog: they would be back for a moment when it closes.
            ShowPage(pageNowIdx);
            if (received.Count > 0)
                yield return ShowReceived(received);
        }
        if (!allReceived)
            yield return FetchPresents();
        ShowPage(pageNowIdx);
        List<PresentInfo> partlyReceived = [.. GetPartlyReceived(valid)];
        if (partlyReceived.Count > 0)
            yield return ShowReceived(partlyReceived);
        Header.Instance.Open();
        Bars.SetButtonEnable(false);
        yield return ShowNotReceived(selected);
        if (missionClear && !missionClearDialogDone)
        {
            missionClearDialogDone = true;
            yield return NoticeDialog.ShowMissionCleared();
        }
        if (presents.Count == 0)
        {
            yield return ShowEmptyAndExit();
            yield break;
        }
        Bars.SetButtonEnable(true);
        busy = false;
    }

    /// <summary>What found room of presents of which the rest stays in the box.</summary>
    IEnumerable<PresentInfo> GetPartlyReceived(List<PresentInfo> before) =>
        from then in before
        let now = presents.Find(present => present.presentId == then.presentId)
        where now?.count < then.count
        select new PresentInfo { itemType = then.itemType, itemId = then.itemId, count = then.count - now.count };

    /// <summary>Says what had to stay in the box for want of room.</summary>
    IEnumerator ShowNotReceived(List<PresentInfo> selected)
    {
        HashSet<long> ids = [.. selected.Select(static present => present.presentId)];
        List<PresentInfo> remaining = presents.FindAll(present => ids.Contains(present.presentId));
        // A card that the tables don't know waits for newer tables, not for room.
        if (remaining.Exists(static present => present.itemType == ItemKind.Card && CharacterCardData.FindMasterCard(present.itemId) != null))
            yield return NoticeDialog.Show(MessageId.CardsNotReceived, MessageId.CardsNotReceivedBody);
        if (remaining.Exists(static present => present.itemType != ItemKind.Card))
            yield return NoticeDialog.Show(MessageId.InventoryFull, MessageId.InventoryFullBody);
    }

    /// <summary>Leaves out the cards for which the box has no room; idols and materials fill it apart.</summary>
    List<PresentInfo> ChkValidReceive(List<PresentInfo> selected)
    {
        int limit = UserPrefs.Instance.User.CardBoxMax;
        int idols = CharacterData.Instance.GetIdolCount(), materials = CharacterData.Instance.GetSynthesisCount();
        return selected.FindAll(present => present.itemType != ItemKind.Card || CharacterCardData.FindMasterCard(present.itemId) is { } card
            && (card.card_type == 1 ? idols++ : materials++) < limit);
    }

    /// <summary>Asks until the server has answered; what it did not hand over stays in the box.</summary>
    IEnumerator SendBatch(PresentInfo[] batch, List<PresentInfo> received)
    {
        List<long> ids = [.. batch.Select(static present => present.presentId)];
        return RequestRoutine.Send<ResponsePresentReceive>(answer => WebAPI.PresentReceive(answer, ids), response =>
        {
            ApplyResponse(response);
            received.AddRange(batch.Where(present => response.receivedIds?.Contains(present.presentId) == true));
        });
    }

    void ApplyResponse(ResponsePresentReceive response)
    {
        var prefs = UserPrefs.Instance;
        prefs.WebRemovePresentInfo(response.receivedIds);
        CharacterData.Instance.AddCardInfo(response.cards);
        prefs.WebSetResourceInfo(response.resource);
        prefs.WebModifyItemInfo(response.items);
        prefs.WebModifyMissionInfo(response.missions);
        missionClear |= prefs.NewMissionClear;
        receiveCard |= response.cards?.Count > 0;
    }

    static IEnumerator ShowReceived(List<PresentInfo> received)
    {
        // Five rows fit into the usual dialog.
        const int WithoutRows = 300, RowHeight = 40, RibbonAndFoot = 224, LastWords = 154;
        var info = new CommonDialog.Info { Title = { Sentence = Text(MessageId.Received) }, Body = { Sentence = Text(MessageId.ReceivedBody) } };
        info.FrameSize.Y = Math.Max(info.FrameSize.Y, WithoutRows + (RowHeight * received.Count));
        info.Body.OffsetY = LastWords - (info.FrameSize.Y / 2);
        info.Body.AreaSize.Y = RowHeight;
        info.Picture = ReceivedList.Create(received, (int)info.FrameSize.Y - RibbonAndFoot);
        return NoticeDialog.Show(info);
    }

    // Leaving

    /// <summary>Leaves without a tap.</summary>
    public void MoveBack() => StartRoutine(ExitScene());

    IEnumerator ShowEmptyAndExit()
    {
        yield return Wait.Seconds(0.2f);
        yield return NoticeDialog.Show(MessageId.NoPresents, MessageId.NoPresentsBody);
        yield return ExitScene();
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        StartRoutine(ExitScene());
    }

    IEnumerator ExitScene()
    {
        busy = true;
        Bars.SetButtonEnable(false);
        yield return UpdateChapters();
        Exit(static () => NullScene.MoveSceneBack(1));
    }

    /// <summary>Asks which chapters are open now; a bar that waits to leave goes on then.</summary>
    public void WebAPIChapterState() => StartRoutine(UpdateChapters());

    IEnumerator UpdateChapters()
    {
        if (receiveCard)
            yield return UserPrefs.Instance.CallWebAPIChapterState();
        Bars.DisableExitCallbackWait();
    }
}
