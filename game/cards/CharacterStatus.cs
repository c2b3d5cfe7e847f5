using System.Numerics;

namespace Velmira;

/// <summary>
/// The full-screen view of a card. Taps cycle through the stats, the profile and the image alone. Locking or unlocking
/// the card takes effect immediately and is sent to the server later.
/// </summary>
public class CharacterStatus : Component
{
    public enum Phase
    {
        STATUS, PROFILE, CHARA_ONLY,
    }

    const int ImageSize = 800;
    static readonly Vector3 ImagePosition = new(0, 90, 0);

    public bool ButtonLockEnable;
    public bool ButtonLockDraw = true;

    /// <summary>Final scale of the image when it is shown without any text.</summary>
    public float OnlyCharaScale = 1.2f;

    public float CharaScaleSpeed = 0.01f;

    /// <summary>Time that the image takes to grow to its final scale, in frames.</summary>
    public int CharaOnlyPosFrame = 30;

    public Picture TexChara;
    public SceneObject RootStatus;
    public SceneObject RootProfile;
    public Label LabelName;
    public Label LabelProfile;
    public Label LabelCostume;
    public Label LabelCostumeInfo;

    /// <summary>Closed lock, shown while the card is locked. A tap unlocks the card.</summary>
    public Button ButtonLock;

    public Button ButtonUnlock;

    CharacterWindow m_window;
    kx_SystemInputFlick m_flick;
    CharacterCardData m_chara;
    readonly List<CharacterCardData> m_list_favorite = [];
    bool m_favorite_rec;
    bool m_init;
    Phase m_phase;
    bool m_chara_scaling;
    float m_chara_move_speed;
    Vector3 statusPosition;
    int m_wait_frame;
    Action? m_callback_left;
    Action? m_callback_right;

    public CharacterWindow Window => m_window;

    public CharacterCardData Chara => m_chara;

    /// <summary>Cards whose lock has changed. Sent to the server when the player leaves the screen.</summary>
    public List<CharacterCardData> ListFavorite => m_list_favorite;

    public void Init()
    {
        if (m_init)
            return;

        m_init = true;
        m_window = Get<CharacterWindow>();
        m_flick = Get<kx_SystemInputFlick>();
        statusPosition = m_window.ObjStatusWindow.Position;
        ButtonLock.Enabled = ButtonUnlock.Enabled = ButtonLockEnable;
        m_window.SetCharaCallback(OpenProfile);
    }

    public void Setup(CharacterCardData chara)
    {
        Init();
        m_window.Setup(chara, CharacterData.CharaTexType.CARD);
        LabelName.Text = chara.Name;
        LabelProfile.Text = chara.Profile;
        LabelCostume.Text = "コーデ";
        LabelCostumeInfo.Text = chara.Costume;
        m_chara = chara;

        CharacterData.Instance.UnloadTexture(TexChara.Texture);
        TexChara.Texture = chara.LoadTexWhole();
        ResetImage();

        m_favorite_rec = chara.Favorite;
        SetupLock(chara.Favorite);

        ShowStatus();
        Common.PlaySe("SE_OPEN");
    }

    /// <summary>Opens the view and closes the header and footer.</summary>
    public void Open(CharacterCardData chara)
    {
        Self.SetActive(true);
        Setup(chara);
        Bars.Close();
    }

    public void Close()
    {
        Self.SetActive(false);
        Bars.Open();
    }

    public void SlideToCard(CharacterCardData chara, bool fromRight) => m_window.SlideTo(() => Setup(chara), fromRight);

    /// <summary>
    /// Locks or unlocks the card and shows the matching button. Views without lock buttons don't change the card.
    /// </summary>
    public void SetupLock(bool is_lock)
    {
        if (ButtonLockDraw)
            m_chara.Favorite = is_lock;
        ButtonLock.Self.SetActive(ButtonLockDraw && is_lock);
        // If the player can't change locks here, show only the closed lock. The open lock would look like a button.
        ButtonUnlock.Self.SetActive(ButtonLockDraw && ButtonLockEnable && !is_lock);
    }

    public void PushLock() => PushLock(is_lock: true);

    public void PushUnlock() => PushLock(is_lock: false);

    /// <summary>
    /// Adds the card to <see cref="ListFavorite"/> if the player has locked or unlocked it in this view.
    /// </summary>
    public void CheckFavorite()
    {
        if (m_chara != null && m_chara.Favorite != m_favorite_rec && !m_list_favorite.Contains(m_chara))
            m_list_favorite.Add(m_chara);
    }

    public List<long> GetWebFavoriteOn() => [.. m_list_favorite.Where(static chara => chara.Favorite).Select(static chara => chara.Id)];

    public List<long> GetWebFavoriteOff() => [.. m_list_favorite.Where(static chara => !chara.Favorite).Select(static chara => chara.Id)];

    public void SetSlideCallback(Action left, Action right)
    {
        m_callback_left = left;
        m_callback_right = right;
    }

    public void OpenProfile()
    {
        if (m_phase != Phase.STATUS)
            return;

        TexChara.Enabled = true;
        RootStatus.SetActive(false);
        RootProfile.SetActive(true);
        ChangePhase(Phase.PROFILE);
    }

    /// <summary>Hides the profile and enlarges the image to fill the screen.</summary>
    public void CloseProfile()
    {
        const float OffScreenX = 1000;
        RootProfile.SetActive(false);
        m_window.TexChara.Enabled = false;
        m_window.ObjStatusWindow.Position = statusPosition with { X = OffScreenX };

        m_chara_scaling = true;
        CharaScaleSpeed = (OnlyCharaScale - 1) / CharaOnlyPosFrame;
        m_chara_move_speed = Math.Abs(TexChara.Self.Position.Y) / CharaOnlyPosFrame;
        ChangePhase(Phase.CHARA_ONLY);
    }

    /// <summary>Enlarges the image by one step.</summary>
    public void UpdateCharaScale() => EnlargeImage(kx_ManageFps.GetPassedFrame());

    public void ReturnStatus()
    {
        ResetImage();
        ShowStatus();
        ChangePhase(Phase.STATUS);
    }

    protected override void OnCreate() => Init();

    protected override void OnFrame()
    {
        if (!m_chara_scaling)
            return;

        var image = TexChara.Self;
        float step = kx_uo.GetUpdateFrame();
        EnlargeImage(step);
        float y = MoveTowardZero(image.Position.Y, m_chara_move_speed * step);
        image.Position = image.Position with { Y = y };

        m_chara_scaling = image.Scale.X < OnlyCharaScale || y != 0;
    }

    protected override void OnLateFrame()
    {
        var mover = TexChara.Get<kx_ObjectMove>();
        bool isImageMoving = m_chara_scaling || (mover != null && mover.IsBusy());
        if (m_chara == null || isImageMoving)
            return;

        if (m_wait_frame > 0)
        {
            m_wait_frame--;
            return;
        }

        switch (m_phase)
        {
            case Phase.STATUS when m_flick != null && m_flick.IsFlick():
                Slide(m_flick.GetDir());
                break;
            case Phase.PROFILE when ScreenMain.IsScreenTapped:
                CloseProfile();
                break;
            case Phase.CHARA_ONLY when ScreenMain.IsScreenTapped:
                ReturnStatus();
                break;
        }
    }

    protected override void OnEnd() => m_list_favorite.Clear();

    static float MoveTowardZero(float position, float distance) =>
        position > 0 ? Math.Max(position - distance, 0) : Math.Min(position + distance, 0);

    void EnlargeImage(float frames)
    {
        float scale = Math.Min(TexChara.Self.Scale.X + CharaScaleSpeed * frames, OnlyCharaScale);
        TexChara.Self.Scale = new Vector3(scale, scale, 1);
    }

    void Slide(kx_SystemInput.TouchDir dir)
    {
        if (dir == kx_SystemInput.TouchDir.LEFT)
            m_callback_left?.Invoke();
        else if (dir == kx_SystemInput.TouchDir.RIGHT)
            m_callback_right?.Invoke();
    }

    void PushLock(bool is_lock)
    {
        SetupLock(is_lock);
        Common.PlaySe("SE_TAP");
    }

    /// <summary>Changes the phase. Ignores input for one frame so that the same tap doesn't change it again.</summary>
    void ChangePhase(Phase phase)
    {
        m_phase = phase;
        m_wait_frame = 1;
        Common.PlaySe("SE_TAP");
    }

    /// <summary>Shows the stats, or the profile if this is a material card, which has no stats.</summary>
    void ShowStatus()
    {
        m_phase = Phase.STATUS;
        m_chara_scaling = false;

        TexChara.Enabled = false;
        TexChara.Self.Scale = Vector3.One;
        m_window.TexChara.Enabled = true;
        m_window.ObjStatusWindow.Position = statusPosition;

        RootStatus.SetActive(true);
        m_window.ObjStatusWindow.SetActive(!m_chara.SynthesisOnly);
        RootProfile.SetActive(m_chara.SynthesisOnly);
    }

    void ResetImage()
    {
        TexChara.Self.Position = ImagePosition;
        if (TexChara.Texture != null)
            Common.SetTrimmingTexture(TexChara.Self, TexChara, TexChara.Texture, ImageSize, m_chara.UniquePosX, m_chara.UniquePosY);
    }
}
