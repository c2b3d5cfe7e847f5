using System.Numerics;
using net;
using static Velmira.TowerResident;

namespace Velmira;

/// <summary>
/// The reactions of the tower's residents to taps and drags, such as thanking the player or moving to another floor.
/// </summary>
public partial class TowerChara
{
    void SendHeart(TowerResident chara)
    {
        towerMain.ExitScene = true;
        int before = towerMain.Info.YagiSilver;
        PlayVoice(chara);
        chara.SetFace(FaceT.Wink);
        Stop(chara, keepFalling: false);
        chara.Timer = float.MaxValue;
        if (Logined.Instance.IsLogined)
            Send();
        else
            Thank();

        void Send() => WebAPI.TowerLike((response, error) =>
        {
            if (error != 0)
            {
                WebApiErrorDialogCommand.Instance.SetResendAction(Send);
                return;
            }
            UserPrefs.Instance.WebModifyItemInfo(response.items);
            // The player may have left the tower in the meantime.
            if (towerMain != null)
                Thank();
        }, chara.Info.characterId);

        void Thank()
        {
            towerMain.Info.Refresh();
            chara.Info.state++;
            chara.Heart.SetActive(false);
            ShowSpeechBubble(chara, towerMain.Info.YagiSilver - before);
            chara.Timer = 0.3f;
        }
    }

    void ShowSpeechBubble(TowerResident chara, int points)
    {
        chara.Serif.SetActive(true);
        chara.SerifText.Text =
            WebMasterData.Instance.Master?.masterTowerSerif?.Find(row => row.character_id == chara.Info.characterId)?.message ?? "";
        chara.Point.SetActive(true);
        chara.PointText.Text = $"銀のすず +{points}";
        chara.SerifTimer = SerifDspTime;
    }

    void UpdateHeart(TowerResident chara)
    {
        if (chara.Timer >= 0)
            return;
        chara.SetFace(FaceT.Normal);
        towerMain.ExitScene = false;
        ChangeAction(chara, ActionT.Idle);
    }

    void ReactToTap(TowerResident chara)
    {
        PlayVoice(chara);
        SetEmotion(chara, 0);
        if (kx_u.Rand(0, 99) < 15)
        {
            chara.SetFace((FaceT)kx_u.Rand((int)FaceT.Normal, (int)FaceT.Smile));
            SetEmotion(chara, 0);
        }
        ChangeAction(chara, ActionT.Idle);
    }

    void ShowSurprise(TowerResident chara)
    {
        Stop(chara, keepFalling: false);
        PlayVoice(chara);
        chara.SetFace(RandomBool ? FaceT.Shock : FaceT.Weak);
        SetEmotion(chara, 0);
    }

    void UpdateDrag(TowerResident chara)
    {
        if (chara.OnDrag)
            return;
        chara.SetFace(FaceT.Normal);
        ChangeAction(chara, ActionT.Idle);
    }

    /// <summary>Starts moving to the next floor up or down. If there is none, reacts to a normal tap instead.</summary>
    void StartFloorChange(TowerResident chara)
    {
        int top = towerMain.Info.Floor;
        if (top < 2)
        {
            ReactToTap(chara);
            return;
        }
        ShowSurprise(chara);
        bool up = chara.Floor < 2 || (chara.Floor < top && RandomBool);
        MoveToFloor(chara, chara.Floor + (up ? 1 : -1));
        UpdateSizes();
        (chara.IsExclusive, chara.Limit) = (true, GetStandingHeight(chara));
        // Don't block taps on the residents that this one passes.
        chara.Get<Collider>().Enabled = false;
        chara.Speed = new Vector2(0, (chara.Limit - chara.Position.Y) / MoveFloorTime);
    }

    void UpdateFloorChange(TowerResident chara)
    {
        chara.Position += chara.Speed * Clock.Delta;
        if (chara.Speed.Y > 0 ? chara.Position.Y < chara.Limit : chara.Position.Y > chara.Limit)
            return;
        (chara.Position.Y, chara.Speed.Y) = (chara.Limit, chara.Speed.Y * 0.3f);
        chara.Get<Collider>().Enabled = true;
        chara.SetFace(FaceT.Normal);
        ChangeAction(chara, ActionT.Idle);
    }

    static void PlayVoice(TowerResident chara)
    {
        if (CharacterPiece.Instance.HasPieceCharaName(chara.IdNum))
            kx_uo.GetSound().PlayVoice($"VO_ERASE_3_{chara.IdNum}");
    }

    /// <param name="time">How long to show the emotion, in seconds; 0 for the default.</param>
    void SetEmotion(TowerResident chara, float time)
    {
        int emotion = chara.Face switch
        {
            FaceT.Shock => RandomBool ? 2 : 5,
            FaceT.Weak => RandomBool ? 1 : 4,
            FaceT.Smile => 6,
            FaceT.Wink => 3,
            _ => 0,
        };
        if (emotion == 0)
            return;
        chara.Emotion.Self.SetActive(true);
        chara.EmotionTimer = time == 0 ? EmotionDspTime : time;
        chara.Emotion.SpriteName = emotionSprites[emotion - 1];
        chara.Emotion.Get<TweenScale>().Restart();
    }

    static readonly string[] emotionSprites = [.. Enumerable.Range(1, 6).Select(static i => $"TOW_Emo_{i:00}")];
}
