using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The ornament tree of a collection event. Shows the player's progress on the story screen, and animates newly found
/// ornament pieces on the result screen.
/// </summary>
public class OrnamentCollection : ScreenBase
{
    const int MaxPiecesShown = 5;

    /// <summary>The reward dialog. Null except on the result screen.</summary>
    public PrizeParty? Party;

    /// <summary>Displays a reward in the dialog.</summary>
    public PrizeShow? Prize;

    /// <summary>Button that closes the result. Shown after the animation.</summary>
    public SceneObject? OkButton;

    /// <summary>Whether the result animation is playing.</summary>
    bool isPlaying;

    OrnamentTree? tree;
    string EventId = "";

    /// <summary>Progress received from the server. Null before the first request.</summary>
    List<UserCollectionEventInfo>? CollectionInfoList;

    /// <summary>A slot on the tree, with the master data of its ornament and the player's progress.</summary>
    sealed record Ornament(OrnamentPlace Slot, MasterEventCollectionRewardParts Part, UserCollectionEventPartsInfo? Progress)
    {
        public int State => Progress?.state ?? OrnamentState.Incomplete;

        /// <summary>Whether the ornament was already complete before the most recent stage.</summary>
        public bool WasCompletedBefore => State >= OrnamentState.CompletedBefore;
    }

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static List<MasterEventCollectionRewardParts> MasterParts => Master?.masterEventCollectionRewardParts ?? [];

    /// <summary>Shows the player's progress in an event. Requests it from the server first if necessary.</summary>
    public void ShowOrnaments(string eventId)
    {
        EventId = eventId;
        bool isFirstRequest = CollectionInfoList == null;
        CollectionInfoList ??= [];
        bool isMissing = FindMasterTree() is { } masterTree && FindProgress(masterTree) == null;
        if (isFirstRequest || isMissing)
            RequestProgress();
        else
            SetOrnaments();
    }

    /// <summary>
    /// Animates the pieces found in a stage and shows any rewards, then shows the OK button. Call this while the screen
    /// is black.
    /// </summary>
    public void ShowOrnamentResult(string eventId, List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        EventId = eventId;
        isPlaying = true;
        StartRoutine(StartAnimation(getList, userCollection));
    }

    /// <summary>
    /// Removes the tree and closes the reward dialog, <see cref="Party"/>. Does nothing while the result animation is
    /// playing.
    /// </summary>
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

    // Progress

    void RequestProgress() => WebAPI.EventCollectionEventStatus((response, _) => EventCollectionEventStatusCallback(response), EventId);

    void EventCollectionEventStatusCallback(ResponseEventCollectionEventStatus response)
    {
        if (response.statusCode != 0)
        {
            kx_uo.GetFade().FadeIn(0);
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestProgress);
            return;
        }

        if (response.userCollection != null)
            CollectionInfoList!.Add(response.userCollection);

        SetOrnaments();
    }

    void SetOrnaments()
    {
        if (FindMasterTree() is not { } masterTree)
            return;

        Close();
        tree = CreateTree(masterTree);
        if (tree != null && FindProgress(masterTree) is { } info)
            GetOrnaments(tree, masterTree, info).ForEach(ShowOrnament);

        Self.SetActive(true);
    }

    /// <summary>Shows the number of collected pieces. If the ornament is complete, uncovers it.</summary>
    static void ShowOrnament(Ornament ornament)
    {
        SetSprites(ornament);
        ShowCount(ornament);
        if (ornament.Progress?.count >= ornament.Part.required_number)
            ornament.Slot.Cover.Self.SetActive(false);
    }

    // Result of a stage

    IEnumerator StartAnimation(List<CollectionEventItemInfo> getList, UserCollectionEventInfo userCollection)
    {
        var masterTree = FindMasterTree();
        tree = masterTree == null ? null : CreateTree(masterTree);
        if (tree == null)
            yield return ScreenMain.FadeFromBlack();
        else
            yield return AnimateTree(tree, masterTree!, getList, userCollection);

        isPlaying = false;
        OkButton!.SetActive(true);
    }

    IEnumerator AnimateTree(
        OrnamentTree tree, MasterEventCollectionReward masterTree, List<CollectionEventItemInfo> newPieces, UserCollectionEventInfo userCollection)
    {
        List<Ornament> ornaments = GetOrnaments(tree, masterTree, userCollection);
        foreach (var ornament in ornaments)
        {
            SetSprites(ornament);
            ornament.Slot.Count.Text = "";
            if (ornament.WasCompletedBefore)
                ornament.Slot.Cover.Self.SetActive(false);
        }

        yield return ScreenMain.FadeFromBlack();
        yield return Wait.Seconds(0.3f);
        yield return AnimatePieces(tree, newPieces, ornaments);
        yield return UpdateCounts(ornaments);
        yield return AnimateCounts(newPieces, ornaments);
        yield return ShowRewards(masterTree, userCollection);
    }

    static IEnumerator AnimatePieces(OrnamentTree tree, List<CollectionEventItemInfo> newPieces, List<Ornament> ornaments)
    {
        foreach (var item in newPieces)
        {
            var ornament = ornaments.Find(ornament => ornament.Part.item_id == item.itemId);
            if (ornament == null || ornament.WasCompletedBefore)
                continue;

            for (int i = 0; i < Math.Min(item.count, MaxPiecesShown); i++)
            {
                var piece = tree.Piece.Self.Clone();
                piece.SetParent(tree.Self);
                piece.Get<Sprite>().SpriteName = OrnamentMascot.Find(item.itemId)?.PieceSprite ?? "";
                piece.SetActive(true);

                yield return Wait.Seconds(0.15f);
            }
        }

        yield return Wait.Seconds(0.3f);
    }

    /// <summary>Fades to black, updates the counts, and fades back in.</summary>
    static IEnumerator UpdateCounts(List<Ornament> ornaments)
    {
        kx_uo.GetFade().FadeOut(20);
        while (kx_uo.IsFade())
            yield return null;
        yield return Wait.Seconds(0.3f);

        foreach (var ornament in ornaments)
            ShowCount(ornament);

        kx_uo.GetFade().FadeIn(20);
        while (kx_uo.IsFade())
            yield return null;
    }

    /// <summary>Animates the counts that have changed and uncovers completed ornaments.</summary>
    static IEnumerator AnimateCounts(List<CollectionEventItemInfo> newPieces, List<Ornament> ornaments)
    {
        List<TweenScale> pops = [];
        foreach (var ornament in ornaments)
        {
            bool hasNewPieces = newPieces.Find(item => item.itemId == ornament.Part.item_id)?.count > 0;
            if (!hasNewPieces || ornament.WasCompletedBefore)
                continue;

            var pop = ornament.Slot.Count.Get<TweenScale>();
            pop.PlayForward();
            pops.Add(pop);

            if (ornament.State == OrnamentState.JustCompleted)
                ornament.Slot.Cover.Self.SetActive(false);
        }

        if (pops.Count == 0)
            yield break;

        yield return Wait.Seconds(pops[0].Duration);
        foreach (var pop in pops)
            pop.PlayReverse();
        yield return Wait.Seconds(1.3f);
    }

    /// <summary>Shows the rewards for newly completed ornaments, then those for completing the tree.</summary>
    IEnumerator ShowRewards(MasterEventCollectionReward masterTree, UserCollectionEventInfo userCollection)
    {
        List<RewardSlot> rewards = [];
        var newlyCompleted = userCollection.userCollectionParts.Where(static progress => progress.state == OrnamentState.JustCompleted);
        foreach (var progress in newlyCompleted)
            rewards.AddRange(MasterParts.Find(part => part.id == progress.eventCollectionRewardPartsId)?.Rewards() ?? []);

        if (userCollection.state == OrnamentState.JustCompleted)
            rewards.AddRange(masterTree.Rewards());

        PrizeParty rewardDialog = Party!;
        foreach (var reward in rewards.Where(static reward => reward.Count != 0))
            yield return rewardDialog.Show(Prize!, reward.Type, reward.Id, reward.Count);
        rewardDialog.Close();
    }

    // Tree and ornaments

    MasterEventCollectionReward? FindMasterTree() => Master?.masterEventCollectionReward?.Find(row => row.event_id == EventId);

    UserCollectionEventInfo? FindProgress(MasterEventCollectionReward masterTree) =>
        CollectionInfoList!.Find(info => info.eventCollectionRewardId == masterTree.id);

    /// <summary>Returns null if the event's tree isn't available.</summary>
    OrnamentTree? CreateTree(MasterEventCollectionReward masterTree)
    {
        var loader = AssetBundleLoader.Instance;
        var template = loader == null ? null : loader.Load<SceneObject>("OrnamentCollection", masterTree.image_path);
        if (template == null)
            return null;

        var clone = template.Clone();
        clone.SetParent(Self);
        clone.Scale = new Vector3(1, 1, 0);
        return clone.Get<OrnamentTree>();
    }

    /// <summary>Assigns the ornaments in the master data to the slots on the tree, in display order.</summary>
    static List<Ornament> GetOrnaments(OrnamentTree tree, MasterEventCollectionReward masterTree, UserCollectionEventInfo info)
    {
        var parts = MasterParts.Where(part => part.event_collection_reward_id == masterTree.id).OrderBy(static part => part.display_order);
        return [.. parts.Zip(tree.Places, CreateOrnament)];

        Ornament CreateOrnament(MasterEventCollectionRewardParts part, OrnamentPlace slot)
        {
            var progress = info.userCollectionParts?.Find(progress => progress.eventCollectionRewardPartsId == part.id);
            return new Ornament(slot, part, progress);
        }
    }

    static void SetSprites(Ornament ornament)
    {
        if (ornament.Progress == null || OrnamentMascot.Find(ornament.Part.item_id) is not { } mascot)
            return;
        ornament.Slot.Shine.SpriteName = mascot.CompletedSprite;
        ornament.Slot.Cover.SpriteName = mascot.IncompleteSprite;
    }

    static void ShowCount(Ornament ornament) =>
        ornament.Slot.Count.Text = $"{ornament.Progress?.count ?? 0}/{ornament.Part.required_number}";
}
