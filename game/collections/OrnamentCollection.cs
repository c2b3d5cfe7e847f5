using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The ornament board of a collection event: the story screen shows how far the player is, the result of a stage how the
/// pieces found there fill it.
/// </summary>
public class OrnamentCollection : ScreenBase
{
    const int Completed = 1;
    const int CompletedBefore = 2;
    const int MaxPiecesShown = 5;

    /// <summary>The ornaments that have pictures of their own; their items are "omt_" and the name.</summary>
    static readonly string[] OrnamentNames = ["Ham", "Mofu", "Neko", "Hiyoko", "Usagi"];

    /// <summary>Where the result hands over what a complete ornament brings.</summary>
    public PrizeParty? Party;
    public PrizeShow? Prize;

    /// <summary>Ends the result; comes when all has been seen.</summary>
    public SceneObject? OkButton;

    /// <summary>Pieces fly, or their rewards are told.</summary>
    bool isPlaying;

    OrnamentTree? tree;
    string EventId = "";

    /// <summary>The boards that the server has told of.</summary>
    List<UserCollectionEventInfo>? CollectionInfoList;

    /// <summary>A place of the tree with what fills it.</summary>
    sealed record Ornament(OrnamentPlace Slot, MasterEventCollectionRewardParts Part, UserCollectionEventPartsInfo? Progress)
    {
        public int State => Progress?.state ?? 0;
    }

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static List<MasterEventCollectionRewardParts> MasterParts => Master?.masterEventCollectionRewardParts ?? [];

    /// <summary>Shows how much of an event's board the player has filled, as soon as the server has told.</summary>
    public void ShowOrnaments(string eventId)
    {
        EventId = eventId;
        bool known = CollectionInfoList != null && (FindBoard() is not { } board || FindProgress(board) != null);
        CollectionInfoList ??= [];
        if (known)
            SetOrnaments();
        else
            RequestStatus();
    }

    /// <summary>
    /// Plays how the pieces of a stage fill the board, with the rewards that they bring, and ends by showing its button.
    /// Begins on a dark screen.
    /// </summary>
    public void ShowOrnamentResult(string eventId, List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        EventId = eventId;
        isPlaying = true;
        StartRoutine(StartAnimation(getList, userCollection));
    }

    /// <summary>Takes the tree away, and the word about a reward; while a result is played it must stay.</summary>
    public void Close()
    {
        if (isPlaying)
            return;
        if (tree != null)
            tree.Self.End();
        tree = null;
        if (Party != null)
            Party.Close();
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
        if (response.userCollection != null)
            CollectionInfoList!.Add(response.userCollection);
        SetOrnaments();
    }

    void SetOrnaments()
    {
        if (FindBoard() is not { } board)
            return;
        Close();
        tree = CreateTree(board);
        if (tree != null && FindProgress(board) is { } info)
        {
            foreach (var ornament in GetOrnaments(tree, board, info))
            {
                SetSprites(ornament);
                ShowCount(ornament);
                if (ornament.Progress?.count >= ornament.Part.required_number)
                    ornament.Slot.Cover.Self.SetActive(false);
            }
        }
        Self.SetActive(true);
    }

    // The pieces of a stage

    IEnumerator StartAnimation(List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        var board = FindBoard();
        tree = board == null ? null : CreateTree(board);
        List<Ornament> ornaments = tree == null ? [] : GetOrnaments(tree, board!, userCollection);
        foreach (var ornament in ornaments)
        {
            SetSprites(ornament);
            ornament.Slot.Count.Text = "";
            if (ornament.State >= CompletedBefore)
                ornament.Slot.Cover.Self.SetActive(false);
        }
        yield return ScreenMain.FadeFromBlack();
        if (tree != null)
        {
            yield return Wait.Seconds(0.3f);
            yield return AnimatePieces(tree, getList, ornaments);
            yield return UpdateCounts(ornaments);
            yield return AnimateCounts(getList, ornaments);
            yield return ShowRewards(board!, userCollection);
        }
        isPlaying = false;
        OkButton!.SetActive(true);
    }

    static IEnumerator AnimatePieces(OrnamentTree tree, List<CollectionEventItemInfo> getList, List<Ornament> ornaments)
    {
        foreach (var item in getList)
        {
            var ornament = ornaments.Find(ornament => ornament.Part.item_id == item.itemId);
            int count = ornament is { State: < CompletedBefore } ? Math.Min(item.count, MaxPiecesShown) : 0;
            for (int i = 0; i < count; i++)
            {
                var piece = tree.Piece.Self.Clone();
                piece.SetParent(tree.Self);
                piece.Get<Sprite>().SpriteName = GetPieceSprite(item.itemId) ?? "";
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
    static IEnumerator AnimateCounts(List<CollectionEventItemInfo> getList, List<Ornament> ornaments)
    {
        List<TweenScale> pops = [];
        foreach (var ornament in ornaments)
        {
            if (ornament.State >= CompletedBefore || getList.Find(found => found.itemId == ornament.Part.item_id) is not { count: > 0 })
                continue;
            var pop = ornament.Slot.Count.Get<TweenScale>();
            pop.PlayForward();
            pops.Add(pop);
            if (ornament.State == Completed)
                ornament.Slot.Cover.Self.SetActive(false);
        }
        if (pops.Count == 0)
            yield break;
        yield return Wait.Seconds(pops[0].Duration);
        pops.ForEach(static pop => pop.PlayReverse());
        yield return Wait.Seconds(1.3f);
    }

    /// <summary>First those of the ornaments that are complete now, then those of the whole board.</summary>
    IEnumerator ShowRewards(MasterEventCollectionReward board, UserCollectionEventInfo userCollection)
    {
        var rewards = userCollection.userCollectionParts.Where(static progress => progress.state == Completed)
            .SelectMany(static progress => MasterParts.Find(part => part.id == progress.eventCollectionRewardPartsId)?.Rewards() ?? [])
            .Concat(userCollection.state == Completed ? board.Rewards() : []);
        foreach (var reward in rewards.Where(static reward => reward.Count != 0))
            yield return Party!.Show(Prize!, reward.Type, reward.Id, reward.Count);
        Party!.Close();
    }

    // The board and its places

    MasterEventCollectionReward? FindBoard() => Master?.masterEventCollectionReward?.Find(board => board.event_id == EventId);

    UserCollectionEventInfo? FindProgress(MasterEventCollectionReward board) =>
        CollectionInfoList!.Find(info => info.eventCollectionRewardId == board.id);

    /// <summary>Null when the board's template is not there.</summary>
    OrnamentTree? CreateTree(MasterEventCollectionReward board)
    {
        var loader = AssetBundleLoader.Instance;
        var template = loader == null ? null : loader.Load<SceneObject>("OrnamentCollection", board.image_path);
        if (template == null)
            return null;
        var clone = template.Clone();
        clone.SetParent(Self);
        clone.Scale = new Vector3(1, 1, 0);
        return clone.Get<OrnamentTree>();
    }

    /// <summary>The parts for which the tree has a place.</summary>
    static List<Ornament> GetOrnaments(OrnamentTree tree, MasterEventCollectionReward board, UserCollectionEventInfo info) =>
    [
        .. MasterParts.Where(part => part.event_collection_reward_id == board.id).OrderBy(static part => part.display_order)
            .Zip(tree.Places, (part, slot) => new Ornament(slot, part,
                info.userCollectionParts?.Find(progress => progress.eventCollectionRewardPartsId == part.id))),
    ];

    static void SetSprites(Ornament ornament)
    {
        if (ornament.Progress == null || GetOrnamentName(ornament.Part.item_id) is not { } name)
            return;
        ornament.Slot.Shine.SpriteName = name + "_Ornament";
        ornament.Slot.Cover.SpriteName = name + "_Ornament_Off";
    }

    static void ShowCount(Ornament ornament) =>
        ornament.Slot.Count.Text = $"{ornament.Progress?.count ?? 0}/{ornament.Part.required_number}";

    /// <summary>The picture of a piece that was found; null for an ornament without one.</summary>
    public static string? GetPieceSprite(string item_id) => GetOrnamentName(item_id) is { } kind ? "piece_" + kind.ToLowerInvariant() : null;

    static string? GetOrnamentName(string item_id) => Array.Find(OrnamentNames, kind => item_id == "omt_" + kind.ToLowerInvariant());
}
