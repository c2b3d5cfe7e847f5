using System.Numerics;
using net;
using static Velmira.TowerResident;

namespace Velmira;

/// <summary>
/// The reactions of the tower's residents to taps and drags, such as thanking the player or moving to another floor.
/// </summary>
public partial class TowerChara
{
    void StartLike(TowerResident resident)
    {
        const float UntilResponse = float.MaxValue;
        IsTouchBlocked = true;
        int previousBells = towerMain.Info.YagiSilver;

        PlayVoice(resident);
        resident.SetFace(FaceT.Wink);
        Stop(resident, keepFalling: false);
        resident.Timer = UntilResponse;

        if (Logined.Instance.IsLogined)
            RequestLike(resident, previousBells);
        else
            ShowThanks(resident, previousBells);
    }

    void RequestLike(TowerResident resident, int previousBells) => WebAPI.TowerLike((response, error) =>
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(() => RequestLike(resident, previousBells));
            return;
        }

        UserPrefs.Instance.WebModifyItemInfo(response.items);
        // The player may have left the tower in the meantime.
        if (towerMain != null)
            ShowThanks(resident, previousBells);
    }, resident.Info.characterId);

    void ShowThanks(TowerResident resident, int previousBells)
    {
        const float TimeUntilIdle = 0.3f;
        towerMain.Info.Refresh();

        bool isGuest = resident.Info.state == TowerResidentState.GuestCanBeLiked;
        resident.Info.state = isGuest ? TowerResidentState.GuestLiked : TowerResidentState.Liked;
        resident.Heart.SetActive(false);

        int receivedBells = towerMain.Info.YagiSilver - previousBells;
        ShowSpeechBubble(resident, receivedBells);
        resident.Timer = TimeUntilIdle;
    }

    void ShowSpeechBubble(TowerResident resident, int bells)
    {
        var line = WebMasterData.Instance.Master?.masterTowerSerif?.Find(row => row.character_id == resident.Info.characterId);
        resident.Serif.SetActive(true);
        resident.SerifText.Text = line?.message ?? "";
        resident.Point.SetActive(true);
        resident.PointText.Text = $"銀のすず +{bells}";
        resident.SpeechTimer = SerifDspTime;
    }

    void UpdateLike(TowerResident resident)
    {
        if (resident.Timer >= 0)
            return;
        resident.SetFace(FaceT.Normal);
        IsTouchBlocked = false;
        ChangeAction(resident, ActionT.Idle);
    }

    void ReactToTap(TowerResident resident)
    {
        const int FaceChangePercent = 15;
        PlayVoice(resident);
        // Do this even if the face changes, because the new face may be the normal one, which has no icon.
        SetEmotion(resident);

        bool changesFace = kx_u.Rand(0, 99) < FaceChangePercent;
        if (changesFace)
        {
            resident.SetFace(GetRandomFace());
            SetEmotion(resident);
        }

        ChangeAction(resident, ActionT.Idle);
    }

    void ShowSurprise(TowerResident resident)
    {
        Stop(resident, keepFalling: false);
        PlayVoice(resident);
        resident.SetFace(GetRandomBool() ? FaceT.Shock : FaceT.Weak);
        SetEmotion(resident);
    }

    void UpdateDrag(TowerResident resident)
    {
        if (resident.OnDrag)
            return;
        resident.SetFace(FaceT.Normal);
        ChangeAction(resident, ActionT.Idle);
    }

    /// <summary>
    /// Starts moving a resident one floor up or down. If the tower has only one floor, the resident reacts as if tapped
    /// once.
    /// </summary>
    void StartFloorChange(TowerResident resident)
    {
        int top = towerMain.Info.Floor;
        if (top < 2)
        {
            ReactToTap(resident);
            return;
        }

        ShowSurprise(resident);

        AssignFloor(resident, PickNextFloor(resident.Floor, top));
        UpdateSizes();

        resident.IsExclusive = true;
        resident.TargetHeight = GetStandingY(resident);
        // Don't block taps on the residents that this one passes.
        resident.Get<Collider>().Enabled = false;
        resident.Speed = new Vector2(0, (resident.TargetHeight - resident.Position.Y) / MoveFloorTime);
    }

    /// <summary>Returns the floor above or below, chosen at random if both exist.</summary>
    static int PickNextFloor(int floor, int top)
    {
        if (floor <= 1)
            return floor + 1;
        if (floor >= top)
            return floor - 1;
        return GetRandomBool() ? floor + 1 : floor - 1;
    }

    void UpdateFloorChange(TowerResident resident)
    {
        const float SpeedKeptOnArrival = 0.3f;
        resident.Position += resident.Speed * Clock.Delta;

        float height = resident.Position.Y;
        bool isGoingUp = resident.Speed.Y > 0;
        bool hasArrived = isGoingUp ? height >= resident.TargetHeight : height <= resident.TargetHeight;
        if (!hasArrived)
            return;

        resident.Position.Y = resident.TargetHeight;
        resident.Speed.Y *= SpeedKeptOnArrival;
        resident.Get<Collider>().Enabled = true;
        resident.SetFace(FaceT.Normal);
        ChangeAction(resident, ActionT.Idle);
    }

    static void PlayVoice(TowerResident resident)
    {
        if (CharacterPiece.Instance.HasPieceCharaName(resident.IdNum))
            kx_uo.GetSound().PlayVoice($"VO_ERASE_3_{resident.IdNum}");
    }

    /// <summary>Shows an emotion icon that matches the resident's face. The normal face has no icon.</summary>
    /// <param name="time">How long to show the icon, in seconds. Defaults to <see cref="EmotionDspTime"/>.</param>
    void SetEmotion(TowerResident resident, float? time = null)
    {
        string? sprite = resident.Face switch
        {
            FaceT.Shock => GetRandomBool() ? "TOW_Emo_02" : "TOW_Emo_05",
            FaceT.Weak => GetRandomBool() ? "TOW_Emo_01" : "TOW_Emo_04",
            FaceT.Smile => "TOW_Emo_06",
            FaceT.Wink => "TOW_Emo_03",
            _ => null,
        };
        if (sprite == null)
            return;

        resident.Emotion.Self.SetActive(true);
        resident.EmotionTimer = time ?? EmotionDspTime;
        resident.Emotion.SpriteName = sprite;
        resident.Emotion.Get<TweenScale>().Restart();
    }
}
