using System.Numerics;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The sheet of the stage, the first panel of the entrance.</summary>
public class PazzleEntranceStage : Component
{
    /// <summary>What the ribbon keeps free for the way back.</summary>
    const float BackButtonWidth = 74;

    /// <summary>The player's best score before the play.</summary>
    public static int CurrentlyHighScore;

    public Label LabelTitle;
    public Label LabelClear;

    /// <summary>The stars of the difficulty.</summary>
    public Sprite[] DiffArray = [];

    public SceneObject ChaemRoot;

    /// <summary>One for each colour of charm.</summary>
    public Sprite[] ChaemIcon = [];

    public SceneObject RootCharaPiece;
    public Sprite[] CharaPieceArray = [];

    /// <summary>Few pieces are shown larger, up to this.</summary>
    public float CharaPieceScaleMax = 1.5f;

    /// <summary>Pieces without a stage.</summary>
    public int[] DebugPieceArray = [1, 2, 3, 4];

    public Label TeamScore;
    public Label HighScore;
    public Label DateRank;

    /// <summary>The cards of the best record.</summary>
    public RecordCard[] DeckChara = [];

    public SceneObject BackButton;

    /// <summary>The ribbon with the screen's name, right of that button.</summary>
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
        var stage = entrance.StageData = master?.masterStage?.Find(static row => row.id == PazzleEntrance.StoryId);
        if (stage != null)
        {
            LabelTitle.Text = stage.name;
            PazzleData.SetupMasterStage(stage);
            PazzleData.IsXmasCollection = stage.category == StageCategory.Event
                && master!.masterEvent?.Find(row => row.id == stage.event_id)?.active_flag == EventKind.Ornaments;
        }
        ShowCharms();
        LabelClear.Text = PazzleData.StageClear;
        int difficulty = stage?.difficulty ?? 2;
        for (int i = 0; i < DiffArray.Length; i++)
            DiffArray[i].Self.SetActive(i < difficulty);
        ShowPieces(stage == null ? DebugPieceArray : PazzleData.PieceArray);
        ShowRecord(stage, UserPrefs.Instance.User.StoryInfo.Find(static story => story.storyId == PazzleEntrance.StoryId));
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

    void ShowCharms()
    {
        bool hasCharms = PazzleData.Charm.Any(static charm => charm != -1);
        LabelClear.Self.Position = new Vector3(0, hasCharms ? 26.8f : -3, 0);
        LabelClear.Height = hasCharms ? 34 : 80;
        ChaemRoot.SetActive(hasCharms);
        for (int i = 0; i < ChaemIcon.Length; i++)
            ChaemIcon[i].Color = PazzleData.Charm.Contains(i) ? new(1, 1, 1) : new(0.5f, 0.5f, 0.5f);
    }

    /// <summary>Spreads the pieces over the row and centres it.</summary>
    void ShowPieces(int[] pieces)
    {
        int slotWidth = CharaPieceArray[0].Width;
        int size = Math.Min(slotWidth * CharaPieceArray.Length / pieces.Length, (int)(slotWidth * CharaPieceScaleMax));
        for (int i = 0; i < CharaPieceArray.Length; i++)
        {
            var sprite = CharaPieceArray[i];
            sprite.Self.SetActive(i < pieces.Length);
            if (i >= pieces.Length)
                continue;
            CharacterPiece.Instance.SetupSprite(sprite, pieces[i], 1, PazzleData.GetExtraPiece(pieces[i]));
            sprite.Width = sprite.Height = size;
            sprite.Self.Position = sprite.Self.Position with { X = i * size };
        }
        RootCharaPiece.Position = RootCharaPiece.Position with { X = (pieces.Length - 1) * -(size / 2) };
    }

    void ShowRecord(MasterStage? stage, StoryInfo? record)
    {
        CurrentlyHighScore = record?.highLikePoint ?? 0;
        bool hasRecord = CurrentlyHighScore != 0;
        HighScore.Text = $"{CurrentlyHighScore:N0}";
        TeamScore.Text = $"{(hasRecord ? record!.highLikePointInitialLikePoint : 0):N0}";
        DateRank.Text = "なし";
        if (hasRecord)
        {
            var date = DateTimeHelper.FromUnixtime(record!.highLikePointUpdateTime);
            DateRank.Text = $"{date.Year}/{date.Month}/{date.Day}  ランク{record.highLikePointUserRank}";
            ShowRecordCard(0, record.highLikePointCard1Id, record.highLikePointCard1Level);
            ShowRecordCard(1, record.highLikePointCard2Id, record.highLikePointCard2Level);
            ShowRecordCard(2, record.highLikePointCard3Id, record.highLikePointCard3Level);
        }
        foreach (var card in DeckChara)
            card.Badge.SetActive(hasRecord);
        if (stage != null)
            clearGauge.SetClearScore(stage, CurrentlyHighScore);
    }

    void ShowRecordCard(int slot, string cardId, int level)
    {
        Common.SetIconAtlas(DeckChara[slot].Icon, ItemKind.Card, cardId);
        DeckChara[slot].Level.Text = $"{level}";
    }
}
