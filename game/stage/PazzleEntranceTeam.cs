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

    CharacterTeamRoot teamEditor;

    bool hasRankLimit;
    int minRank;
    int maxRank;

    /// <summary>The caps, lowest first: the lowest card must keep to the first, the next one to the second.</summary>
    List<RaritySubT> rarityCaps = [];

    string requiredCenterId = "";
    List<string> requiredCharaIds = [];

    PazzleEntranceStory? story;
    SceneObject? storyObject;
    bool ownsStoryImages;
    int storyPage;

    bool HasRarityLimit => rarityCaps.Count > 0;

    bool HasCharaLimit => requiredCenterId != "" || requiredCharaIds.Count > 0;

    protected override void OnCreate()
    {
        teamEditor = Get<CharacterTeamRoot>();
        teamEditor.UseHeaderFooter = teamEditor.CallSceneFinalize = false;
    }

    /// <summary>Runs before the editor's start, which draws the team with what is set here.</summary>
    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        LabelStamina.Text = PazzleData.UseStamina.ToString();
        teamEditor.PazzleEntranceComp = this;
        teamEditor.IsPazzle = true;
        teamEditor.IsXmasCollection = PazzleData.IsXmasCollection;
        SceneObject.Find<CharacterChange>().SetInPazzleForWindow(true);
        ReadLimits(EntranceMain.StageData);
        teamEditor.IsLimitPazzle = hasRankLimit || HasRarityLimit || HasCharaLimit;
        if (teamEditor.IsLimitPazzle)
            ShowLimit();
        InitStory();
    }

    public void PushBack()
    {
        if (EntranceMain.IsBusy)
            return;
        teamEditor.RequestTeamUpdate(true, null);
        EntranceMain.ChangePhaseBack();
        Common.PlaySe("SE_BACK");
    }

    public void PushNext()
    {
        if (CharacterData.Instance.SetSelectTeamNum(teamEditor.TeamNum) is not { } team)
            ShowDialog(MessageId.Wait, WebMasterData.Instance.GetMessage(MessageId.NoTeamForStage));
        else if (CheckRank() && CheckRarity(team) && CheckCharas(team))
            EntranceMain.ChangePhaseNext();
    }

    // The limits

    void ReadLimits(MasterStage? stage)
    {
        if (stage == null)
            return;
        hasRankLimit = stage.user_rank_min != 0 || stage.user_rank_max != 0;
        minRank = stage.user_rank_min;
        maxRank = stage.user_rank_max != 0 ? stage.user_rank_max : WebMasterData.Instance.Master.masterUserRank?.MaxBy(static row => row.rank)?.rank ?? int.MaxValue;
        rarityCaps =
        [
            .. new[] { stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap }
                .Where(static cap => cap != 0).Select(static cap => (RaritySubT)cap).OrderBy(CharacterCardData.GetReOrderRarity),
        ];
        requiredCenterId = stage.leader_character_id ?? "";
        requiredCharaIds =
        [
            .. new[] { stage.card1_character_id, stage.card2_character_id, stage.card3_character_id }
                .Where(static id => !string.IsNullOrEmpty(id)),
        ];
    }

    /// <summary>Explains the limit on the editor, beside the stage drama, which makes room.</summary>
    void ShowLimit()
    {
        SetLayout(teamEditor.MakingBg, -186, 85);
        SetLayout(teamEditor.LabelMaking, -175, 60);
        SetLayout(teamEditor.LabelMakingDesc, -207, 50);
        (teamEditor.LabelMaking.FontSize, teamEditor.LabelMakingDesc.FontSize) = (18, 15);
        teamEditor.LimitDesc.Text =
            hasRankLimit ? FormatRankLimit(265)
            : HasRarityLimit ? FormatRarityLimit(264)
            : requiredCenterId != "" ? FormatCenterLimit(266)
            : FormatCharaLimit(267, false);
    }

    /// <summary>Masks the cards of the team shown that the stage does not admit.</summary>
    public void SetCharaIconMaskLimitLive()
    {
        foreach (var mask in teamEditor.CharaIconMask)
            mask.SetActive(false);
        if (!(HasRarityLimit || HasCharaLimit) || CharacterData.Instance.SetSelectTeamNum(teamEditor.TeamNum) is not { } team)
            return;
        foreach (int slot in HasRarityLimit ? FindTooRareSlots(team) : FindWrongCharaSlots(team))
            teamEditor.CharaIconMask[slot].SetActive(true);
    }

    /// <summary>Whether a card may take a slot: the idols that the stage wants come first, the highest cap belongs to the centre.</summary>
    public bool IsAllowed(CharacterCardData card, int slot)
    {
        List<string> requiredIds = requiredCenterId == "" ? requiredCharaIds : [requiredCenterId, .. requiredCharaIds.Where(id => id != requiredCenterId)];
        int capIndex = CharacterTeamData.MEMBER_COUNT - 1 - slot;
        return (slot >= requiredIds.Count || card.GetCharaId() == requiredIds[slot])
            && (capIndex >= rarityCaps.Count || CharacterCardData.GetReOrderRarity((RaritySubT)card.RareBase) <= CharacterCardData.GetReOrderRarity(rarityCaps[capIndex]));
    }

    bool CheckRank()
    {
        int rank = UserPrefs.Instance.User.Resource.rank;
        return !hasRankLimit || (minRank <= rank && rank <= maxRank) || ShowRefusal(FormatRankLimit(269));
    }

    bool CheckRarity(CharacterTeamData team) => !FindTooRareSlots(team).Any() || ShowRefusal(FormatRarityLimit(268));

    bool CheckCharas(CharacterTeamData team)
    {
        if (requiredCenterId != "" && team.Deck[0].GetCharaId() != requiredCenterId)
            return ShowRefusal(FormatCenterLimit(270));
        return requiredCharaIds.TrueForAll(id => HasChara(team, id)) || ShowRefusal(FormatCharaLimit(271, true));
    }

    /// <summary>The slots whose cards are above their cap, when the lowest card is held against the lowest cap.</summary>
    IEnumerable<int> FindTooRareSlots(CharacterTeamData team) =>
        Enumerable.Range(0, team.Deck.Count)
            .Select(slot => (Slot: slot, Rarity: CharacterCardData.GetReOrderRarity((RaritySubT)team.Deck[slot].RareBase)))
            .OrderBy(static card => card.Rarity)
            .Zip(rarityCaps, static (card, cap) => (card.Slot, IsAbove: card.Rarity > CharacterCardData.GetReOrderRarity(cap)))
            .Where(static card => card.IsAbove)
            .Select(static card => card.Slot);

    /// <summary>The centre when it is the wrong idol; else, when an idol is missing, every slot that could take her.</summary>
    IEnumerable<int> FindWrongCharaSlots(CharacterTeamData team)
    {
        if (requiredCenterId != "" && team.Deck[0].GetCharaId() != requiredCenterId)
            return [0];
        if (requiredCharaIds.TrueForAll(id => HasChara(team, id)))
            return [];
        var correctSlots = requiredCharaIds.ConvertAll(id => team.Deck.FindIndex(card => card.GetCharaId() == id));
        return Enumerable.Range(0, team.Deck.Count).Except(correctSlots);
    }

    static bool HasChara(CharacterTeamData team, string charaId) => team.Deck.Exists(card => card.GetCharaId() == charaId);

    string FormatRankLimit(int messageId) => WebMasterData.Instance.GetMessage(messageId)
        .Replace("{0}", minRank.ToString())
        .Replace("{1}", maxRank.ToString());

    string FormatRarityLimit(int messageId) =>
        string.Concat(rarityCaps.Select(static cap => $"【{cap.ToString().Replace("_PP", "++").Replace("_P", "+")}】"))
        + "\n" + WebMasterData.Instance.GetMessage(messageId);

    string FormatCenterLimit(int messageId) =>
        WebMasterData.Instance.GetMessage(messageId).Replace("{0}", GetCharaName(requiredCenterId));

    string FormatCharaLimit(int messageId, bool onePerLine)
    {
        var names = requiredCharaIds.Select(GetCharaName).Where(static name => name != "").Select(static name => $"【{name}】");
        return string.Join(onePerLine ? "\n" : "", names) + "\n" + WebMasterData.Instance.GetMessage(messageId);
    }

    static string GetCharaName(string charaId) =>
        WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == charaId)?.name ?? "";

    static bool ShowRefusal(string reason)
    {
        ShowDialog(MessageId.TeamRequirements, reason);
        return false;
    }

    static void ShowDialog(int title, string body) => CommonDialog.Instance.Open(
        new(WebMasterData.Instance.GetMessage(title), body) { FrameSize = new(600, 400), ButtonPushAutoClose = true }, null);

    static void SetLayout(Widget widget, int y, int height)
    {
        widget.Self.Position = widget.Self.Position with { Y = y };
        widget.Height = height;
    }

    // The pages

    /// <summary>Who has not seen the stage yet reads its pages first.</summary>
    void InitStory()
    {
        int state = UserPrefs.Instance.User.StoryInfo.Find(static story => story.storyId == PazzleEntrance.StoryId)?.state ?? 0;
        bool hasStory = state != 0 && LoadStory();
        StoryButton.SetActive(hasStory);
        StoryRoot.SetActive(hasStory && state == StoryState.New);
        if (hasStory)
            ShowStoryPage(0);
    }

    public void PushStory()
    {
        if (EntranceMain.IsBusy)
            return;
        ShowStoryPage(0);
        StoryRoot.SetActive(true);
        Common.PlaySe("SE_OK");
    }

    public void PushStoryNext()
    {
        if (EntranceMain.IsBusy)
            return;
        if (storyPage + 1 < story!.StoryImage.Count)
            ShowStoryPage(storyPage + 1);
        else
            StoryRoot.SetActive(false);
        Common.PlaySe("SE_OK");
    }

    public void Release()
    {
        if (storyObject != null)
            storyObject.End();
        if (!ownsStoryImages)
            return;
        foreach (var page in story!.StoryImage)
            page?.End();
        story.StoryImage.Clear();
    }

    /// <summary>The pages of the template that the stage names, or else the pictures of its story.</summary>
    bool LoadStory()
    {
        if (EntranceMain.StageData is not { } stage)
            return false;
        if (!string.IsNullOrEmpty(stage.story_image_path))
        {
            storyObject = CommonResourceLoad.LoadPrefabPazzleStory(stage.story_image_path);
            storyObject?.SetParent(StoryTexture.Self);
            story = storyObject?.Get<PazzleEntranceStory>();
            return story != null;
        }
        var row = WebMasterData.Instance.Master.masterStagePetiteStory?.Find(static row => row.stage_id == PazzleEntrance.StoryId);
        string[] paths = row == null
            ? []
            : [row.image1_path, row.image2_path, row.image3_path, row.image4_path, row.image5_path, row.image6_path, row.image7_path, row.image8_path];
        story = StoryTexture.Get<PazzleEntranceStory>();
        story.StoryImage = [.. paths.Where(static path => !string.IsNullOrEmpty(path)).Select(static path => CommonResourceLoad.LoadTextureBanner(path))];
        return ownsStoryImages = story.StoryImage.Count > 0;
    }

    /// <summary>A page whose picture is missing leaves the one before it.</summary>
    void ShowStoryPage(int index)
    {
        storyPage = index;
        var page = story!.StoryImage.ElementAtOrDefault(index);
        if (page == null)
            return;
        StoryTexture.Texture = page;
        (StoryTexture.Width, StoryTexture.Height) = (page.Width, page.Height);
    }
}
