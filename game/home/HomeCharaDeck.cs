using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// The idols of the main team on the home screen, shown together or one at a time. HomeCharaDeck.Serif.cs handles what
/// they say.
/// </summary>
public partial class HomeCharaDeck : Component
{
    /// <summary>Position and scale of an idol, before the adjustments defined by her card.</summary>
    public class PutPlaceT
    {
        public Vector3 Pos;
        public float Scale = 1;

        /// <summary>Duration of a move to this place, in seconds. The same for all places in the scene file.</summary>
        public float Time;
    }

    public enum PlaceT
    {
        Center,
        Left,
        Right,
        Max,
    }

    public enum ViewModeT
    {
        Team,
        Solo,
    }

    public enum ZoomModeT
    {
        Down,
        Up,
    }

    public enum SlideT
    {
        Left,
        Right,
    }

    /// <summary>Scales in the master data are in thousandths.</summary>
    const float ScaleUnit = 1000;

    // Flicks must start between these heights, given as fractions of the screen height. The zoomed view has no such
    // limit.
    const float MinFlickHeight = 0.3f, MaxFlickHeight = 0.85f;

    /// <summary>Pause between the solo view and the team view, in seconds.</summary>
    const float PauseAfterFade = 0.1f;

    /// <summary>Contains one idol per slot.</summary>
    public SceneObject CharaDeck;

    public Picture[] Pictures = [];

    public float CharaAlphaTime = 0.2f;

    // Buttons that switch between the solo view and the team view.
    public SceneObject ViewObj, ViewSolo, ViewTeam;

    // Buttons that zoom in and out.
    public SceneObject ZoomObj, ZoomIn, ZoomOut;

    public SceneObject SlideArrowObj;

    /// <summary>Where the idol in each slot moves to when the solo view opens.</summary>
    public PutPlaceT[] ToSoloPlace = [];

    /// <summary>Places in the solo view, in the order of <see cref="PlaceT"/>.</summary>
    public PutPlaceT[] SoloPlace = [];

    /// <summary>Places in the zoomed view, in the order of <see cref="PlaceT"/>.</summary>
    public PutPlaceT[] SoloZoomUpPlace = [];

    readonly List<Texture> textures = [];

    HomeData Data;
    HomeEvent Event;
    HomeMenu Menu;
    HomeZoomButton ZoomButton;
    HomeOtherButton OtherButton;
    HomeInputFlick InputFlick;
    AudioSource VoiceAudio;
    ViewModeT ViewMode;
    ZoomModeT ZoomMode;

    /// <summary>Slot of the idol in the center.</summary>
    int CenterChara;

    PutPlaceT[] CurrentPlaces => ZoomMode == ZoomModeT.Up ? SoloZoomUpPlace : SoloPlace;

    public void Init()
    {
        Data.MakeCharaDeck();
        CharaDeck.SetActive(Data.IsCharaDeckOk);
        if (Data.IsCharaDeckOk)
        {
            SetCharaImage();
            SetCharaTeamPos();
        }

        InitSerif();
        SetViewZoomObj();
    }

    public void OnClickViewSolo()
    {
        Common.PlaySe("SE_TAP");
        for (int slot = 0; slot < HomeData.CharaDeckMemberMax; slot++)
            Move(slot, ToSoloPlace[slot], ToSoloPlace[slot].Time);
        RunTransition(ToSoloPlace[0].Time, () => SetView(ViewModeT.Solo, ZoomModeT.Down));
    }

    public void OnClickViewTeam()
    {
        Common.PlaySe("SE_TAP");
        foreach (var idol in CharaDeck.Children)
            idol.Fade(from: 1, to: 0, CharaAlphaTime);

        RunTransition(CharaAlphaTime + PauseAfterFade, () =>
        {
            SetCharaTeamPos();
            SetView(ViewModeT.Team, ZoomModeT.Down);
        });
    }

    public void OnClickZoomUp()
    {
        Common.PlaySe("SE_TAP");

        var place = SoloZoomUpPlace[(int)PlaceT.Center];
        Move(CenterChara, place, place.Time);
        SlidePanelsOut();
        SetPanelsTouchable(false);

        RunTransition(place.Time, () =>
        {
            SetView(ViewModeT.Solo, ZoomModeT.Up);
            ZoomButton.StartDsp();
        });
    }

    public void OnClickZoomDown()
    {
        Common.PlaySe("SE_CANCEL");

        var place = SoloPlace[(int)PlaceT.Center];
        Move(CenterChara, place, place.Time);
        SlidePanelsIn();

        // Zooming out disables the buttons for as long as zooming in.
        float zoomInTime = SoloZoomUpPlace[(int)PlaceT.Center].Time;
        RunTransition(zoomInTime, () =>
        {
            ZoomButton.StopDsp();
            SetView(ViewModeT.Solo, ZoomModeT.Down);
            SetPanelsTouchable(true);
        });
    }

    public void OnClickSlideLeft() => MoveCharaSlide(SlideT.Left);

    public void OnClickSlideRight() => MoveCharaSlide(SlideT.Right);

    protected override void OnCreate()
    {
        Data = Get<HomeData>();
        Event = Get<HomeEvent>();
        Menu = Get<HomeMenu>();
        ZoomButton = Get<HomeZoomButton>();
        OtherButton = Get<HomeOtherButton>();
        InputFlick = Get<HomeInputFlick>();
        VoiceAudio = Get<AudioSource>();
    }

    protected override void OnFrame()
    {
        UpdateSpeechTimer();
        ChkFlick();
    }

    protected override void OnEnd() => textures.ForEach(CharacterData.Instance.UnloadTexture);

    // Idols

    void SetCharaImage()
    {
        for (int slot = 0; slot < HomeData.CharaDeckMemberMax; slot++)
        {
            bool hasIdol = Data.CharaDeck[slot].UId != 0;
            CharaDeck.Child(slot).SetActive(hasIdol);
            if (!hasIdol)
                continue;

            var texture = CharacterData.Instance.GetCharaTexture(Data.CharaDeck[slot].CardId, CharacterData.CharaTexType.WHOLE);
            textures.Add(texture);

            Common.SetTrimmingTexture(holder: null, Pictures[slot], texture, Common.CHAR_ORIGIN_SIZE, offset_x: 0, offset_y: 0);
        }
    }

    /// <summary>Places the idols for the team view. The leader's card defines their positions.</summary>
    void SetCharaTeamPos()
    {
        CenterChara = 0;
        var layout = Data.CharaDeck[0].CardInfo;
        PlaceIdol(PlaceT.Center, layout.center_position_x, layout.center_position_y, layout.center_scaling);
        PlaceIdol(PlaceT.Left, layout.left_position_x, layout.left_position_y, layout.left_scaling);
        PlaceIdol(PlaceT.Right, layout.right_position_x, layout.right_position_y, layout.right_scaling);
    }

    void PlaceIdol(PlaceT place, float x, float y, float scale)
    {
        var idol = CharaDeck.Child((int)place);
        idol.Get<TweenPosition>().Enabled = false;
        idol.Get<TweenScale>().Enabled = false;

        var target = new PutPlaceT { Pos = new(x, y, 0), Scale = scale / ScaleUnit };
        (idol.Position, idol.Scale) = GetTransform((int)place, target);
        idol.Fade(from: 0, to: 1, CharaAlphaTime);
    }

    void Move(int slot, PutPlaceT place, float seconds)
    {
        var (position, scale) = GetTransform(slot, place);
        CharaDeck.Child(slot).MoveTo(position, seconds);
        CharaDeck.Child(slot).ScaleTo(scale, seconds);
    }

    /// <summary>Returns the place's position and scale, adjusted for the idol in the given slot.</summary>
    (Vector3 Position, Vector3 Scale) GetTransform(int slot, PutPlaceT place)
    {
        var card = Data.CharaDeck[slot].CardInfo;
        float scale = place.Scale * card.unique_scaling / ScaleUnit;
        var offset = new Vector3(scale * card.unique_position_x, scale * card.unique_position_y, 0);
        return (place.Pos + offset, new Vector3(scale));
    }

    // Views

    /// <summary>Moves the centered idol off the screen, and the next idol in from the opposite side.</summary>
    void MoveCharaSlide(SlideT direction)
    {
        Common.PlaySe("SE_NEXT");

        var exitSide = direction == SlideT.Left ? PlaceT.Left : PlaceT.Right;
        var entrySide = direction == SlideT.Left ? PlaceT.Right : PlaceT.Left;
        var centerPlace = CurrentPlaces[(int)PlaceT.Center];
        var exitPlace = CurrentPlaces[(int)exitSide];
        var entryPlace = CurrentPlaces[(int)entrySide];

        // Unlike other moves, both of these take the time of the place where they start.
        Move(CenterChara, exitPlace, centerPlace.Time);

        int nextSlot = GetCharaSidePlace(entrySide);
        var nextIdol = CharaDeck.Child(nextSlot);
        (nextIdol.Position, nextIdol.Scale) = GetTransform(nextSlot, entryPlace);
        Move(nextSlot, centerPlace, entryPlace.Time);
        CenterChara = nextSlot;

        RunTransition(centerPlace.Time);
    }

    /// <summary>Returns the slot of the idol on the given side of the centered idol.</summary>
    int GetCharaSidePlace(PlaceT side)
    {
        const int SlotCount = HomeData.CharaDeckMemberMax;
        // The slots form a circle in the order center, left, right.
        int step = side == PlaceT.Left ? 1 : -1;
        int slot = CenterChara;

        do
        {
            slot = (slot + step + SlotCount) % SlotCount;
        }
        while (Data.CharaDeck[slot].UId == 0);

        return slot;
    }

    /// <summary>Disables buttons and flicks while the idols move, then runs the callback.</summary>
    void RunTransition(float seconds, Action? onEnd = null)
    {
        DeleteSerif();
        InputFlick.SetEnable(false);
        SetButtonsEnable(false);
        StartRoutine(WaitForTransition(seconds, onEnd));
    }

    IEnumerator WaitForTransition(float seconds, Action? onEnd)
    {
        yield return Wait.Seconds(seconds);
        onEnd?.Invoke();
        InputFlick.SetEnable(ViewMode == ViewModeT.Solo);
        SetButtonsEnable(true);
    }

    void SetView(ViewModeT view, ZoomModeT zoom)
    {
        ViewMode = view;
        ZoomMode = zoom;
        SetViewZoomObj();
    }

    void SetViewZoomObj()
    {
        bool isSolo = ViewMode == ViewModeT.Solo;
        bool isZoomed = ZoomMode == ZoomModeT.Up;
        bool canSwitchToSolo = !isSolo;
        bool canSwitchToTeam = isSolo && !isZoomed;

        ViewObj.SetActive(Data.IsCharaDeckOk);
        ViewSolo.SetActive(canSwitchToSolo);
        ViewTeam.SetActive(canSwitchToTeam);

        ZoomObj.SetActive(Data.IsCharaDeckOk);
        ZoomIn.SetActive(isSolo && !isZoomed);
        ZoomOut.SetActive(isSolo && isZoomed);
        SlideArrowObj.SetActive(isSolo && Data.CharaDeckMemberCnt > 1);
    }

    void SetButtonsEnable(bool enable)
    {
        ZoomButton.SetButtonEnable(enable);
        ViewObj.SetTouchable(enable);
        SlideArrowObj.SetTouchable(enable);
    }

    void SlidePanelsOut()
    {
        Event.SlideOut();
        Menu.SlideOut();
        OtherButton.SlideOut();
        Header.Instance.SlideOut();
        Footer.Instance.SlideOut();
    }

    void SlidePanelsIn()
    {
        Event.SlideIn();
        Menu.SlideIn();
        OtherButton.SlideIn();
        Header.Instance.SlideIn();
        Footer.Instance.SlideIn();
    }

    void SetPanelsTouchable(bool enable)
    {
        Event.SetBannerColliderEnable(enable);
        Menu.SetBannerColliderEnable(enable);
        OtherButton.SetBannerColliderEnable(enable);
        Bars.SetButtonEnable(enable);
    }

    void ChkFlick()
    {
        if (ViewMode != ViewModeT.Solo || !InputFlick.IsFlick())
            return;

        float height = InputFlick.GetFlickStartPos().Y / Screen.Height;
        bool isOverButtons = height is < MinFlickHeight or > MaxFlickHeight;
        if (ZoomMode == ZoomModeT.Down && isOverButtons)
            return;

        switch (InputFlick.GetFlickDir())
        {
            case HomeInputFlick.DirT.Left:
                OnClickSlideLeft();
                break;
            case HomeInputFlick.DirT.Right:
                OnClickSlideRight();
                break;
        }
    }
}
