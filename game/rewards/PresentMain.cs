using System.Collections;
using net;

namespace Velmira;

/// <summary>The present box. The player can receive presents one by one or all at once.</summary>
public class PresentMain : ScreenMain
{
    const int ITEM_MAX_IN_PAGE = 100;
    const int WEB_API_RECEIVE_MAX = 10;
    const int GreetingLine = 11;

    public SceneObject BackButton;
    public SceneObject MasseReceiveButton;
    public SceneObject CautionObj;
    public SceneObject PageCntObj;

    public SceneObject PageArrowObj, NextArrow, PreviousArrow;

    /// <summary>Sorted from newest to oldest.</summary>
    readonly List<PresentInfo> presents = [];

    PresentBanner Banner;
    int pageNowIdx;

    /// <summary>Whether the player has received a card, which may have unlocked a chapter.</summary>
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
            yield return ShowEmptyBoxNoticeAndExit();
            yield break;
        }

        Bars.SetButtonEnable(true);
        busy = false;
        CommonVoice.PlayNavi(GreetingLine);
    }

    IEnumerator FetchPresents()
    {
        if (Logined.Instance.IsLogined)
        {
            yield return RequestRoutine.Send<ResponsePresentGetList>(WebAPI.PresentGetList,
                static response => UserPrefs.Instance.WebSetPresentInfo(response.presents));
        }

        var supported = UserPrefs.Instance.User.PresentInfo.Where(IsSupported);
        presents.Clear();
        presents.AddRange(supported.OrderByDescending(static present => present.receiveTime));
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

    /// <summary>Turns the page. Also works while presents are being received.</summary>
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

    // Receiving presents

    public void OnClickReceive(SceneObject row)
    {
        if (busy)
            return;
        int index = row.Index + (pageNowIdx * ITEM_MAX_IN_PAGE);
        Log.Line($"OnClickReceive idx={index} page={pageNowIdx}");
        Receive([presents[index]]);
    }

    /// <summary>Receives all presents, starting with the oldest. Returns to the first page.</summary>
    public void OnClickMasseReceive()
    {
        if (busy)
            return;

        Log.Line($"OnClickMasseReceive ItemCnt={presents.Count}");
        pageNowIdx = 0;
        List<PresentInfo> oldestFirst = [.. presents.AsEnumerable().Reverse()];
        Receive(oldestFirst);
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

        List<PresentInfo> valid = ChkValidReceive(selected);
        yield return ReceiveInBatches(valid);
        ShowPage(pageNowIdx);
        yield return ShowResults(selected, valid);

        if (presents.Count == 0)
        {
            yield return ShowEmptyBoxNoticeAndExit();
            yield break;
        }

        Bars.SetButtonEnable(true);
        busy = false;
    }

    /// <summary>
    /// Shows which presents were received only in part or not at all, and whether the player has cleared a mission.
    /// </summary>
    IEnumerator ShowResults(List<PresentInfo> selected, List<PresentInfo> valid)
    {
        List<PresentInfo> partlyReceived = GetPartlyReceived(valid);
        if (partlyReceived.Count > 0)
            yield return ShowReceived(partlyReceived);

        RefreshHeader();
        yield return ShowUnclaimedPresents(selected);

        if (missionClear && !missionClearDialogDone)
        {
            missionClearDialogDone = true;
            yield return NoticeDialog.ShowMissionCleared();
        }
    }

    static void RefreshHeader()
    {
        Header.Instance.Open();
        // Opening the header has also enabled its buttons.
        Bars.SetButtonEnable(false);
    }

    IEnumerator ReceiveInBatches(List<PresentInfo> valid)
    {
        bool allReceived = true;
        foreach (var batch in valid.Chunk(WEB_API_RECEIVE_MAX))
        {
            List<PresentInfo> received = [];
            yield return ClaimBatch(batch, received);
            allReceived &= received.Count == batch.Length;
            presents.RemoveAll(received.Contains);

            // Update the list before the dialog opens, or the received presents would still be visible when it closes.
            ShowPage(pageNowIdx);
            if (received.Count > 0)
                yield return ShowReceived(received);
        }

        // Some presents may have been accepted only in part, so find out what is left.
        if (!allReceived)
            yield return FetchPresents();
    }

    /// <summary>Returns the received amount of each present that only partly fit into the player's inventory.</summary>
    List<PresentInfo> GetPartlyReceived(List<PresentInfo> selected)
    {
        List<PresentInfo> received = [];
        foreach (var present in selected)
        {
            var remaining = presents.Find(candidate => candidate.presentId == present.presentId);
            if (remaining == null || remaining.count >= present.count)
                continue;

            int count = present.count - remaining.count;
            received.Add(new PresentInfo { itemType = present.itemType, itemId = present.itemId, count = count });
        }

        return received;
    }

    /// <summary>Shows why some of the selected presents couldn't be received.</summary>
    IEnumerator ShowUnclaimedPresents(List<PresentInfo> selected)
    {
        HashSet<long> ids = [.. selected.Select(static present => present.presentId)];
        List<PresentInfo> remaining = presents.FindAll(present => ids.Contains(present.presentId));

        // Ignore cards that aren't in the master data. They stay in the present box until the game is updated.
        if (remaining.Exists(static present => present.itemType == ItemKind.Card && CharacterCardData.FindMasterCard(present.itemId) != null))
            yield return NoticeDialog.Show(MessageId.CardsNotReceived, MessageId.CardsNotReceivedBody);

        string[] fullItems = [.. remaining.Where(static present => present.itemType != ItemKind.Card)
            .Select(static present => WebMasterData.Instance.GetItemName(present.itemId)).Distinct()];
        if (fullItems.Length > 0)
        {
            string body = Text(MessageId.InventoryFullBody).Replace("{0}", string.Join("と", fullItems));
            yield return NoticeDialog.Show(Text(MessageId.InventoryFull), body);
        }
    }

    /// <summary>
    /// Returns the presents that can be received. Cards must be in the master data and fit into the card box, which has
    /// separate slots for idols and materials.
    /// </summary>
    List<PresentInfo> ChkValidReceive(List<PresentInfo> selected)
    {
        int limit = UserPrefs.Instance.User.CardBoxMax;
        int freeIdolSlots = limit - CharacterData.Instance.GetIdolCount();
        int freeMaterialSlots = limit - CharacterData.Instance.GetSynthesisCount();
        List<PresentInfo> valid = [];

        foreach (var present in selected)
        {
            if (present.itemType != ItemKind.Card)
            {
                valid.Add(present);
                continue;
            }

            var card = CharacterCardData.FindMasterCard(present.itemId);
            if (card == null)
                continue;

            int freeSlots = card.IsIdol ? freeIdolSlots : freeMaterialSlots;
            if (freeSlots <= 0)
                continue;

            if (card.IsIdol)
                freeIdolSlots--;
            else
                freeMaterialSlots--;
            valid.Add(present);
        }

        return valid;
    }

    /// <summary>Receives a batch of presents and adds the accepted ones to <paramref name="received"/>.</summary>
    IEnumerator ClaimBatch(PresentInfo[] batch, List<PresentInfo> received)
    {
        List<long> ids = [.. batch.Select(static present => present.presentId)];
        return RequestRoutine.Send<ResponsePresentReceive>(callback => WebAPI.PresentReceive(callback, ids), response =>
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
        // Sizes in UI units. The default dialog has room for five rows.
        const int HeightWithoutRows = 300, RowHeight = 40, HeaderAndFooterHeight = 224, BodyDistanceFromBottom = 154;

        var info = new CommonDialog.Info { Title = { Sentence = Text(MessageId.Received) }, Body = { Sentence = Text(MessageId.ReceivedBody) } };
        info.FrameSize.Y = Math.Max(info.FrameSize.Y, HeightWithoutRows + (RowHeight * received.Count));
        info.Body.OffsetY = BodyDistanceFromBottom - (info.FrameSize.Y / 2);
        info.Body.AreaSize.Y = RowHeight;
        info.Picture = ReceivedList.Create(received, (int)info.FrameSize.Y - HeaderAndFooterHeight);
        return NoticeDialog.Show(info);
    }

    // Leaving

    /// <summary>Leaves the screen without playing a sound.</summary>
    public void MoveBack() => StartRoutine(ExitScene());

    IEnumerator ShowEmptyBoxNoticeAndExit()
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

    /// <summary>Called when the player leaves through the header or footer. Updates the chapters first.</summary>
    public void WebAPIChapterState() => StartRoutine(UpdateChapters());

    IEnumerator UpdateChapters()
    {
        if (receiveCard)
            yield return UserPrefs.Instance.CallWebAPIChapterState();
        Bars.DisableExitCallbackWait();
    }
}
