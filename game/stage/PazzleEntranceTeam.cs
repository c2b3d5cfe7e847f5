using net;

namespace Velmira;

/// <summary>
/// The team panel of the entrance, with the team editor, the stage's entry requirements and its story.
/// </summary>
public class PazzleEntranceTeam : Component
{
    const int CenterSlot = 0;

    public PazzleEntrance EntranceMain;
    public Picture Bg;
    public Label LabelStamina;

    public SceneObject StoryButton;
    public SceneObject StoryRoot;

    /// <summary>The current page of the story.</summary>
    public Picture StoryTexture;

    CharacterTeamRoot teamEditor;

    bool hasRankLimit;
    int minRank;
    int maxRank;

    /// <summary>Rarity caps, in ascending order. The first one applies to the card with the lowest rarity.</summary>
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
        teamEditor.UseHeaderFooter = false;
        teamEditor.CallSceneFinalize = false;
    }

    /// <summary>Runs before <c>CharacterTeamRoot.OnStart</c>, which uses the values set here.</summary>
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
            ShowTeamRequirements();

        InitStory();
    }

    public void PushBack()
    {
        if (EntranceMain.IsBusy)
            return;

        // Save the team.
        teamEditor.RequestTeamUpdate();
        EntranceMain.ChangePhaseBack();
        Common.PlaySe("SE_BACK");
    }

    public void PushNext()
    {
        if (SelectShownTeam() is not { } team)
            ShowDialog(MessageId.Wait, WebMasterData.Instance.GetMessage(MessageId.NoTeamForStage));
        else if (GetRejectionReason(team) is { } reason)
            ShowDialog(MessageId.TeamRequirements, reason);
        else
            EntranceMain.ChangePhaseNext();
    }

    /// <summary>Selects the team that the editor shows. Returns null if the team is incomplete.</summary>
    CharacterTeamData? SelectShownTeam() => CharacterData.Instance.SetSelectTeamNum(teamEditor.TeamNum);

    // Limits

    void ReadLimits(MasterStage? stage)
    {
        if (stage == null)
            return;

        hasRankLimit = stage.user_rank_min != 0 || stage.user_rank_max != 0;
        minRank = stage.user_rank_min;
        maxRank = stage.user_rank_max != 0 ? stage.user_rank_max : GetHighestRank();

        int[] caps = [stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap];
        var usedCaps = caps.Where(static cap => cap != 0).Select(static cap => (RaritySubT)cap);
        rarityCaps = [.. usedCaps.OrderBy(CharacterCardData.GetReOrderRarity)];

        requiredCenterId = stage.leader_character_id ?? "";
        string[] charaIds = [stage.card1_character_id, stage.card2_character_id, stage.card3_character_id];
        requiredCharaIds = [.. charaIds.Where(static id => !string.IsNullOrEmpty(id))];
    }

    static int GetHighestRank() => WebMasterData.Instance.Master.masterUserRank?.MaxBy(static row => row.rank)?.rank ?? int.MaxValue;

    /// <summary>
    /// Shows the entry requirement in the team editor. Moves the description of the stage drama to make room for it.
    /// </summary>
    void ShowTeamRequirements()
    {
        SetYAndHeight(teamEditor.MakingBg, y: -186, height: 85);
        SetYAndHeight(teamEditor.LabelMaking, y: -175, height: 60);
        SetYAndHeight(teamEditor.LabelMakingDesc, y: -207, height: 50);
        teamEditor.LabelMaking.FontSize = 18;
        teamEditor.LabelMakingDesc.FontSize = 15;
        teamEditor.LimitDesc.Text = DescribeLimit();
    }

    string DescribeLimit()
    {
        if (hasRankLimit)
            return FormatRankLimit(MessageId.RankLimit);
        if (HasRarityLimit)
            return FormatRarityLimit(MessageId.RarityLimit);
        if (requiredCenterId != "")
            return FormatRequiredCenter(MessageId.CenterRequirement);
        return FormatCharaLimit(MessageId.CharaRequirement, onePerLine: false);
    }

    /// <summary>Darkens the team's cards that aren't allowed in this stage.</summary>
    public void SetCharaIconMaskLimitLive()
    {
        foreach (var mask in teamEditor.CharaIconMask)
            mask.SetActive(false);

        if (!HasRarityLimit && !HasCharaLimit)
            return;

        var team = SelectShownTeam();
        if (team == null)
            return;

        var refusedSlots = HasRarityLimit ? FindSlotsOverRarityCap(team) : FindWrongCharaSlots(team);
        foreach (int slot in refusedSlots)
            teamEditor.CharaIconMask[slot].SetActive(true);
    }

    /// <summary>Returns whether the automatic team selection may place a card in the given slot.</summary>
    public bool IsCardAllowedInSlot(CharacterCardData card, int slot) =>
        IsCharaAllowedInSlot(card, slot) && IsRarityAllowedInSlot(card, slot);

    /// <summary>Required idols fill the first slots, starting with the center. Other slots accept any idol.</summary>
    bool IsCharaAllowedInSlot(CharacterCardData card, int slot)
    {
        List<string> requiredIds = requiredCharaIds;
        if (requiredCenterId != "")
            requiredIds = [requiredCenterId, .. requiredCharaIds.Where(id => id != requiredCenterId)];
        return slot >= requiredIds.Count || card.GetCharaId() == requiredIds[slot];
    }

    /// <summary>Rarity caps apply to the last slots, and the lowest cap to the very last.</summary>
    bool IsRarityAllowedInSlot(CharacterCardData card, int slot)
    {
        int slotFromEnd = CharacterTeamData.MEMBER_COUNT - 1 - slot;
        return slotFromEnd >= rarityCaps.Count || !IsTooRare(card, rarityCaps[slotFromEnd]);
    }

    /// <summary>Returns the reason why the player or the team can't enter the stage, or null if they can.</summary>
    string? GetRejectionReason(CharacterTeamData team)
    {
        int rank = UserPrefs.Instance.User.Resource.rank;
        bool isRankAllowed = !hasRankLimit || (minRank <= rank && rank <= maxRank);
        if (!isRankAllowed)
            return FormatRankLimit(MessageId.RankNotAllowed);

        if (FindSlotsOverRarityCap(team).Any())
            return FormatRarityLimit(MessageId.RarityNotAllowed);
        if (!HasRequiredCenter(team))
            return FormatRequiredCenter(MessageId.WrongCenter);
        if (!HasRequiredCharacters(team))
            return FormatCharaLimit(MessageId.CharaMissing, onePerLine: true);
        return null;
    }

    /// <summary>Returns the slots whose cards exceed their rarity cap.</summary>
    IEnumerable<int> FindSlotsOverRarityCap(CharacterTeamData team)
    {
        // Compare the card of the lowest rarity with the lowest cap, and so on. The caps are already sorted.
        var slotsByRarity = Enumerable.Range(0, team.Deck.Count).OrderBy(slot => GetRarityOrder(team.Deck[slot]));
        return slotsByRarity.Take(rarityCaps.Count).Where((slot, i) => IsTooRare(team.Deck[slot], rarityCaps[i]));
    }

    static bool IsTooRare(CharacterCardData card, RaritySubT cap) => GetRarityOrder(card) > CharacterCardData.GetReOrderRarity(cap);

    static int GetRarityOrder(CharacterCardData card) => CharacterCardData.GetReOrderRarity((RaritySubT)card.RareBase);

    /// <summary>
    /// Returns the center slot if it has the wrong idol. If another required idol is missing, returns all slots where
    /// she could be placed.
    /// </summary>
    IEnumerable<int> FindWrongCharaSlots(CharacterTeamData team)
    {
        if (!HasRequiredCenter(team))
            return [CenterSlot];
        if (HasRequiredCharacters(team))
            return [];

        var correctSlots = requiredCharaIds.ConvertAll(id => team.Deck.FindIndex(card => card.GetCharaId() == id));
        return Enumerable.Range(0, team.Deck.Count).Except(correctSlots);
    }

    bool HasRequiredCenter(CharacterTeamData team) => requiredCenterId == "" || team.Deck[CenterSlot].GetCharaId() == requiredCenterId;

    bool HasRequiredCharacters(CharacterTeamData team) =>
        requiredCharaIds.TrueForAll(id => team.Deck.Exists(card => card.GetCharaId() == id));

    string FormatRankLimit(int messageId) => WebMasterData.Instance.GetMessage(messageId)
        .Replace("{0}", minRank.ToString())
        .Replace("{1}", maxRank.ToString());

    string FormatRarityLimit(int messageId)
    {
        var names = rarityCaps.Select(static cap => cap.ToString().Replace("_PP", "++").Replace("_P", "+"));
        return string.Concat(names.Select(static name => $"【{name}】")) + "\n" + WebMasterData.Instance.GetMessage(messageId);
    }

    string FormatRequiredCenter(int messageId) =>
        WebMasterData.Instance.GetMessage(messageId).Replace("{0}", GetCharaName(requiredCenterId));

    string FormatCharaLimit(int messageId, bool onePerLine)
    {
        var names = requiredCharaIds.Select(GetCharaName).Where(static name => name != "").Select(static name => $"【{name}】");
        return string.Join(onePerLine ? "\n" : "", names) + "\n" + WebMasterData.Instance.GetMessage(messageId);
    }

    static string GetCharaName(string charaId) =>
        WebMasterData.Instance.Master.masterCharacter?.Find(row => row.id == charaId)?.name ?? "";

    static void ShowDialog(int title, string body) => CommonDialog.Instance.Open(
        new(WebMasterData.Instance.GetMessage(title), body) { FrameSize = new(600, 400), ButtonPushAutoClose = true }, null);

    static void SetYAndHeight(Widget widget, int y, int height)
    {
        widget.Self.Position = widget.Self.Position with { Y = y };
        widget.Height = height;
    }

    // Story

    /// <summary>Loads the story of the stage. Opens it right away if the player hasn't seen the stage yet.</summary>
    void InitStory()
    {
        var progress = UserPrefs.Instance.User.StoryInfo.Find(static story => story.storyId == PazzleEntrance.StoryId);
        int state = progress?.state ?? StoryState.Locked;
        bool hasStory = state != StoryState.Locked && LoadStory();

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

    /// <summary>
    /// Loads the story from a template or from individual images. Returns false if the stage has none.
    /// </summary>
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

        story = StoryTexture.Get<PazzleEntranceStory>();
        story.StoryImage = [.. GetStoryImagePaths().Select(static path => CommonResourceLoad.LoadTextureBanner(path))];
        ownsStoryImages = story.StoryImage.Count > 0;
        return ownsStoryImages;
    }

    static IEnumerable<string> GetStoryImagePaths()
    {
        var row = WebMasterData.Instance.Master.masterStagePetiteStory?.Find(static row => row.stage_id == PazzleEntrance.StoryId);
        if (row == null)
            return [];

        string[] paths =
        [
            row.image1_path, row.image2_path, row.image3_path, row.image4_path,
            row.image5_path, row.image6_path, row.image7_path, row.image8_path,
        ];
        return paths.Where(static path => !string.IsNullOrEmpty(path));
    }

    /// <summary>Shows a page. If its image is missing, the previous one stays visible.</summary>
    void ShowStoryPage(int index)
    {
        storyPage = index;
        var page = story!.StoryImage.ElementAtOrDefault(index);
        if (page == null)
            return;

        StoryTexture.Texture = page;
        StoryTexture.Width = page.Width;
        StoryTexture.Height = page.Height;
    }
}
