using net;

namespace Velmira;

/// <summary>The team panel of the entrance: the team editor, the stage's limits, and the pages that tell of the stage.</summary>
public class PazzleEntranceTeam : Component
{
    public PazzleEntrance EntranceMain;
    public Picture Bg;
    public Label LabelStamina;

    public SceneObject StoryButton;
    public SceneObject StoryRoot;

    /// <summary>Shows a page.</summary>
    public Picture StoryTexture;

    CharacterTeamRoot m_chara_team;

    bool limitRank;
    int limitRankMin;
    int limitRankMax;

    /// <summary>The caps, lowest first: the lowest card must keep to the first, the next one to the second.</summary>
    List<RaritySubT> limitRarityList = [];

    string limitCharaCenter = "";
    List<string> limitCharaList = [];

    PazzleEntranceStory? storyTextureList;
    SceneObject? storyObj;
    bool storyIsPng;
    int storyPutIdx;

    bool LimitsRarity => limitRarityList.Count > 0;

    bool LimitsChara => limitCharaCenter != "" || limitCharaList.Count > 0;

    protected override void OnCreate()
    {
        m_chara_team = Get<CharacterTeamRoot>();
        m_chara_team.UseHeaderFooter = m_chara_team.CallSceneFinalize = false;
    }

    /// <summary>Runs before the editor's start, which draws the team with what is set here.</summary>
    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        LabelStamina.Text = PazzleData.UseStamina.ToString();
        m_chara_team.PazzleEntranceComp = this;
        m_chara_team.IsPazzle = true;
        m_chara_team.IsXmasCollection = PazzleData.IsXmasCollection;
        SceneObject.Find<CharacterChange>().SetInPazzleForWindow(true);
        ChkLimitLive(EntranceMain.StageData);
        m_chara_team.IsLimitPazzle = limitRank || LimitsRarity || LimitsChara;
        if (m_chara_team.IsLimitPazzle)
            SetObjLimitLive();
        InitStory();
    }

    public void PushBack()
    {
        if (EntranceMain.IsBusy)
            return;
        m_chara_team.RequestTeamUpdate(true, null);
        EntranceMain.ChangePhaseBack();
        Common.PlaySe("SE_BACK");
    }

    public void PushNext()
    {
        if (CharacterData.Instance.SetSelectTeamNum(m_chara_team.TeamNum) is not { } team)
            Tell(MessageId.Wait, WebMasterData.Instance.GetMessage(MessageId.NoTeamForStage));
        else if (ChkPazzleStartRank() && ChkPazzleStartRarity(team) && ChkPazzleStartChara(team))
            EntranceMain.ChangePhaseNext();
    }

    // The limits

    void ChkLimitLive(MasterStage? stage)
    {
        if (stage == null)
            return;
        limitRank = stage.user_rank_min != 0 || stage.user_rank_max != 0;
        limitRankMin = stage.user_rank_min;
        limitRankMax = stage.user_rank_max != 0 ? stage.user_rank_max : WebMasterData.Instance.Master.masterUserRank?.MaxBy(static row => row.rank)?.rank ?? int.MaxValue;
        limitRarityList =
        [
            .. new[] { stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap }
                .Where(static cap => cap != 0).Select(static cap => (RaritySubT)cap).OrderBy(CharacterCardData.GetReOrderRarity),
        ];
        limitCharaCenter = stage.leader_character_id ?? "";
        limitCharaList =
        [
            .. new[] { stage.card1_character_id, stage.card2_character_id, stage.card3_character_id }
                .Where(static id => !string.IsNullOrEmpty(id)),
        ];
    }

    /// <summary>Explains the limit on the editor, beside the stage drama, which makes room.</summary>
    void SetObjLimitLive()
    {
        Place(m_chara_team.MakingBg, -186, 85);
        Place(m_chara_team.LabelMaking, -175, 60);
        Place(m_chara_team.LabelMakingDesc, -207, 50);
        (m_chara_team.LabelMaking.FontSize, m_chara_team.LabelMakingDesc.FontSize) = (18, 15);
        m_chara_team.LimitDesc.Text =
            limitRank ? MakeLimitRankMsg(265)
            : LimitsRarity ? MakeLimitRarityMsg(264)
            : limitCharaCenter != "" ? MakeLimitCharaCenterMsg(266)
            : MakeLimitCharaDeckMsg(267, false);
    }

    /// <summary>Masks the cards of the team shown that the stage does not admit.</summary>
    public void SetCharaIconMaskLimitLive()
    {
        foreach (var mask in m_chara_team.CharaIconMask)
            mask.SetActive(false);
        if (!(LimitsRarity || LimitsChara) || CharacterData.Instance.SetSelectTeamNum(m_chara_team.TeamNum) is not { } team)
            return;
        foreach (int slot in LimitsRarity ? FindTooRare(team) : FindWrongChara(team))
            m_chara_team.CharaIconMask[slot].SetActive(true);
    }

    /// <summary>Whether a card may take a slot: the idols that the stage wants come first, the highest cap belongs to the centre.</summary>
    public bool Admits(CharacterCardData card, int slot)
    {
        List<string> wanted = limitCharaCenter == "" ? limitCharaList : [limitCharaCenter, .. limitCharaList.Where(id => id != limitCharaCenter)];
        int cap = CharacterTeamData.MEMBER_COUNT - 1 - slot;
        return (slot >= wanted.Count || card.GetCharaId() == wanted[slot])
            && (cap >= limitRarityList.Count || CharacterCardData.GetReOrderRarity((RaritySubT)card.RareBase) <= CharacterCardData.GetReOrderRarity(limitRarityList[cap]));
    }

    bool ChkPazzleStartRank()
    {
        int rank = UserPrefs.Instance.User.Resource.rank;
        return !limitRank || (limitRankMin <= rank && rank <= limitRankMax) || Refuse(MakeLimitRankMsg(269));
    }

    bool ChkPazzleStartRarity(CharacterTeamData team) => !FindTooRare(team).Any() || Refuse(MakeLimitRarityMsg(268));

    bool ChkPazzleStartChara(CharacterTeamData team)
    {
        if (limitCharaCenter != "" && team.Deck[0].GetCharaId() != limitCharaCenter)
            return Refuse(MakeLimitCharaCenterMsg(270));
        return limitCharaList.TrueForAll(id => Has(team, id)) || Refuse(MakeLimitCharaDeckMsg(271, true));
    }

    /// <summary>The slots whose cards are above their cap, when the lowest card is held against the lowest cap.</summary>
    IEnumerable<int> FindTooRare(CharacterTeamData team) =>
        Enumerable.Range(0, team.Deck.Count)
            .Select(slot => (Slot: slot, Rarity: CharacterCardData.GetReOrderRarity((RaritySubT)team.Deck[slot].RareBase)))
            .OrderBy(static card => card.Rarity)
            .Zip(limitRarityList, static (card, cap) => (card.Slot, IsAbove: card.Rarity > CharacterCardData.GetReOrderRarity(cap)))
            .Where(static card => card.IsAbove)
            .Select(static card => card.Slot);

    /// <summary>The centre when it is the wrong idol; else, when an idol is missing, every slot that could take her.</summary>
    IEnumerable<int> FindWrongChara(CharacterTeamData team)
    {
        if (limitCharaCenter != "" && team.Deck[0].GetCharaId() != limitCharaCenter)
            return [0];
        if (limitCharaList.TrueForAll(id => Has(team, id)))
            return [];
        var needed = limitCharaList.ConvertAll(id => team.Deck.FindIndex(card => card.GetCharaId() == id));
        return Enumerable.Range(0, team.Deck.Count).Except(needed);
    }

    static bool Has(CharacterTeamData team, string chara_id) => team.Deck.Exists(card => card.GetCharaId() == chara_id);

    string MakeLimitRankMsg(int msg_no) => WebMasterData.Instance.GetMessage(msg_no)
        .Replace("{0}", limitRankMin.ToString())
        .Replace("{1}", limitRankMax.ToString());

    string MakeLimitRarityMsg(int msg_no) =>
        string.Concat(limitRarityList.Select(static cap => $"【{cap.ToString().Replace("_PP", "++").Replace("_P", "+")}】"))
        + "\n" + WebMasterData.Instance.GetMessage(msg_no);

    string MakeLimitCharaCenterMsg(int msg_no) =>
        WebMasterData.Instance.GetMessage(msg_no).Replace("{0}", GetCharaName(limitCharaCenter));

    string MakeLimitCharaDeckMsg(int msg_no, bool is_err)
    {
        var names = limitCharaList.Select(GetCharaName).Where(static name => name != "").Select(static name => $"【{name}】");
        return string.Join(is_err ? "\n" : "", names) + "\n" + WebMasterData.Instance.GetMessage(msg_no);
    }

    static string GetCharaName(string chara_id) =>
        WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == chara_id)?.name ?? "";

    static bool Refuse(string why)
    {
        Tell(MessageId.TeamRules, why);
        return false;
    }

    static void Tell(int title, string body) => CommonDialog.Instance.Open(
        new(WebMasterData.Instance.GetMessage(title), body) { FrameSize = new(600, 400), ButtonPushAutoClose = true }, null);

    static void Place(Widget widget, int y, int height)
    {
        widget.Self.Position = widget.Self.Position with { Y = y };
        widget.Height = height;
    }

    // The pages

    /// <summary>Who has not seen the stage yet reads its pages first.</summary>
    void InitStory()
    {
        int state = UserPrefs.Instance.User.StoryInfo.Find(static story => story.storyId == PazzleEntrance.StoryId)?.state ?? 0;
        bool any = state != 0 && LoadStory();
        StoryButton.SetActive(any);
        StoryRoot.SetActive(any && state == StoryState.New);
        if (any)
            SetStoryPutTexture(0);
    }

    public void PushStory()
    {
        if (EntranceMain.IsBusy)
            return;
        SetStoryPutTexture(0);
        StoryRoot.SetActive(true);
        Common.PlaySe("SE_OK");
    }

    public void PushStoryNext()
    {
        if (EntranceMain.IsBusy)
            return;
        if (storyPutIdx + 1 < storyTextureList!.StoryImage.Count)
            SetStoryPutTexture(storyPutIdx + 1);
        else
            StoryRoot.SetActive(false);
        Common.PlaySe("SE_OK");
    }

    public void Release()
    {
        if (storyObj != null)
            storyObj.End();
        if (!storyIsPng)
            return;
        foreach (var page in storyTextureList!.StoryImage)
            page?.End();
        storyTextureList.StoryImage.Clear();
    }

    /// <summary>The pages of the template that the stage names, or else the pictures of its story.</summary>
    bool LoadStory()
    {
        if (EntranceMain.StageData is not { } stage)
            return false;
        if (!string.IsNullOrEmpty(stage.story_image_path))
        {
            storyObj = CommonResourceLoad.LoadPrefabPazzleStory(stage.story_image_path);
            storyObj?.SetParent(StoryTexture.Self);
            storyTextureList = storyObj?.Get<PazzleEntranceStory>();
            return storyTextureList != null;
        }
        var row = WebMasterData.Instance.Master.masterStagePetiteStory?.Find(static row => row.stage_id == PazzleEntrance.StoryId);
        string[] paths = row == null
            ? []
            : [row.image1_path, row.image2_path, row.image3_path, row.image4_path, row.image5_path, row.image6_path, row.image7_path, row.image8_path];
        storyTextureList = StoryTexture.Get<PazzleEntranceStory>();
        storyTextureList.StoryImage = [.. paths.Where(static path => !string.IsNullOrEmpty(path)).Select(static path => CommonResourceLoad.LoadTextureBanner(path))];
        return storyIsPng = storyTextureList.StoryImage.Count > 0;
    }

    /// <summary>A page whose picture is missing leaves the one before it.</summary>
    void SetStoryPutTexture(int put_idx)
    {
        storyPutIdx = put_idx;
        var page = storyTextureList!.StoryImage.ElementAtOrDefault(put_idx);
        if (page == null)
            return;
        StoryTexture.Texture = page;
        (StoryTexture.Width, StoryTexture.Height) = (page.Width, page.Height);
    }
}
