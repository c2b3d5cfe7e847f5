using System.Numerics;
using net;

namespace Velmira;

/// <summary>The banner in which somebody brings a present.</summary>
public class PazzleTelop : Component
{
    /// <summary>Supporters, and presents of stage drama and rhythm part, without a server.</summary>
    const int OfflineSupporters = 3, OfflinePresents = 5;

    const string OfflineSupporterIcon = "cad_01_0123_0001";

    /// <summary>What falls when the server names no items to gather.</summary>
    const string GatherFallback = "gri_choco_1";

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

    readonly List<PazzleTelopBox> m_item_list = [];
    readonly List<MasterEventCollectionItemLottery> collection_item_lottery = [];

    /// <summary>Used again for every present of an event: the board copies it into the piece.</summary>
    readonly PazzleTelopBox telopBoxInst = new();

    kx_SystemSound m_sound;
    AnimPlayer m_anim;
    PazzleManager m_manager;
    PazzleBlockRoot m_block_root;
    PazzleScore m_score;
    Vector2 FriendIconSize, PresentIconSize;
    string m_friend_msg_base = "";
    PazzleTelopBox? m_box;
    bool m_present_exist;
    bool m_skill_present;
    int collection_item_total_weight;
    Action<int>? m_present_callback;

    static ResponseStoryPuzzleStart? Server => PazzleEntrance.ServerParam;

    PazzleManager.GatherEventT Gather => m_manager.GatherEvent;

    public void Init()
    {
        InitServerParam();
        InitFriendMsg();
        FriendIconSize = new(TexFriend.Width, TexFriend.Height);
        PresentIconSize = new(SpritePresent.Width, SpritePresent.Height);
        SetCollectionItemLottery();
        RootFriend.SetActive(false);
    }

    public void SetPieceAtlasAB()
    {
        if (m_block_root.PieceAtlasAB == null)
            return;
        SpritePresent.Atlas = m_block_root.PieceAtlasAB;
        SpritePresent.SpriteName = "PZL_box_0";
    }

    // What the banner shows

    /// <summary>A supporter. A present that still waits is replaced.</summary>
    public void PlayFriendTelop(int no)
    {
        if (!SetTelop(no))
            return;
        Show();
        kx_u.PRINT($"PlayFriendTelop() {no}");
    }

    /// <returns>False when the banner is still in use: the clock asks again in the next frame.</returns>
    public bool PlayFriendTelopBySoundCollection(int no)
    {
        if (RootFriend.Active)
        {
            // Time may run out for the next present: who is still being read makes room.
            if (m_anim.Current == "OutWhenRead" && RootFriend.Position.X == 0)
                m_anim.Play("Out");
            return false;
        }
        if (!SetTelop(no))
            return false;
        Show();
        if (m_box!.ItemType is PazzleItem.ItemType.PRESENT_G or PazzleItem.ItemType.PRESENT_W)
            m_sound.PlaySe("FEVER_COMBO");
        kx_u.PRINT($"SoundCollection Telop Req={no}");
        return true;
    }

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByCollection(int no, int score)
    {
        if (RootFriend.Active || !SetTelopByCollection(score, out bool is_rarity))
            return false;
        Show();
        m_sound.PlaySe(is_rarity ? "XMAS_BELL_2" : "XMAS_BELL_1");
        return true;
    }

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByGather(int no)
    {
        if (RootFriend.Active || Gather.ItemId.Count == 0)
            return false;
        SetTelopByGather();
        Show();
        m_sound.PlaySe(m_box!.ItemType is PazzleItem.ItemType.GATHER_4 or PazzleItem.ItemType.GATHER_5 ? "GACHA_RARE_0" : "RES_BOX_OPEN");
        return true;
    }

    /// <summary>The banner leaves, unless it does already.</summary>
    public void OutFriendTelop()
    {
        if (!m_present_exist)
            return;
        m_anim.Play("Out");
        m_present_exist = false;
    }

    // What the board takes

    /// <summary>The present that waits in the banner; null when there is none yet.</summary>
    public PazzleTelopBox? TakePresentBox()
    {
        if (!m_present_exist || m_anim.NormalizedTime < 1)
            return null;
        m_present_callback?.Invoke((int)m_box!.ItemType);
        SpritePresent.Enabled = false;
        // Who it was takes time to read. The presents of events wait for each other and cannot stay.
        m_anim.Play(m_box == telopBoxInst ? "Out" : "OutWhenRead");
        m_present_exist = false;
        return m_box;
    }

    /// <summary>A present for the stage drama that turns pieces into presents: its own reward, then coins.</summary>
    public PazzleTelopBox TakeSkillPresent()
    {
        if (m_skill_present)
            return new PazzleTelopBox(PazzleItem.ItemType.COIN, 0);
        m_skill_present = true;
        return m_item_list[setItemSize];
    }

    /// <summary>Is called with the kind of every present that is taken.</summary>
    public void SetPresentCallback(Action<int>? callback) => m_present_callback = callback;

    public void Release() => TexFriend.Texture = null;

    /// <summary>What falls in place of a gather item at this score; −1 for nothing.</summary>
    internal int ChkGatherEventFailure()
    {
        var tier = Gather.FailureItem.Find(tier => tier.MaxLikePoint >= m_score.Score);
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
        m_sound = kx_uo.GetSound();
        m_anim = RootFriend.Get<AnimPlayer>();
        m_manager = SceneObject.Find<PazzleManager>();
        m_block_root = SceneObject.Find<PazzleBlockRoot>();
        m_score = SceneObject.Find<PazzleScore>();
    }

    protected override void OnLateFrame()
    {
        if (!m_present_exist && RootFriend.Active && m_anim.NormalizedTime >= 1)
            RootFriend.SetActive(false);
    }

    /// <summary>Lists the rewards that the server set aside. Their places are what the result counts by.</summary>
    void InitServerParam()
    {
        m_item_list.Clear();
        if (Server == null)
        {
            for (int i = 0; i < OfflinePresents; i++)
                m_item_list.Add(new PazzleTelopBox((PazzleItem.ItemType)kx_u.Rand(0, (int)PazzleItem.ItemType.PRESENT_S), i));
            setItemSize = OfflineSupporters;
            return;
        }
        foreach (var reward in Server.friendRewards ?? [])
            AddReward(reward);
        setItemSize = m_item_list.Count;
        string drama = Server.doramaReward?.itemId ?? "";
        int gather = m_manager.GatherEvent.Active ? Gather.ItemId.IndexOf(drama) : -1;
        if (gather >= 0)
            m_item_list.Add(new PazzleTelopBox { ItemType = PazzleItem.ItemType.GATHER_1 + gather, ItemId = drama, ItemNum = 1 });
        else
            AddReward(Server.doramaReward);
        kx_u.PRINT($"MD Present{(gather >= 0 ? "(GatherEvent)" : "")}={drama}");
        AddReward(Server.perfectReward);
    }

    /// <summary>A reward that is missing leaves a coin, so that the others keep their places.</summary>
    void AddReward(RewardInfo? reward) => m_item_list.Add(
        reward == null ? new PazzleTelopBox(PazzleItem.ItemType.COIN, m_item_list.Count) : new PazzleTelopBox(reward, m_item_list.Count));

    void InitFriendMsg()
    {
        m_friend_msg_base = LabelFriendMsg.Text;
        IEnumerable<string> words = (Server?.supporters ?? []).Select(supporter => FriendMsg(supporter.name));
        if (Gather.Active)
            words = words.Concat(Gather.SenderMessage).Concat(Gather.FailureSenderMessage);
        LabelFriendMsgInitDecode.Text = string.Concat(words);
        LabelFriendMsgInitDecode.Self.SetActive(false);

        // Nothing else may have drawn the icons of their idols yet.
        foreach (var supporter in Server?.supporters ?? [])
        {
            CharacterData.SetIconAtlasInMaster(SprFriend, supporter.leaderCardId);
            SprFriend.Prepare();
        }
    }

    string FriendMsg(string name) => m_friend_msg_base.Replace("%name%", name);

    void SetCollectionItemLottery()
    {
        collection_item_lottery.Clear();
        var rows = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterEventCollectionItemLottery;
        if (!m_manager.IsCollection || rows == null)
            return;
        collection_item_lottery.AddRange(rows.Where(static row => row.data_type != 0 && row.stage_id == PazzleManager.StoryId));
        collection_item_total_weight = collection_item_lottery.Sum(static row => row.lottery_weight);
        kx_u.PRINT($"SetCollectionItemLottery() items={collection_item_lottery.Count} total_weight={collection_item_total_weight}");
    }

    void Show()
    {
        RootFriend.SetActive(true);
        SpritePresent.Enabled = true;
        m_present_exist = true;
        m_anim.Play("In");
    }

    bool SetTelop(int no)
    {
        var supporters = Server?.supporters;
        int count = Server == null ? OfflineSupporters : supporters?.Count ?? 0;
        if (no >= Math.Min(count, m_item_list.Count))
            return false;
        LabelFriendMsg.Text = FriendMsg(supporters != null ? supporters[no].name : $"トモダチ_{no}");
        CharacterData.SetIconAtlasInMaster(SprFriend, supporters != null ? supporters[no].leaderCardId : OfflineSupporterIcon);
        TexFriend.Self.SetActive(false);
        SprFriend.Self.SetActive(true);
        SetSize(SprFriend, FriendIconSize);
        m_box = m_item_list[no];
        ShowPresent(m_block_root.GetItemSpriteName((int)m_box.ItemType), PresentIconSize);
        return true;
    }

    bool SetTelopByCollection(int score, out bool is_rarity)
    {
        is_rarity = false;
        if (collection_item_lottery.Count == 0)
            return false;
        int draw = kx_u.Rand(0, Math.Max(collection_item_total_weight - 1, 0));
        var row = collection_item_lottery.Find(row => (draw -= row.lottery_weight) < 0) ?? collection_item_lottery[0];
        SetEventBox(PazzleItem.ItemIdToItemType(row.item_id), row.item_id);
        is_rarity = row.sender_type >= 2;
        ShowSender(
            $"{score}いいね♥突破！\nプレゼントうけるメェ～",
            is_rarity ? "Sheep_Hobb" : "Normal_Hobb", CollectionFriendIconSize);
        ShowPresent(m_block_root.GetItemSpriteName((int)m_box!.ItemType), CollectionPresentIconSize);
        return true;
    }

    void SetTelopByGather()
    {
        const int Timed = 2;
        int failure = Gather.EventType == Timed ? ChkGatherEventFailure() : -1;
        string item = NextGatherItem();
        if (failure >= 0)
        {
            SetEventBox(PazzleItem.ItemType.GATHER_FAILURE_1 + failure, Gather.FailureItem[0].ItemId[failure]);
            ShowSender(Gather.FailureSenderMessage[failure], Gather.FailureSenderImage[failure], GatherFriendIconSize);
            ShowPresent(Gather.FailurePieceName[failure], GatherPresentIconSize);
            return;
        }
        int slot = Gather.ItemId.IndexOf(item);
        if (slot < 0)
            slot = Gather.ItemId.Count - 1;
        SetEventBox(PazzleItem.ItemType.GATHER_1 + slot, Gather.ItemId[slot]);
        ShowSender(Gather.SenderMessage[slot], Gather.SenderImage[slot], GatherFriendIconSize);
        ShowPresent(m_block_root.GetItemSpriteName((int)m_box!.ItemType), GatherPresentIconSize);
    }

    /// <summary>The next item in the server's order. After the last one a part of the row comes again and again.</summary>
    string NextGatherItem()
    {
        var items = Server?.gatherItems;
        if (items == null || items.Count == 0)
            return GatherFallback;
        string item = items[Gather.PutItemIdx % items.Count];
        if (++Gather.PutItemIdx >= items.Count)
            Gather.PutItemIdx = Math.Max(0, Gather.MasterData!.item_repeat - 1);
        return item;
    }

    void SetEventBox(PazzleItem.ItemType type, string id)
    {
        telopBoxInst.ItemType = type;
        telopBoxInst.ItemId = id;
        telopBoxInst.ItemNum = 1;
        m_box = telopBoxInst;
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
