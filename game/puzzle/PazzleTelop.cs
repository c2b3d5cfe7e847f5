using System.Numerics;
using net;

namespace Velmira;

/// <summary>The banner in which somebody brings a present.</summary>
public class PazzleTelop : Component
{
    /// <summary>Supporters, and presents of stage drama and rhythm part, without a server.</summary>
    const int OfflineSupporterCount = 3, OfflinePresentCount = 5;

    const string OfflineSupporterIcon = "cad_01_0123_0001";

    /// <summary>What falls when the server names no items to gather.</summary>
    const string DefaultGatherItem = "gri_choco_1";

    public SceneObject RootFriend;
    public Picture TexFriend;
    public Sprite SprFriend, SpritePresent;

    /// <summary>Its text is the template of what a supporter says.</summary>
    public Label LabelFriendMsg;

    /// <summary>Holds all that can be said, so that the letters are drawn before the play.</summary>
    public Label LabelFriendMsgInitDecode;

    public Vector2 CollectionFriendIconSize, CollectionPresentIconSize, GatherFriendIconSize, GatherPresentIconSize;

    /// <summary>The place of the stage drama's reward among the stage's rewards.</summary>
    public int setItemSize;

    readonly List<PazzleTelopBox> rewards = [];
    readonly List<MasterEventCollectionItemLottery> ornamentLottery = [];

    /// <summary>Used again for every present of an event: the board copies it into the piece.</summary>
    readonly PazzleTelopBox eventPresent = new();

    kx_SystemSound sound;
    AnimPlayer anim;
    PazzleManager manager;
    PazzleBlockRoot board;
    PazzleScore score;
    Vector2 friendIconSize, presentIconSize;
    string supporterMessage = "";
    PazzleTelopBox? present;
    bool isPresentWaiting;
    bool isDramaRewardTaken;
    int ornamentTotalWeight;
    Action<int>? presentCallback;

    static ResponseStoryPuzzleStart? StartResponse => PazzleEntrance.ServerParam;

    PazzleManager.GatherEventT GatherEvent => manager.GatherEvent;

    public void Init()
    {
        InitRewards();
        InitMessages();
        friendIconSize = new(TexFriend.Width, TexFriend.Height);
        presentIconSize = new(SpritePresent.Width, SpritePresent.Height);
        InitOrnamentLottery();
        RootFriend.SetActive(false);
    }

    public void SetPieceAtlasAB()
    {
        if (board.PieceAtlasAB == null)
            return;
        SpritePresent.Atlas = board.PieceAtlasAB;
        SpritePresent.SpriteName = "PZL_box_0";
    }

    // What the banner shows

    /// <summary>A supporter. A present that still waits is replaced.</summary>
    public void PlayFriendTelop(int no)
    {
        if (!TrySetSupporter(no))
            return;
        ShowBanner();
        kx_u.PRINT($"PlayFriendTelop() {no}");
    }

    /// <returns>False when the banner is still in use: the clock asks again in the next frame.</returns>
    public bool PlayFriendTelopBySoundCollection(int no)
    {
        if (RootFriend.Active)
        {
            // Time may run out for the next present: who is still being read makes room.
            if (anim.Current == "OutWhenRead" && RootFriend.Position.X == 0)
                anim.Play("Out");
            return false;
        }
        if (!TrySetSupporter(no))
            return false;
        ShowBanner();
        if (present!.ItemType is PazzleItem.ItemType.PRESENT_G or PazzleItem.ItemType.PRESENT_W)
            sound.PlaySe("FEVER_COMBO");
        kx_u.PRINT($"SoundCollection Telop Req={no}");
        return true;
    }

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByCollection(int no, int score)
    {
        if (RootFriend.Active || !TrySetOrnament(score, out bool is_rarity))
            return false;
        ShowBanner();
        sound.PlaySe(is_rarity ? "XMAS_BELL_2" : "XMAS_BELL_1");
        return true;
    }

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByGather(int no)
    {
        if (RootFriend.Active || GatherEvent.ItemId.Count == 0)
            return false;
        SetGatherItem();
        ShowBanner();
        sound.PlaySe(present!.ItemType is PazzleItem.ItemType.GATHER_4 or PazzleItem.ItemType.GATHER_5 ? "GACHA_RARE_0" : "RES_BOX_OPEN");
        return true;
    }

    /// <summary>The banner leaves, unless it does already.</summary>
    public void OutFriendTelop()
    {
        if (!isPresentWaiting)
            return;
        anim.Play("Out");
        isPresentWaiting = false;
    }

    // What the board takes

    /// <summary>The present that waits in the banner; null when there is none yet.</summary>
    public PazzleTelopBox? TakePresentBox()
    {
        if (!isPresentWaiting || anim.NormalizedTime < 1)
            return null;
        presentCallback?.Invoke((int)present!.ItemType);
        SpritePresent.Enabled = false;
        // Who it was takes time to read. The presents of events wait for each other and cannot stay.
        anim.Play(present == eventPresent ? "Out" : "OutWhenRead");
        isPresentWaiting = false;
        return present;
    }

    /// <summary>A present for the stage drama that turns pieces into presents: its own reward, then coins.</summary>
    public PazzleTelopBox TakeSkillPresent()
    {
        if (isDramaRewardTaken)
            return new PazzleTelopBox(PazzleItem.ItemType.COIN, 0);
        isDramaRewardTaken = true;
        return rewards[setItemSize];
    }

    /// <summary>Is called with the kind of every present that is taken.</summary>
    public void SetPresentCallback(Action<int>? callback) => presentCallback = callback;

    public void Release() => TexFriend.Texture = null;

    /// <summary>What falls in place of a gather item at this score; −1 for nothing.</summary>
    internal int ChkGatherEventFailure()
    {
        var tier = GatherEvent.FailureItem.Find(tier => tier.MaxLikePoint >= score.Score);
        if (tier == null)
            return -1;
        int draw = kx_u.Rand(0, 999);
        for (int i = 0; i < tier.ItemWeight.Length; i++)
        {
            draw -= Math.Max(tier.ItemWeight[i], 0);
            if (draw < 0)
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
        if (!isPresentWaiting && RootFriend.Active && anim.NormalizedTime >= 1)
            RootFriend.SetActive(false);
    }

    /// <summary>Lists the rewards that the server set aside. Their places are what the result counts by.</summary>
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
        setItemSize = rewards.Count;
        string drama = StartResponse.doramaReward?.itemId ?? "";
        int gather = manager.GatherEvent.Active ? GatherEvent.ItemId.IndexOf(drama) : -1;
        if (gather >= 0)
            rewards.Add(new PazzleTelopBox { ItemType = PazzleItem.ItemType.GATHER_1 + gather, ItemId = drama, ItemNum = 1 });
        else
            AddReward(StartResponse.doramaReward);
        kx_u.PRINT($"MD Present{(gather >= 0 ? "(GatherEvent)" : "")}={drama}");
        AddReward(StartResponse.perfectReward);
    }

    /// <summary>A reward that is missing leaves a coin, so that the others keep their places.</summary>
    void AddReward(RewardInfo? reward) => rewards.Add(
        reward == null ? new PazzleTelopBox(PazzleItem.ItemType.COIN, rewards.Count) : new PazzleTelopBox(reward, rewards.Count));

    void InitMessages()
    {
        supporterMessage = LabelFriendMsg.Text;
        IEnumerable<string> words = (StartResponse?.supporters ?? []).Select(supporter => GetSupporterMessage(supporter.name));
        if (GatherEvent.Active)
            words = words.Concat(GatherEvent.SenderMessage).Concat(GatherEvent.FailureSenderMessage);
        LabelFriendMsgInitDecode.Text = string.Concat(words);
        LabelFriendMsgInitDecode.Self.SetActive(false);

        // Nothing else may have drawn the icons of their idols yet.
        foreach (var supporter in StartResponse?.supporters ?? [])
        {
            CharacterData.SetIconAtlasInMaster(SprFriend, supporter.leaderCardId);
            SprFriend.Prepare();
        }
    }

    string GetSupporterMessage(string name) => supporterMessage.Replace("%name%", name);

    void InitOrnamentLottery()
    {
        ornamentLottery.Clear();
        var rows = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterEventCollectionItemLottery;
        if (!manager.IsCollection || rows == null)
            return;
        ornamentLottery.AddRange(rows.Where(static row => row.data_type != 0 && row.stage_id == PazzleManager.StoryId));
        ornamentTotalWeight = ornamentLottery.Sum(static row => row.lottery_weight);
        kx_u.PRINT($"SetCollectionItemLottery() items={ornamentLottery.Count} total_weight={ornamentTotalWeight}");
    }

    void ShowBanner()
    {
        RootFriend.SetActive(true);
        SpritePresent.Enabled = true;
        isPresentWaiting = true;
        anim.Play("In");
    }

    bool TrySetSupporter(int no)
    {
        var supporters = StartResponse?.supporters;
        int count = StartResponse == null ? OfflineSupporterCount : supporters?.Count ?? 0;
        if (no >= Math.Min(count, rewards.Count))
            return false;
        LabelFriendMsg.Text = GetSupporterMessage(supporters != null ? supporters[no].name : $"トモダチ_{no}");
        CharacterData.SetIconAtlasInMaster(SprFriend, supporters != null ? supporters[no].leaderCardId : OfflineSupporterIcon);
        TexFriend.Self.SetActive(false);
        SprFriend.Self.SetActive(true);
        SetSize(SprFriend, friendIconSize);
        present = rewards[no];
        ShowPresent(board.GetItemSpriteName((int)present.ItemType), presentIconSize);
        return true;
    }

    bool TrySetOrnament(int score, out bool is_rarity)
    {
        is_rarity = false;
        if (ornamentLottery.Count == 0)
            return false;
        int draw = kx_u.Rand(0, Math.Max(ornamentTotalWeight - 1, 0));
        var row = ornamentLottery.Find(row => (draw -= row.lottery_weight) < 0) ?? ornamentLottery[0];
        SetEventPresent(PazzleItem.ItemIdToItemType(row.item_id), row.item_id);
        is_rarity = row.sender_type >= 2;
        ShowSender(
            $"{score}いいね♥突破！\nプレゼントうけるメェ～",
            is_rarity ? "Sheep_Hobb" : "Normal_Hobb", CollectionFriendIconSize);
        ShowPresent(board.GetItemSpriteName((int)present!.ItemType), CollectionPresentIconSize);
        return true;
    }

    void SetGatherItem()
    {
        const int Timed = 2;
        int failure = GatherEvent.EventType == Timed ? ChkGatherEventFailure() : -1;
        string item = TakeNextGatherItem();
        if (failure >= 0)
        {
            SetEventPresent(PazzleItem.ItemType.GATHER_FAILURE_1 + failure, GatherEvent.FailureItem[0].ItemId[failure]);
            ShowSender(GatherEvent.FailureSenderMessage[failure], GatherEvent.FailureSenderImage[failure], GatherFriendIconSize);
            ShowPresent(GatherEvent.FailurePieceName[failure], GatherPresentIconSize);
            return;
        }
        int slot = GatherEvent.ItemId.IndexOf(item);
        if (slot < 0)
            slot = GatherEvent.ItemId.Count - 1;
        SetEventPresent(PazzleItem.ItemType.GATHER_1 + slot, GatherEvent.ItemId[slot]);
        ShowSender(GatherEvent.SenderMessage[slot], GatherEvent.SenderImage[slot], GatherFriendIconSize);
        ShowPresent(board.GetItemSpriteName((int)present!.ItemType), GatherPresentIconSize);
    }

    /// <summary>The next item in the server's order. After the last one a part of the row comes again and again.</summary>
    string TakeNextGatherItem()
    {
        var items = StartResponse?.gatherItems;
        if (items == null || items.Count == 0)
            return DefaultGatherItem;
        string item = items[GatherEvent.PutItemIdx % items.Count];
        if (++GatherEvent.PutItemIdx >= items.Count)
            GatherEvent.PutItemIdx = Math.Max(0, GatherEvent.MasterData!.item_repeat - 1);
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

    static void SetSize(Widget widget, Vector2 size) => (widget.Width, widget.Height) = ((int)size.X, (int)size.Y);
}
