using System.Collections;
using System.Globalization;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The ornament board of a collection event: the story screen shows how far the player is, the result of a stage how the
/// pieces found there fill it.
/// </summary>
public class OrnamentCollection : SteppedScreen
{
    const int Completed = 1;
    const int CompletedBefore = 2;
    const int MostPiecesShown = 5;

    /// <summary>The ornaments that have pictures of their own; their items are "omt_" and the name.</summary>
    static readonly string[] Kinds = ["Ham", "Mofu", "Neko", "Hiyoko", "Usagi"];

    public SceneObject CompleteRoot;
    public Label ItemName;
    public Label ItemNum;
    public Sprite ItemIcon;
    public SceneObject[] AnchorObj = [];

    SceneObject? OrnamentRoot;
    string EventId = "";
    List<MasterEventCollectionReward>? masterReward;
    List<MasterEventCollectionRewardParts>? masterParts;

    /// <summary>The boards that the server has told of.</summary>
    List<UserCollectionEventInfo>? CollectionInfoList;

    bool pushOK;

    /// <summary>A place of the board with what fills it.</summary>
    sealed record Ornament(SceneObject Place, MasterEventCollectionRewardParts Part, UserCollectionEventPartsInfo? Held)
    {
        public int State => Held?.state ?? 0;
        public SceneObject Cover => Place.Child(0);
        public SceneObject Count => Place.Child(1);
    }

    /// <summary>Shows how much of an event's board the player has filled, as soon as the server has told.</summary>
    public void ShowOrnaments(string eventId)
    {
        EventId = eventId;
        if (masterReward == null || masterParts == null)
            ReadTables();
        bool known = CollectionInfoList != null && (FindBoard() is not { } board || FindInfo(board) != null);
        CollectionInfoList ??= [];
        if (known)
            SetOrnaments();
        else
            RequestStatus();
    }

    /// <summary>Plays how the pieces of a stage fill the board, with the rewards that they bring; ends by showing "Button_OK".</summary>
    public void ShowOrnamentResult(string eventId, List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        EventId = eventId;
        ReadTables();
        StartRoutine(StartAnimation(getList, userCollection));
    }

    public void Close()
    {
        EndBoard();
        CompleteRoot.SetActive(false);
    }

    public void PushOK()
    {
        pushOK = true;
        Common.PlaySe("SE_OK");
    }

    protected override void OnStart() => SetAnchorObj();

    void SetAnchorObj()
    {
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(Get<UiRoot>(), anchor);
    }

    void ReadTables()
    {
        masterReward = WebMasterData.Instance.Master?.masterEventCollectionReward ?? [];
        masterParts = WebMasterData.Instance.Master?.masterEventCollectionRewardParts ?? [];
    }

    // The board as it is

    void RequestStatus() => WebAPI.EventCollectionEventStatus((response, _) => EventCollectionEventStatusCallback(response), EventId);

    void EventCollectionEventStatusCallback(ResponseEventCollectionEventStatus response)
    {
        if (response.statusCode != 0)
        {
            kx_uo.GetFade().FadeIn(0);
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestStatus);
            return;
        }
        CollectionInfoList!.Add(response.userCollection);
        SetOrnaments();
    }

    void SetOrnaments()
    {
        if (FindBoard() is not { } board)
            return;
        EndBoard();
        if (MakeBoard(board) && FindInfo(board) is { } info)
        {
            foreach (var ornament in Ornaments(board, info))
            {
                SetSprites(ornament);
                ShowCount(ornament);
                if (ornament.Held?.count >= ornament.Part.required_number)
                    ornament.Cover.SetActive(false);
            }
        }
        Self.SetActive(true);
    }

    // The pieces of a stage

    IEnumerator StartAnimation(List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        yield return ScreenMain.Cover();
        var board = FindBoard();
        if (board != null && MakeBoard(board))
        {
            var ornaments = Ornaments(board, userCollection);
            foreach (var ornament in ornaments)
            {
                SetSprites(ornament);
                ornament.Count.Get<Label>().Text = "";
                if (ornament.State >= CompletedBefore)
                    ornament.Cover.SetActive(false);
            }
            Self.SetActive(true);
            Get<Panel>().Depth = 20;
            Self.FindChild("Title").SetActive(true);
            yield return ScreenMain.Uncover();
            yield return Wait.Seconds(0.3f);

            yield return FlyPieces(getList, ornaments);
            yield return UpdateCounts(ornaments);
            yield return Pop(getList, ornaments);
            yield return TellRewards(board, userCollection);
        }
        else
        {
            // The button below must be seen.
            yield return ScreenMain.Uncover();
        }
        Self.FindChild("Button_OK").SetActive(true);
    }

    IEnumerator FlyPieces(List<CollectionEventItemInfo> getList, List<Ornament> ornaments)
    {
        var template = OrnamentRoot!.FindChild("Get");
        foreach (var found in getList)
        {
            var ornament = ornaments.Find(ornament => ornament.Part.item_id == found.itemId);
            int shown = ornament is { State: < CompletedBefore } ? Math.Min(found.count, MostPiecesShown) : 0;
            for (int i = 0; i < shown; i++)
            {
                var piece = template.Clone();
                piece.SetParent(OrnamentRoot);
                piece.Get<Sprite>().SpriteName = KindOf(found.itemId) is { } kind ? "piece_" + kind.ToLowerInvariant() : "";
                piece.SetActive(true);
                yield return Wait.Seconds(0.15f);
            }
        }
        yield return Wait.Seconds(0.3f);
    }

    static IEnumerator UpdateCounts(List<Ornament> ornaments)
    {
        kx_uo.GetFade().FadeOut(20);
        while (kx_uo.IsFade())
            yield return null;
        yield return Wait.Seconds(0.3f);
        ornaments.ForEach(ShowCount);
        kx_uo.GetFade().FadeIn(20);
        while (kx_uo.IsFade())
            yield return null;
    }

    /// <summary>The counts of all ornaments that got pieces grow for a moment; those that are complete now shine.</summary>
    static IEnumerator Pop(List<CollectionEventItemInfo> getList, List<Ornament> ornaments)
    {
        List<TweenScale> pops = [];
        foreach (var ornament in ornaments)
        {
            if (ornament.State >= CompletedBefore || getList.Find(found => found.itemId == ornament.Part.item_id) is not { count: > 0 })
                continue;
            var pop = ornament.Count.Get<TweenScale>();
            pop.PlayForward();
            pops.Add(pop);
            if (ornament.State == Completed)
                ornament.Cover.SetActive(false);
        }
        if (pops.Count == 0)
            yield break;
        yield return Wait.Seconds(pops[0].Duration);
        pops.ForEach(static pop => pop.PlayReverse());
        yield return Wait.Seconds(1.3f);
    }

    IEnumerator TellRewards(MasterEventCollectionReward board, UserCollectionEventInfo userCollection)
    {
        foreach (var held in userCollection.userCollectionParts)
        {
            if (held.state == Completed && masterParts!.Find(part => part.id == held.eventCollectionRewardPartsId) is { } part)
                yield return TellRewards(part.Rewards());
        }
        if (userCollection.state == Completed)
            yield return TellRewards(board.Rewards());
    }

    IEnumerator TellRewards(RewardSlot[] rewards)
    {
        foreach (var reward in rewards)
        {
            if (reward.Count == 0)
                continue;
            SetReward(reward);
            CompleteRoot.SetActive(true);
            Common.PlaySe("RES_GIFT_GET");
            while (!pushOK)
                yield return null;
            pushOK = false;
            CompleteRoot.SetActive(false);
        }
    }

    void SetReward(RewardSlot reward)
    {
        Common.SetIconAtlas(ItemIcon, reward.Type, reward.Id);
        string name = WebMasterData.Instance.GetRewardName(reward.Type, reward.Id);
        if (name == "")
            ItemIcon.SpriteName = "";
        ItemName.Text = name == "" ? "" : name + "　×";
        ItemNum.Text = name == "" ? "" : reward.Count.ToString(CultureInfo.InvariantCulture);
    }

    // The board and its places

    MasterEventCollectionReward? FindBoard() => masterReward!.Find(board => board.event_id == EventId);

    UserCollectionEventInfo? FindInfo(MasterEventCollectionReward board) =>
        CollectionInfoList!.Find(info => info.eventCollectionRewardId == board.id);

    /// <summary>False when the board's template is not there.</summary>
    bool MakeBoard(MasterEventCollectionReward board)
    {
        var loader = AssetBundleLoader.Instance;
        var template = loader == null ? null : loader.Load<SceneObject>("OrnamentCollection", board.image_path);
        if (template != null)
        {
            OrnamentRoot = template.Clone();
            OrnamentRoot.SetParent(Self);
            OrnamentRoot.Scale = new Vector3(1, 1, 0);
        }
        return OrnamentRoot != null;
    }

    void EndBoard()
    {
        if (OrnamentRoot != null)
            OrnamentRoot.End();
        OrnamentRoot = null;
    }

    /// <summary>The parts for which the board has a place.</summary>
    List<Ornament> Ornaments(MasterEventCollectionReward board, UserCollectionEventInfo info) =>
    [
        .. masterParts!.Where(part => part.event_collection_reward_id == board.id).OrderBy(static part => part.display_order)
            .Select((part, i) => new Ornament(OrnamentRoot!.FindChild($"Ornament{i + 1}"), part,
                info.userCollectionParts.Find(held => held.eventCollectionRewardPartsId == part.id)))
            .Where(static ornament => ornament.Place != null),
    ];

    static void SetSprites(Ornament ornament)
    {
        if (ornament.Held == null || KindOf(ornament.Part.item_id) is not { } kind)
            return;
        ornament.Place.Get<Sprite>().SpriteName = kind + "_Ornament";
        ornament.Cover.Get<Sprite>().SpriteName = kind + "_Ornament_Off";
    }

    static void ShowCount(Ornament ornament) =>
        ornament.Count.Get<Label>().Text = $"{ornament.Held?.count ?? 0}/{ornament.Part.required_number}";

    static string? KindOf(string item_id) => Array.Find(Kinds, kind => item_id == "omt_" + kind.ToLowerInvariant());
}
