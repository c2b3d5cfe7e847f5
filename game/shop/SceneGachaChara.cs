using System.Collections;

namespace Velmira;

/// <summary>
/// The gacha animation: five closets rotate, one comes closer, the player opens it, and the cards appear one by one. A
/// closet in the special color means that the draw contains a card of the gacha's highest rarity.
/// </summary>
public class SceneGachaChara : ScreenBase
{
    public enum ColorType
    {
        WHITE,
        RED,
        GOLD,
        PRISM,
    }

    /// <summary>
    /// Time at which the opening animation waits for a tap, in seconds. The door is already slightly open by then.
    /// </summary>
    const float PauseTime = 0.2f;

    // Values of RevolPattern, which determines how the closets hint at a top card.
    const int NoHint = 0, ChangingCloset = 1, SpecialCloset = 2;

    static readonly Color White = new(1, 1, 1);

    // Parameters of the gacha draw. Set them before loading the scene.

    /// <summary>The selected tab of the gacha menu, as a <see cref="GachaMenuMain.ModeT"/> from 0 to 2.</summary>
    public static int GachaMode;
    public static string GachaId = "";
    public static int GachaCnt = 11;

    public int RevolClosetCount = 5;

    // FadeInFrame is in frames, the others are in seconds.
    public float RevolSec = 3;
    public float OpenChangeFlashSec = 1;
    public int FadeInFrame = 20;
    public float DspCardTime = 0.5f;
    public float NextCardWaitTime = 0.2f;
    public float NextHighCardWaitTime = 0.2f;

    /// <summary>Progress of the opening animation at which the first card appears, from 0 to 1.</summary>
    public float OpenAnimStopTime = 0.71f;

    /// <summary>
    /// Chances in percent for each way of hinting at a top card: no hint, a closet that changes color when it opens, or
    /// a closet that has the special color from the start.
    /// </summary>
    public int[] RevolPatternProb = [];

    public ColorType[] RevolColorArray = [];

    // Initial and final color of the closet that opens. Identical if its color doesn't change.
    public ColorType OpenColor, OpenColorChange;

    /// <summary>Closet materials, indexed by <see cref="ColorType"/>.</summary>
    public List<GachaMaterialPack> RevolMatArray = [];

    public SceneObject ObjRevol;

    /// <summary>The closets, followed by the prism closet that can replace the first one.</summary>
    public SceneObject[] ObjRevolCloset = [];

    /// <summary>Objects that contain the closet fronts.</summary>
    public SceneObject[] ObjRevolAdd = [];

    public SceneObject ObjFlash;
    public SceneObject ObjOpenWhite, ObjOpenRed, ObjOpenGold, ObjOpenPrism;
    public SceneObject SkipObj;
    public SceneObject ScreeTouchObj;

    public SceneObject DspCard;

    /// <summary>Parent of the card frames, one for each rarity.</summary>
    public SceneObject DspFrames;

    public Picture DspPicture;

    public SceneObject DspCardEffect2D;

    /// <summary>The background. Disabled while the light covers it, to save drawing time.</summary>
    public SceneObject Ground;

    public SceneObject UiRootObj;
    public SceneObject[] AnchorObj = [];

    SceneGachaData Data;
    Routine animation;

    /// <summary>Textures of the cards, loaded while the closets rotate.</summary>
    readonly List<Texture> cardTextures = [];

    int RevolPattern;

    /// <summary>Whether the scene is about to change. Taps are ignored from then on.</summary>
    bool Touched;

    bool ScreenTouchOk;

    protected override void OnCreate()
    {
        Data = Get<SceneGachaData>();
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRootObj.Get<UiRoot>(), anchor);
    }

    protected override void OnStart() => animation = StartRoutine(PlayCloset());

    protected override void OnEnd()
    {
        foreach (var picture in cardTextures)
            CharacterData.Instance.UnloadTexture(picture);
    }

    public void ClickSkip()
    {
        if (Touched)
            return;
        Common.PlaySe("SE_TAP");
        StopRoutine(animation);
        StartRoutine(GoResult());
    }

    public void ClickOnTouch()
    {
        if (Touched)
            return;
        Common.PlaySe("SE_TAP");
        ScreenTouchOk = true;
    }

    // The sequence

    IEnumerator PlayCloset()
    {
        kx_uo.GetSound().StopBgm();
        SceneObject[] hiddenAtStart = [ObjRevol, SkipObj, DspCard, DspCardEffect2D, ScreeTouchObj];
        foreach (var part in hiddenAtStart)
            part.SetActive(false);

        kx_uo.FadeIn();
        yield return RequestDraw();
        if (Data.PermanentError != 0)
        {
            yield return GachaErrors.ShowAndLeave(Data.PermanentError, GachaMode, GachaId);
            yield break;
        }

        StartRoutine(LoadCardTextures());

        yield return RotateClosets();

        AnimPlayer[] closetPlayers;
        if (OpenColor == OpenColorChange)
        {
            closetPlayers = SetupOpen(OpenColor, anim_stop: false);
            yield return WaitForTap(closetPlayers);
        }
        else
        {
            // The closet stays closed until its color has changed, so there is no animation to pause.
            SetupOpen(OpenColor, anim_stop: true);
            yield return WaitForTap(pausedPlayers: []);
            yield return ChangeColor();
            closetPlayers = SetupOpen(OpenColorChange, anim_stop: false);
        }

        Common.PlaySe("GACHA_OPEN");
        while (closetPlayers is [var door, ..] && door.NormalizedTime < OpenAnimStopTime)
            yield return null;

        yield return ShowCards(closetPlayers);
        yield return GoResult();
    }

    /// <summary>Repeats the request until it succeeds or the server permanently rejects it.</summary>
    IEnumerator RequestDraw()
    {
        do
        {
            Data.GachaCardInit(GachaId, GachaCnt);
            while (!Data.WebAPIDone)
                yield return null;
        }
        while (!Data.WebAPIOk && Data.PermanentError == 0);
    }

    IEnumerator RotateClosets()
    {
        Common.PlaySe("GACHA_ROT");
        ObjRevol.SetActive(true);
        SkipObj.SetActive(true);
        SetupRevol();
        yield return Wait.Seconds(RevolSec);

        ObjFlash.SetActive(true);
        var flash = ObjFlash.GetInChildren<AnimPlayer>();
        while (flash != null && flash.NormalizedTime < 1)
            yield return null;

        ObjRevol.SetActive(false);
        yield return ClearFlash();
    }

    /// <summary>Pauses the opening animation until the player taps.</summary>
    IEnumerator WaitForTap(AnimPlayer[] pausedPlayers)
    {
        ScreeTouchObj.SetActive(true);
        ScreenTouchOk = false;
        while (!ScreenTouchOk)
        {
            SetTime(pausedPlayers, PauseTime);
            yield return null;
        }

        yield return Wait.Seconds(TapDelay.Normal);
        ScreeTouchObj.SetActive(false);
    }

    IEnumerator ChangeColor()
    {
        ObjFlash.SetActive(true);
        Common.PlaySe("SKILL_PLAY");
        yield return Wait.Seconds(OpenChangeFlashSec);
        yield return ClearFlash();
    }

    /// <summary>Fades to white, removes the flash effect, and fades back in.</summary>
    IEnumerator ClearFlash()
    {
        var fade = kx_uo.GetFade();
        fade.Fade(White, 1);
        while (fade.IsBusy())
            yield return null;

        fade.FadeIn(FadeInFrame);
        ObjFlash.SetActive(false);
    }

    IEnumerator ShowCards(AnimPlayer[] closetPlayers)
    {
        // Rewind the closet to this time for each card, so that they all appear in the same light.
        float timeAtFirstCard = closetPlayers is [var door, ..] ? door.Time : 0;
        DspCardEffect2D.SetActive(true);
        Ground.SetActive(false);

        for (int i = 0; i < GachaCnt; i++)
        {
            if (i > 0)
                SetTime(closetPlayers, timeAtFirstCard);
            StartDspCard(i);
            yield return Wait.Seconds(DspCardTime);

            bool isRare = i < Data.GachaCard.Count && Data.GachaCard[i].Rarity >= RarityT.PR;
            yield return Wait.Seconds(isRare ? NextHighCardWaitTime : NextCardWaitTime);
        }
    }

    IEnumerator GoResult()
    {
        Touched = true;

        // If a white flash is still fading out, return to white. Fading to black would suddenly darken the screen.
        bool isFlashVisible = kx_uo.IsFadeDraw();
        if (isFlashVisible)
            kx_uo.GetFade().Fade(alpha: 1, kx_uo.GetFade().FadeFrameDefault);
        else
            kx_uo.Fade();
        while (kx_uo.IsFade())
            yield return null;

        kx_uo.GetSound().StopSe();
        NullScene.MoveNextScene("GachaResult");
    }

    // Closets and cards

    public bool ChkHighestRarity() => Data.HasTopCard;

    /// <summary>Decides how the closets hint at a top card, and sets their colors.</summary>
    public void SetupRevol()
    {
        RevolPattern = ChkHighestRarity() ? PickHint() : NoHint;
        Log.Line($"RevolPattern={RevolPattern}");

        bool costsStones = GachaMode == (int)GachaMenuMain.ModeT.PayGacha;
        var plain = costsStones ? ColorType.GOLD : ColorType.WHITE;
        var special = costsStones ? ColorType.PRISM : ColorType.RED;
        Array.Fill(RevolColorArray, plain);

        // Patterns that aren't listed here keep the opening colors from the scene file.
        switch (RevolPattern)
        {
            case NoHint:
                OpenColor = OpenColorChange = plain;
                break;
            case ChangingCloset:
                OpenColor = plain;
                OpenColorChange = special;
                break;
            case SpecialCloset:
                RevolColorArray[0] = special;
                OpenColor = OpenColorChange = special;
                break;
        }

        for (int i = 0; i < RevolClosetCount; i++)
            SetClosetColor(i, RevolColorArray[i]);
    }

    public static void SetMeshMaterial(SceneObject? mesh, Material mat)
    {
        if (mesh != null && mesh.Get<Mesh>() is { } shape)
            shape.Material = mat;
    }

    /// <summary>Shows the closet in the given color, either closed or opening.</summary>
    /// <returns>The animation players of the closet. The first one animates the door.</returns>
    public AnimPlayer[] SetupOpen(ColorType col, bool anim_stop)
    {
        SceneObject[] openings = [ObjOpenWhite, ObjOpenRed, ObjOpenGold, ObjOpenPrism];
        for (int i = 0; i < openings.Length; i++)
            openings[i].SetActive(i == (int)col);

        var opening = openings[(int)col];
        kx_uo.FindChildContains(opening, "_star", reflexive: true).SetActive(!anim_stop);

        var players = opening.GetAll<AnimPlayer>();
        foreach (var player in players)
        {
            if (anim_stop)
                ShowFirstFrame(player);
            else
                player.Play();
        }

        return players;
    }

    static void ShowFirstFrame(AnimPlayer player)
    {
        player.Play();
        player.Stop();
    }

    /// <summary>Starts the animation in which a card grows in front of the open closet.</summary>
    public void StartDspCard(int idx)
    {
        DspCard.SetActive(false);
        if (idx >= Data.GachaCard.Count)
            return;

        var rarity = Data.GachaCard[idx].Rarity;
        for (int i = 0; i < DspFrames.ChildCount; i++)
            DspFrames.Child(i).SetActive(i == (int)rarity - 1);
        DspPicture.Texture = LoadCardTexture(idx);

        var scale = DspCard.Get<TweenScale>();
        scale.Enabled = true;
        scale.Duration = DspCardTime;
        scale.ResetToBeginning();
        DspCard.SetActive(true);

        string sound = rarity switch
        {
            >= RarityT.PR => "GACHA_RARE_2",
            RarityT.SR => "GACHA_RARE_1",
            _ => "GACHA_RARE_0",
        };
        Common.PlaySe(sound);
    }

    /// <summary>Picks a random hint, using the chances in <see cref="RevolPatternProb"/>.</summary>
    int PickHint()
    {
        int roll = Rng.Range(0, 100);
        int sum = 0;
        for (int i = 0; i < RevolPatternProb.Length; i++)
        {
            sum += RevolPatternProb[i];
            // The roll can be 0, so the first hint is one percentage point more likely than configured. This doesn't
            // matter, because the hint has no effect on the drawn cards.
            if (sum >= roll)
                return i;
        }

        return NoHint;
    }

    void SetClosetColor(int index, ColorType color)
    {
        var materials = RevolMatArray[(int)color];
        var closet = ObjRevolCloset[index];

        // The prism closet is a separate object. The others only differ in their materials.
        if (color == ColorType.PRISM)
        {
            var prismCloset = ObjRevolCloset[^1];
            closet.SetActive(false);
            prismCloset.SetActive(true);
        }
        else
        {
            SetMeshMaterial(kx_uo.FindChildContains(closet, "_bottom", reflexive: false), materials.Bottom);
            SetMeshMaterial(kx_uo.FindChildContains(closet, "_door", reflexive: false), materials.Door);
            SetMeshMaterial(kx_uo.FindChildContains(closet, "_wall", reflexive: false), materials.Wall);
        }

        foreach (var holder in ObjRevolAdd)
            SetMeshMaterial(kx_uo.FindChildContains(holder, $"add_{index + 1}", reflexive: false), materials.Front);
    }

    static void SetTime(AnimPlayer[] players, float time)
    {
        foreach (var player in players)
            player.Time = time;
    }

    IEnumerator LoadCardTextures()
    {
        for (int i = 0; i < Data.GachaCard.Count; i++)
        {
            LoadCardTexture(i);
            yield return Wait.Seconds(0.1f);
        }
    }

    /// <summary>Returns a card's texture. If necessary, loads the textures of all cards up to this one.</summary>
    Texture LoadCardTexture(int index)
    {
        while (cardTextures.Count <= index)
        {
            var nextCard = Data.GachaCard[cardTextures.Count].Card;
            cardTextures.Add(CharacterData.Instance.GetCharaTexture(nextCard.cardId, CharacterData.CharaTexType.CARD));
        }

        return cardTextures[index];
    }
}
