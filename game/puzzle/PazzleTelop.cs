using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The banner that shows a present and its sender, such as a friend who supports the player. When new pieces drop onto
/// the board, one of them becomes the present.
/// </summary>
public class PazzleTelop : Component
{
    // Numbers of sample supporters and presents, used when the player isn't logged in. The presents include those for
    // the stage drama and the rhythm game.
    const int OfflineSupporterCount = 3, OfflinePresentCount = 5;

    const string OfflineSupporterCardId = "cad_01_0123_0001";

    /// <summary>ID of the event item that is used if the server hasn't sent any.</summary>
    const string DefaultEventItem = "gri_choco_1";

    public SceneObject RootFriend;
    public Picture TexFriend;
    public Sprite SprFriend, SpritePresent;

    /// <summary>The sender's message. Its initial text is the template for supporters' messages.</summary>
    public Label LabelFriendMsg;

    /// <summary>Contains all messages, so that their glyphs are created before the stage starts.</summary>
    public Label LabelFriendMsgInitDecode;

    public Vector2 CollectionFriendIconSize, CollectionPresentIconSize, GatherFriendIconSize, GatherPresentIconSize;

    /// <summary>Index of the stage drama's reward in <see cref="rewards"/>.</summary>
    public int setItemSize;

    readonly List<PazzleTelopBox> rewards = [];
    readonly List<MasterEventCollectionItemLottery> ornaments = [];

    /// <summary>
    /// The present offered during an event. The board copies its values, so all presents share this object.
    /// </summary>
    readonly PazzleTelopBox eventPresent = new();

    kx_SystemSound sound;
    AnimPlayer anim;
    PazzleManager manager;
    PazzleBlockRoot board;
    PazzleScore score;
    Vector2 friendIconSize, presentIconSize;
    string supporterMessage = "";
    PazzleTelopBox? present;
    bool hasPendingPresent;
    bool isDramaRewardTaken;
    int ornamentTotalWeight;
    Action<int>? presentCallback;

    static ResponseStoryPuzzleStart? StartResponse => PazzleEntrance.ServerParam;

    PazzleManager.GatherEventT GatherEvent => manager.GatherEvent;

    /// <summary>Whether the present has been taken and the banner only stays so that the player can read it.</summary>
    bool IsWaitingToBeRead => anim.Current == "OutWhenRead" && RootFriend.Position.X == 0;

    public void Init()
    {
        InitRewards();
        InitMessages();
        friendIconSize = new(TexFriend.Width, TexFriend.Height);
        presentIconSize = new(SpritePresent.Width, SpritePresent.Height);
        InitOrnaments();
        RootFriend.SetActive(false);
    }

    public void SetPieceAtlasAB()
    {
        if (board.PieceAtlasAB == null)
            return;
        SpritePresent.Atlas = board.PieceAtlasAB;
        SpritePresent.SpriteName = "PZL_box_0";
    }

    // Showing the banner

    /// <summary>Shows the banner with a supporter's present. Replaces the current banner, if any.</summary>
    public void PlayFriendTelop(int no)
    {
        if (!TrySetSupporterPresent(no))
            return;
        ShowBanner();
        kx_u.PRINT($"PlayFriendTelop() {no}");
    }

    /// <summary>Shows a supporter's present during a song event. Returns false if the banner is still in use.</summary>
    public bool PlayFriendTelopBySoundCollection(int no)
    {
        if (RootFriend.Active)
        {
            // Hide the banner early, so that the other presents can still appear before the stage ends.
            if (IsWaitingToBeRead)
                anim.Play("Out");
            return false;
        }

        if (!TrySetSupporterPresent(no))
            return false;

        ShowBanner();
        bool isRare = present!.ItemType is PazzleItem.ItemType.PRESENT_G or PazzleItem.ItemType.PRESENT_W;
        if (isRare)
            sound.PlaySe("FEVER_COMBO");

        kx_u.PRINT($"SoundCollection Telop Req={no}");
        return true;
    }

    /// <summary>Shows an ornament. Returns false if the banner is still in use or there are no ornaments.</summary>
    /// <param name="no">Unused.</param>
    /// <param name="score">The score shown in the message.</param>
    public bool PlayFriendTelopByCollection(int no, int score)
    {
        if (RootFriend.Active || !TrySetOrnament(score, out bool is_rarity))
            return false;
        ShowBanner();
        sound.PlaySe(is_rarity ? "XMAS_BELL_2" : "XMAS_BELL_1");
        return true;
    }

    /// <summary>
    /// Shows an item of a gather event. Returns false if the banner is still in use or there are no items.
    /// </summary>
    /// <param name="no">Unused.</param>
    public bool PlayFriendTelopByGather(int no)
    {
        if (RootFriend.Active || GatherEvent.ItemId.Count == 0)
            return false;

        SetNextGatherItem();
        ShowBanner();
        bool isRare = present!.ItemType is PazzleItem.ItemType.GATHER_4 or PazzleItem.ItemType.GATHER_5;
        sound.PlaySe(isRare ? "GACHA_RARE_0" : "RES_BOX_OPEN");
        return true;
    }

    /// <summary>Hides the banner and discards its present. Does nothing if the present has been taken.</summary>
    public void OutFriendTelop()
    {
        if (!hasPendingPresent)
            return;
        anim.Play("Out");
        hasPendingPresent = false;
    }

    // Taking presents

    /// <summary>
    /// Takes the present from the banner. Returns null if there is none or the banner is still moving in.
    /// </summary>
    public PazzleTelopBox? TakePresentBox()
    {
        if (!hasPendingPresent || anim.NormalizedTime < 1)
            return null;

        presentCallback?.Invoke((int)present!.ItemType);
        SpritePresent.Enabled = false;

        // Event banners leave at once to make room for the next. Others stay for a while, so the player can read them.
        bool isEventBanner = present == eventPresent;
        anim.Play(isEventBanner ? "Out" : "OutWhenRead");
        hasPendingPresent = false;
        return present;
    }

    /// <summary>Returns a present for a stage drama. The first is the server's reward, all others are coins.</summary>
    public PazzleTelopBox TakeSkillPresent()
    {
        if (isDramaRewardTaken)
            return new PazzleTelopBox(PazzleItem.ItemType.COIN, num: 0);
        isDramaRewardTaken = true;
        return rewards[setItemSize];
    }

    /// <summary>
    /// Sets a callback that receives the <see cref="PazzleItem.ItemType"/> of each present taken from the banner.
    /// </summary>
    public void SetPresentCallback(Action<int>? callback) => presentCallback = callback;

    public void Release() => TexFriend.Texture = null;

    /// <summary>
    /// Randomly decides whether a failure item appears instead of the event item. The chances depend on the score.
    /// Returns the index of the failure item, or −1 for none.
    /// </summary>
    internal int ChkGatherEventFailure()
    {
        // The weights of failure items are chances in thousandths.
        const int FullChance = 1000;
        var tier = GatherEvent.FailureItem.Find(tier => tier.MaxLikePoint >= score.Score);
        if (tier == null)
            return -1;

        int roll = kx_u.Rand(0, FullChance - 1);
        for (int i = 0; i < tier.ItemWeight.Length; i++)
        {
            roll -= Math.Max(tier.ItemWeight[i], 0);
            if (roll < 0)
                return i;
        }

        return -1;
    }

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        anim = RootFriend.Get<AnimPlayer>();
        manager = SceneObject.Find<PazzleManager>();
        board = SceneObject.Find<PazzleBlockRoot>();
        score = SceneObject.Find<PazzleScore>();
    }

    protected override void OnLateFrame()
    {
        if (!hasPendingPresent && RootFriend.Active && anim.NormalizedTime >= 1)
            RootFriend.SetActive(false);
    }

    /// <summary>
    /// Lists the rewards from the server: presents from supporters, then the rewards for the stage drama and the rhythm
    /// game. The stage's result refers to them by their index.
    /// </summary>
    void InitRewards()
    {
        rewards.Clear();

        if (StartResponse == null)
        {
            for (int i = 0; i < OfflinePresentCount; i++)
                rewards.Add(new PazzleTelopBox((PazzleItem.ItemType)kx_u.Rand(0, (int)PazzleItem.ItemType.PRESENT_S), i));
            setItemSize = OfflineSupporterCount;
            return;
        }

        foreach (var reward in StartResponse.friendRewards ?? [])
            AddReward(reward);

        // The next reward is the one for the stage drama.
        setItemSize = rewards.Count;
        AddDramaReward(StartResponse.doramaReward);
        AddReward(StartResponse.perfectReward);
    }

    void AddDramaReward(RewardInfo? reward)
    {
        string id = reward?.itemId ?? "";
        var eventItemIds = GatherEvent.ItemId;
        int eventItemIndex = GatherEvent.Active ? eventItemIds.IndexOf(id) : -1;
        bool isEventItem = eventItemIndex >= 0;
        if (isEventItem)
            rewards.Add(new PazzleTelopBox { ItemType = PazzleItem.ItemType.GATHER_1 + eventItemIndex, ItemId = id, ItemNum = 1 });
        else
            AddReward(reward);

        kx_u.PRINT($"MD Present{(isEventItem ? "(GatherEvent)" : "")}={id}");
    }

    /// <summary>Adds a reward. If it is null, adds coins instead, so that later rewards keep their indexes.</summary>
    void AddReward(RewardInfo? reward)
    {
        int index = rewards.Count;
        rewards.Add(reward == null ? new PazzleTelopBox(PazzleItem.ItemType.COIN, index) : new PazzleTelopBox(reward, index));
    }

    void InitMessages()
    {
        supporterMessage = LabelFriendMsg.Text;
        var supporters = StartResponse?.supporters ?? [];
        List<string> messages = [.. supporters.Select(supporter => GetSupporterMessage(supporter.name))];
        if (GatherEvent.Active)
            messages.AddRange([.. GatherEvent.SenderMessage, .. GatherEvent.FailureSenderMessage]);
        PreloadGlyphs(messages);

        foreach (var supporter in supporters)
            PreloadIcon(supporter.leaderCardId);
    }

    // Load the glyphs and icons before the stage starts, so that the game doesn't stutter when they appear.

    void PreloadGlyphs(List<string> messages)
    {
        LabelFriendMsgInitDecode.Text = string.Concat(messages);
        LabelFriendMsgInitDecode.Self.SetActive(false);
    }

    void PreloadIcon(string cardId)
    {
        CharacterData.SetIconAtlasInMaster(SprFriend, cardId);
        SprFriend.Prepare();
    }

    string GetSupporterMessage(string name) => supporterMessage.Replace("%name%", name);

    void InitOrnaments()
    {
        ornaments.Clear();
        var rows = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterEventCollectionItemLottery;
        if (!manager.IsCollection || rows == null)
            return;

        ornaments.AddRange(rows.Where(static row => row.IsInUse && row.stage_id == PazzleManager.StoryId));
        ornamentTotalWeight = ornaments.Sum(static row => row.lottery_weight);
        kx_u.PRINT($"SetCollectionItemLottery() items={ornaments.Count} total_weight={ornamentTotalWeight}");
    }

    void ShowBanner()
    {
        RootFriend.SetActive(true);
        SpritePresent.Enabled = true;
        hasPendingPresent = true;
        anim.Play("In");
    }

    bool TrySetSupporterPresent(int no)
    {
        bool isOffline = StartResponse == null;
        var supporters = StartResponse?.supporters;
        int count = supporters?.Count ?? 0;
        if (isOffline)
            count = OfflineSupporterCount;

        if (no >= Math.Min(count, rewards.Count))
            return false;

        if (isOffline)
            ShowSupporter($"トモダチ_{no}", OfflineSupporterCardId);
        else
            ShowSupporter(supporters![no].name, supporters[no].leaderCardId);

        present = rewards[no];
        ShowPresent(board.GetItemSpriteName((int)present.ItemType), presentIconSize);
        return true;
    }

    void ShowSupporter(string name, string leaderCardId)
    {
        LabelFriendMsg.Text = GetSupporterMessage(name);
        CharacterData.SetIconAtlasInMaster(SprFriend, leaderCardId);
        TexFriend.Self.SetActive(false);
        SprFriend.Self.SetActive(true);
        SetSize(SprFriend, friendIconSize);
    }

    bool TrySetOrnament(int score, out bool is_rarity)
    {
        const int RareSender = 2;
        is_rarity = false;
        if (ornaments.Count == 0)
            return false;

        var row = PickOrnament();
        var type = PazzleItem.ItemIdToItemType(row.item_id);
        SetEventPresent(type, row.item_id);
        is_rarity = row.sender_type >= RareSender;

        ShowSender(
            $"{score}いいね♥突破！\nプレゼントうけるメェ～",
            is_rarity ? "Sheep_Hobb" : "Normal_Hobb", CollectionFriendIconSize);
        ShowPresent(board.GetItemSpriteName((int)type), CollectionPresentIconSize);
        return true;
    }

    MasterEventCollectionItemLottery PickOrnament()
    {
        int roll = kx_u.Rand(0, Math.Max(ornamentTotalWeight - 1, 0));
        foreach (var row in ornaments)
        {
            roll -= row.lottery_weight;
            if (roll < 0)
                return row;
        }

        return ornaments[0];
    }

    void SetNextGatherItem()
    {
        int failureIndex = GatherEvent.IsTimed ? ChkGatherEventFailure() : -1;
        // Advance to the next event item even if a failure item replaces it.
        string nextItem = TakeNextGatherItem();

        bool isReplacedByFailure = failureIndex >= 0;
        if (isReplacedByFailure)
            SetFailureItem(failureIndex);
        else
            SetGatherItem(nextItem);
    }

    void SetFailureItem(int index)
    {
        SetEventPresent(PazzleItem.ItemType.GATHER_FAILURE_1 + index, GatherEvent.FailureItem[0].ItemId[index]);
        ShowSender(GatherEvent.FailureSenderMessage[index], GatherEvent.FailureSenderImage[index], GatherFriendIconSize);
        ShowPresent(GatherEvent.FailurePieceName[index], GatherPresentIconSize);
    }

    /// <summary>Shows an event item. If the event doesn't contain it, shows the event's last item instead.</summary>
    void SetGatherItem(string id)
    {
        int slot = GatherEvent.ItemId.IndexOf(id);
        if (slot < 0)
            slot = GatherEvent.ItemId.Count - 1;

        var type = PazzleItem.ItemType.GATHER_1 + slot;
        SetEventPresent(type, GatherEvent.ItemId[slot]);
        ShowSender(GatherEvent.SenderMessage[slot], GatherEvent.SenderImage[slot], GatherFriendIconSize);
        ShowPresent(board.GetItemSpriteName((int)type), GatherPresentIconSize);
    }

    /// <summary>
    /// Returns the next event item from the server's list. After the last one, continues with the item at the position
    /// <see cref="MasterEventGatherRanking.item_repeat"/>.
    /// </summary>
    string TakeNextGatherItem()
    {
        var items = StartResponse?.gatherItems;
        if (items == null || items.Count == 0)
            return DefaultEventItem;

        // The index can be too high if the repeated part starts after the end of the list.
        string item = items[GatherEvent.PutItemIdx % items.Count];
        GatherEvent.PutItemIdx++;

        if (GatherEvent.PutItemIdx >= items.Count)
        {
            int repeatStart = GatherEvent.MasterData!.item_repeat - 1;
            GatherEvent.PutItemIdx = Math.Max(0, repeatStart);
        }

        return item;
    }

    void SetEventPresent(PazzleItem.ItemType type, string id)
    {
        eventPresent.ItemType = type;
        eventPresent.ItemId = id;
        eventPresent.ItemNum = 1;
        present = eventPresent;
    }

    void ShowSender(string message, string image, Vector2 size)
    {
        LabelFriendMsg.Text = message;
        TexFriend.Texture = CommonResourceLoad.LoadTextureItemIcon(image);
        TexFriend.Self.SetActive(true);
        SprFriend.Self.SetActive(false);
        SetSize(TexFriend, size);
    }

    void ShowPresent(string sprite, Vector2 size)
    {
        SpritePresent.SpriteName = sprite;
        SetSize(SpritePresent, size);
    }

    static void SetSize(Widget widget, Vector2 size)
    {
        widget.Width = (int)size.X;
        widget.Height = (int)size.Y;
    }
}
