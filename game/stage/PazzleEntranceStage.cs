using System.Numerics;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The first panel of the entrance, with the stage's goal, its pieces and the player's high score.</summary>
public class PazzleEntranceStage : Component
{
    const float BackButtonWidth = 74;

    /// <summary>Difficulty shown when testing without a stage.</summary>
    const int SampleDifficulty = 2;

    /// <summary>The player's high score in the selected stage.</summary>
    public static int CurrentlyHighScore;

    public Label LabelTitle;
    public Label LabelClear;

    /// <summary>The difficulty stars.</summary>
    public Sprite[] DiffArray = [];

    public SceneObject ChaemRoot;

    /// <summary>One icon for each charm.</summary>
    public Sprite[] ChaemIcon = [];

    public SceneObject RootCharaPiece;
    public Sprite[] CharaPieceArray = [];

    /// <summary>Maximum scale of the pieces, which are enlarged if there are only a few.</summary>
    public float CharaPieceScaleMax = 1.5f;

    /// <summary>Pieces shown when testing without a stage.</summary>
    public int[] DebugPieceArray = [1, 2, 3, 4];

    /// <summary>Power of the team that achieved the high score.</summary>
    public Label TeamScore;

    public Label HighScore;

    /// <summary>Date of the high score and the player's rank at that time.</summary>
    public Label DateRank;

    /// <summary>The cards of the team that achieved the high score.</summary>
    public RecordCard[] DeckChara = [];

    public SceneObject BackButton;

    /// <summary>The screen title, to the right of the back button.</summary>
    public SceneObject Title;

    PazzleEntrance entrance;
    ClearGaugeController clearGauge;

    protected override void OnCreate()
    {
        entrance = SceneObject.Find<PazzleEntrance>();
        clearGauge = SceneObject.Find<ClearGaugeController>();
    }

    protected override void OnStart()
    {
        Init();
        entrance.SkillItemMain.Init();
        if (PazzleEntrance.FromNovel)
        {
            BackButton.SetActive(false);
            Title.Position -= new Vector3(BackButtonWidth, 0, 0);
        }
    }

    void Init()
    {
        var master = WebMasterData.Instance.IsRecv ? WebMasterData.Instance.Master : null;
        var stage = master?.masterStage?.Find(static row => row.id == PazzleEntrance.StoryId);
        entrance.StageData = stage;

        if (stage != null)
        {
            LabelTitle.Text = stage.name;
            PazzleData.SetupMasterStage(stage);

            var stageEvent = master!.masterEvent?.Find(row => row.id == stage.event_id);
            PazzleData.IsXmasCollection = stage.category == StageCategory.Event && stageEvent?.active_flag == EventKind.Ornaments;
        }

        ShowCharms();
        LabelClear.Text = PazzleData.StageClear;

        ShowDifficulty(stage?.difficulty ?? SampleDifficulty);
        ShowPieces(stage == null ? DebugPieceArray : PazzleData.PieceArray);
        ShowHighScore(stage, UserPrefs.Instance.User.StoryInfo.Find(static story => story.storyId == PazzleEntrance.StoryId));
    }

    public void Release()
    {
        foreach (var piece in CharaPieceArray)
        {
            piece.Atlas = null!;
            piece.SpriteName = "";
        }
    }

    public void PushBack()
    {
        if (entrance.IsBusy)
            return;
        Common.PlaySe("SE_CANCEL");
        StoryMain.ReturnPazzleEntrance = true;
        NullScene.MoveSceneBack(1);
    }

    public void PushNext()
    {
        entrance.ChangePhaseNext();
        Common.PlaySe("SE_BACK");
    }

    void ShowDifficulty(int stars)
    {
        for (int i = 0; i < DiffArray.Length; i++)
            DiffArray[i].Self.SetActive(i < stars);
    }

    void ShowCharms()
    {
        bool hasCharms = PazzleData.Charm.Any(static charm => charm != PazzleData.NoCharm);
        // Without charms, the goal uses the whole panel.
        var (goalY, goalHeight) = hasCharms ? (26.8f, 34) : (-3, 80);
        LabelClear.Self.Position = new Vector3(0, goalY, 0);
        LabelClear.Height = goalHeight;

        ChaemRoot.SetActive(hasCharms);
        for (int i = 0; i < ChaemIcon.Length; i++)
            ChaemIcon[i].Color = PazzleData.Charm.Contains(i) ? new(1, 1, 1) : new(0.5f, 0.5f, 0.5f);
    }

    /// <summary>Shows the stage's pieces in a centered row, as large as possible.</summary>
    void ShowPieces(int[] pieces)
    {
        int slotWidth = CharaPieceArray[0].Width;
        int maxSize = (int)(slotWidth * CharaPieceScaleMax);
        int fittingSize = slotWidth * CharaPieceArray.Length / pieces.Length;
        int size = Math.Min(fittingSize, maxSize);

        for (int i = 0; i < CharaPieceArray.Length; i++)
        {
            var sprite = CharaPieceArray[i];
            bool hasPiece = i < pieces.Length;
            sprite.Self.SetActive(hasPiece);
            if (!hasPiece)
                continue;

            string suffix = PazzleData.GetExtraPiece(pieces[i]);
            CharacterPiece.Instance.SetupSprite(sprite, pieces[i], (int)PazzleBlock.CharaFaceType.NORMAL, suffix);

            sprite.Width = sprite.Height = size;
            sprite.Self.Position = sprite.Self.Position with { X = i * size };
        }

        int centerX = (pieces.Length - 1) * (size / 2);
        RootCharaPiece.Position = RootCharaPiece.Position with { X = -centerX };
    }

    void ShowHighScore(MasterStage? stage, StoryInfo? story)
    {
        CurrentlyHighScore = story?.highLikePoint ?? 0;
        bool hasHighScore = CurrentlyHighScore != 0;

        HighScore.Text = $"{CurrentlyHighScore:N0}";
        TeamScore.Text = "0";
        DateRank.Text = "なし";

        if (hasHighScore)
        {
            var date = DateTimeHelper.FromUnixtime(story!.highLikePointUpdateTime);
            TeamScore.Text = $"{story.highLikePointInitialLikePoint:N0}";
            DateRank.Text = $"{date.Year}/{date.Month}/{date.Day}  ランク{story.highLikePointUserRank}";

            ShowHighScoreCard(0, story.highLikePointCard1Id, story.highLikePointCard1Level);
            ShowHighScoreCard(1, story.highLikePointCard2Id, story.highLikePointCard2Level);
            ShowHighScoreCard(2, story.highLikePointCard3Id, story.highLikePointCard3Level);
        }

        foreach (var card in DeckChara)
            card.Badge.SetActive(hasHighScore);

        if (stage != null)
            clearGauge.SetClearScore(stage, CurrentlyHighScore);
    }

    void ShowHighScoreCard(int slot, string cardId, int level)
    {
        Common.SetIconAtlas(DeckChara[slot].Icon, ItemKind.Card, cardId);
        DeckChara[slot].Level.Text = $"{level}";
    }
}
