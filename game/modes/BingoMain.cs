using System.Collections;
using net;
using static net.BingoRules;

namespace Velmira;

/// <summary>
/// The bingo screen. Clearing a stage with an idol opens the cell with her face. Completing a row, column or diagonal
/// wins a reward.
/// </summary>
public class BingoMain : ScreenMain
{
    // Numbers of the idols' facial expressions.
    const int NormalFace = 1, CheeringFace = 4;

    // Ways to animate the idols in a completed line, passed to bingoanim.
    const int OneByOne = 0, AllAtOnce = 1;

    /// <summary>Objects whose Y position depends on the height of the screen.</summary>
    public SceneObject[] AspectAnchorObj = [];

    /// <summary>Objects that shrink on wide screens.</summary>
    public SceneObject[] ResizeObj = [];

    public SceneObject BingoCells;

    /// <summary>Dialog that shows the reward for a bingo.</summary>
    public SceneObject CompleteRoot;
    public Sprite GetItem;
    public Label ItemLabel;

    public SceneObject HintRoot;
    public SceneObject HintWindow;
    public SceneObject RuleWindow;
    public Label HintLabel;
    public Picture RuleTexture;

    public SceneObject BingoLogo;
    public SceneObject ClearLogo;

    // Mofu's advice, and what Mofu says when the card is complete.
    public SceneObject Advice, NextCard;

    public Label BingoName;
    public Label Reward;
    public SceneObject ResetButton;

    List<BingoState> cells = [];
    MasterBingo? card;

    static UserData User => UserPrefs.Instance.User;

    protected override void OnStart()
    {
        foreach (var element in AspectAnchorObj)
            Common.AspectAnchorPosY(UiRoot, element);
        Common.ShrinkToScreen(UiRoot, ResizeObj);

        Bars.Open();
        // The celebration is only shown once, so don't let the player leave before it ends.
        Bars.SetButtonEnable(false);
        StartRoutine(StartScene());
    }

    IEnumerator StartScene()
    {
        // Fetching a completed card marks it as celebrated, so store the previous state first.
        int stateBeforeFetch = User.bingoState;
        yield return FetchCard();

        // The server deals a new card on the day after a bingo.
        bool isNewCard = User.bingoState == Fresh;
        int stateToShow = isNewCard ? Fresh : stateBeforeFetch;
        ShowCard(stateToShow);
        yield return FadeFromBlack();

        if (stateToShow != Celebrated && cells.Exists(static cell => cell.state == New))
            yield return OpenNewCells();
        if (stateToShow == JustCompleted)
            yield return Celebrate();

        for (int i = 0; i < cells.Count; i++)
            GetCell(i).Star.SetActive(cells[i].state != Closed);
        Bars.SetButtonEnable(true);
        busy = false;
    }

    IEnumerator FetchCard() => RequestRoutine.Send<ResponseUserBingoStatus>(WebAPI.UserBingoStatus, response =>
    {
        cells = response.bingoStates ?? [];
        User.bingoState = response.bingoState;
        card = WebMasterData.Instance.Master?.masterBingo?.Find(row => row.id == response.bingoId);
    });

    IEnumerator OpenNewCells()
    {
        yield return Wait.Seconds(0.5f);
        for (int i = 0; i < cells.Count; i++)
        {
            if (cells[i].state == New)
                GetCell(i).Opened.Get<TweenAlpha>().PlayForward();
        }

        Common.PlaySe("SE_LOGIN");
    }

    BingoCell GetCell(int position) => BingoCells.Child(position).Get<BingoCell>();

    static void ShowFace(Sprite chara, BingoState cell, int face) =>
        CharacterPiece.Instance.SetupSprite(chara, CharacterCardData.GetCharaNumber(cell.characterId), face, ext: "");

    void ShowCard(int state)
    {
        bool isCompleted = state is JustCompleted or Celebrated;
        for (int i = 0; i < cells.Count; i++)
        {
            if (cells[i].state == Seen)
                GetCell(i).Opened.Alpha = 1;
            if (GetCell(i).Chara is not { } chara)
                continue;

            ShowFace(chara, cells[i], NormalFace);
            chara.Get<Collider>().Enabled = !isCompleted;
        }

        ShowCompletion(isComplete: state == Celebrated);

        bool canReset = state == Fresh;
        if (!canReset)
        {
            ResetButton.Get<Collider>().Enabled = false;
            ButtonStyle.SetEnabled(ResetButton.Get<Button>(), false);
        }

        if (card != null)
            ShowDescription(card);
    }

    /// <summary>Shows the name, reward and rules of a card.</summary>
    void ShowDescription(MasterBingo card)
    {
        BingoName.Text = card.name;
        Reward.Text = Text(MessageId.BingoReward).Replace("{0}", WebMasterData.Instance.GetRewardName(card.item_type, card.item_id))
            .Replace("{1}", $"{card.item_count:N0}");
        string ruleImage = (card.image_path ?? "").Split('/')[^1];
        Common.SetTexture(RuleTexture, CommonResourceLoad.LoadTextureBanner(ruleImage));
    }

    IEnumerator Celebrate()
    {
        // Load the logo during the pause, so that it appears without a delay.
        BingoLogo.Get<Sprite>().Prepare();
        yield return Wait.Seconds(2);

        yield return AnimateLines(oneByOne: false);

        // The server has put the reward into the present box.
        if (card != null)
            User.PresentCount++;

        yield return ShowReward();
    }

    /// <summary>Replays the celebration. A button in the scene file can call this.</summary>
    /// <param name="type">
    /// <see cref="OneByOne"/> or <see cref="AllAtOnce"/>. Other values skip the animation of the lines.
    /// </param>
    public void bingoanim(int type)
    {
        // The button may be pressed before the card has loaded.
        if (cells.Count > 0)
            StartRoutine(ReplayCelebration(type));
    }

    IEnumerator ReplayCelebration(int lineAnimation)
    {
        ClearLogo.SetActive(false);
        BingoLogo.SetActive(false);

        for (int i = 0; i < cells.Count; i++)
        {
            if (GetCell(i).Chara is not { } chara)
                continue;

            ShowFace(chara, cells[i], NormalFace);
            GetCell(i).Star.SetActive(false);
        }

        if (lineAnimation == OneByOne)
            yield return AnimateLines(oneByOne: true);
        else if (lineAnimation == AllAtOnce)
            yield return AnimateLines(oneByOne: false);

        yield return ShowReward();
    }

    /// <param name="oneByOne">Whether to animate the idols in a line one after another instead of all at once.</param>
    IEnumerator AnimateLines(bool oneByOne)
    {
        const float PauseAfterIdol = 0.08f;
        float pauseAfterLine = oneByOne ? 0.25f : 0.5f;

        foreach (int[] line in CheckBingoLine())
        {
            foreach (int position in line)
            {
                if (GetCell(position).Chara is not { } chara)
                    continue;

                ShowFace(chara, cells[position], CheeringFace);
                chara.Get<AnimPlayer>().Enabled = true;
                chara.Get<AnimPlayer>().Play("Emphasis");
                if (oneByOne)
                    yield return Wait.Seconds(PauseAfterIdol);
            }

            yield return Wait.Seconds(pauseAfterLine);
        }
    }

    IEnumerator ShowReward()
    {
        yield return Wait.Seconds(0.5f);

        BingoLogo.SetActive(true);
        yield return Wait.Seconds(2);
        BingoLogo.SetActive(false);

        if (card != null)
        {
            Common.SetIconAtlas(GetItem, card.item_type, card.item_id);
            ItemLabel.Text = $"{WebMasterData.Instance.GetRewardName(card.item_type, card.item_id)}  × {card.item_count:N0}";
        }

        CompleteRoot.SetActive(true);
        Common.PlaySe("RES_GIFT_GET");
        while (CompleteRoot.Active)
            yield return null;

        ShowCompletion(isComplete: true);
    }

    void ShowCompletion(bool isComplete)
    {
        ClearLogo.SetActive(isComplete);
        Advice.SetActive(!isComplete);
        NextCard.SetActive(isComplete);
    }

    /// <summary>Returns the cell indices of every completed row, column and diagonal.</summary>
    List<int[]> CheckBingoLine() => [.. Lines.Where(line => line.All(position => cells[position].state != Closed))];

    public void PushOKButton()
    {
        Common.PlaySe("SE_OK");
        CompleteRoot.SetActive(false);
    }

    public void PushChara(SceneObject cell)
    {
        if (busy)
            return;

        // The master data contains a hint for each idol, and a default hint with the number 0000.
        string? idolId = cells.ElementAtOrDefault(cell.Index)?.characterId;
        string? idolNumber = idolId?.Split('_')[^1];
        string hint = WebMasterData.Instance.GetMessage("msg_bh_" + idolNumber);
        string defaultHint = WebMasterData.Instance.GetMessage("msg_bh_0000");
        HintLabel.Text = hint != "" ? hint : defaultHint;
        ShowWindow(HintWindow);
    }

    public void PushRule()
    {
        if (!busy)
            ShowWindow(RuleWindow);
    }

    void ShowWindow(SceneObject window)
    {
        Common.PlaySe("SE_TAP");
        HintRoot.SetActive(true);
        HintWindow.SetActive(window == HintWindow);
        RuleWindow.SetActive(window == RuleWindow);
    }

    public void PushClose()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        HintRoot.SetActive(false);
    }

    public void PushReset()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        StartRoutine(BingoReset());
    }

    IEnumerator BingoReset()
    {
        yield return NoticeDialog.Show("", Text(MessageId.ConfirmNewBingo), CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (CommonDialog.Instance.GetPushButton() != CommonDialog.ButtonId.YES || busy)
            yield break;

        busy = true;
        yield return FadeToBlack();
        Bars.Close();
        yield return RequestRoutine.Send<ResponseUserBingoReset>(WebAPI.UserBingoReset, static response => User.bingoState = response.bingoState);
        SceneObject.Find<kx_SceneManager>().ReloadScene();
    }
}
