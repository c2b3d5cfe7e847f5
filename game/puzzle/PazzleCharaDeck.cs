using System.Numerics;

namespace Velmira;

/// <summary>
/// The three idols on stage. Erased pieces charge their skills. Tapping a fully charged idol uses her skill.
/// </summary>
public class PazzleCharaDeck : Component
{
    public const float CHARGE_MAX = 100;

    const int IdolTextureSize = 450;

    /// <summary>The idols, by position in the team.</summary>
    public PazzleDeckIdol[] ObjectDeckArray = [];

    public SceneObject RootBg, RootBgFever, RootBgFeverEarly;
    public SceneObject[] FeverOffArray = [];

    /// <summary>Charge that each idol receives per erased piece.</summary>
    public float AddChargeBase = 1.5f;

    /// <summary>
    /// Maximum charge that an idol receives per chain, before her <see cref="PazzleCharaData.ChargeRate"/> is applied.
    /// </summary>
    public float AddChargeLimit = 30;

    List<PazzleCharaData> members = [];
    readonly List<Picture> idolPictures = [];

    /// <summary>ID of each idol's most recent use of her skill, counted from 1. 0 if she hasn't used it.</summary>
    readonly int[] lastUseIds = new int[PazzleData.CHARA_COUNT];

    /// <summary>
    /// For each idol, the IDs of her skill uses that are still in effect. With random skills, an earlier use can last
    /// longer than a later one.
    /// </summary>
    readonly HashSet<int>[] activeEffects = [[], [], []];

    kx_SystemSound sound;
    PazzleTime time;
    PazzleData data;
    PazzleBlockRoot board;
    PazzlePause pause;
    PazzleCutin cutin;
    PazzleSkill skills;

    /// <summary>Number of stage dramas played in this stage.</summary>
    public int MakingCount { get; private set; }

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        time = SceneObject.Find<PazzleTime>();
        data = SceneObject.Find<PazzleData>();
        board = SceneObject.Find<PazzleBlockRoot>();
        pause = SceneObject.Find<PazzlePause>();
        cutin = SceneObject.Find<PazzleCutin>();
        skills = PazzleSkill.Instance;
    }

    protected override void OnStart()
    {
        skills.SetupPazzle();
        members = data.CharaData;
        for (int i = 0; i < ObjectDeckArray.Length && i < members.Count; i++)
            SetupMember(members[i], i);

        var drama = skills.GetSlotData(PazzleSkill.SkillSlotNum.MAKING);
        cutin.SetupMaking(members, drama?.Id ?? 0);
    }

    /// <summary>Charges all idols after pieces have been erased.</summary>
    /// <param name="type">Unused.</param>
    public void EraseBlockAddCharge(int cnt, PazzleBlock.BlockType type, bool is_fever)
    {
        if (time.IsStop() || is_fever)
            return;

        for (int i = 0; i < members.Count; i++)
        {
            float charge = cnt * AddChargeBase;

            int favoredSlot = Array.IndexOf(PazzleData.Charm, (int)members[i].Charm);
            if (favoredSlot >= 0)
                charge = charge * PazzleData.CharmChargeRate[favoredSlot] / PazzleData.NeutralRate;

            AddCharge(i, Math.Min(charge, AddChargeLimit));
        }
    }

    public void AddCharge(int num, float val)
    {
        var chara = GetData(num);
        if (chara == null || chara.Charge >= CHARGE_MAX)
            return;

        chara.Charge = kx_u.Clamp(chara.Charge + chara.ChargeRate * val, 0, CHARGE_MAX);
        ObjectDeckArray[num].Gauge.SetValue((int)chara.Charge);
        ObjectDeckArray[num].GaugeAnim.Play();
        SetChargeButton(num);
    }

    /// <summary>Charges all idols.</summary>
    public void AddCharge(float val)
    {
        for (int i = 0; i < members.Count; i++)
            AddCharge(i, val);
    }

    /// <summary>Adds charge to the idol who has the least.</summary>
    public void AddChargeMin(float val) => AddCharge(GetChargeMinNum(), val);

    public int GetChargeMinNum() => members.MinBy(static chara => chara.Charge)?.Num ?? 0;

    public bool CheckChargeFull(int num) => GetData(num) is { Charge: CHARGE_MAX } && ObjectDeckArray[num].Gauge.GetRate() >= 1;

    /// <summary>Updates the display of an idol's skill. Returns whether it is ready.</summary>
    public bool SetChargeButton(int num)
    {
        bool full = CheckChargeFull(num);
        ObjectDeckArray[num].Full.SetActive(full);
        ObjectDeckArray[num].SkillName.Self.SetActive(full);

        // If the skill is ready again while an earlier use is still in effect, only show that it is ready.
        SetSkillActive(num, !full && activeEffects[num].Count > 0);
        return full;
    }

    /// <summary>Called when an idol is tapped. Uses her skill if it is ready.</summary>
    public void PushDeckChara(SceneObject button)
    {
        int slot = Array.IndexOf(ObjectDeckArray, button.Get<PazzleDeckIdol>());
        bool isBusy = pause.IsPause() || board.IsTouchBlock() || !CanUseSkill();
        if (slot < 0 || isBusy || !CheckChargeFull(slot))
            return;

        int useId = CreateUseId(slot);
        var type = skills.UseSkill((PazzleSkill.SkillSlotNum)slot, () => OnSkillEnd(slot, useId));
        if (type != PazzleSkill.SkillType.NONE)
            ResetCharge(slot, type);
    }

    int CreateUseId(int slot)
    {
        lastUseIds[slot]++;
        return lastUseIds[slot];
    }

    /// <summary>Called when the stage-drama piece on the board is tapped.</summary>
    public void PushMaking()
    {
        if (!CanUseSkill())
            return;
        var type = skills.UseSkill(PazzleSkill.SkillSlotNum.MAKING, func: null);
        if (type != PazzleSkill.SkillType.NONE)
            MakingCount++;
    }

    /// <summary>
    /// Empties an idol's gauge after she has used her skill. If the effect lasts, shows that the skill is active.
    /// </summary>
    public void ResetCharge(int num, PazzleSkill.SkillType type)
    {
        if (GetData(num) is not { } chara)
            return;

        chara.Charge = 0;
        ObjectDeckArray[num].Gauge.SetValue(0);
        if (PazzleSkill.HasLastingEffect(type))
            activeEffects[num].Add(lastUseIds[num]);
        SetChargeButton(num);
    }

    /// <summary>Shows whether an idol's skill is in effect.</summary>
    public void SetSkillActive(int num, bool active)
    {
        if (num < ObjectDeckArray.Length)
            ObjectDeckArray[num].SkillOn.SetActive(active);
    }

    public void DisableSkill0() => SetSkillActive(0, false);

    public void DisableSkill1() => SetSkillActive(1, false);

    public void DisableSkill2() => SetSkillActive(2, false);

    void OnSkillEnd(int slot, int useId)
    {
        activeEffects[slot].Remove(useId);
        SetChargeButton(slot);
    }

    /// <summary>Returns the team's piece bonus for a character, in percent.</summary>
    public int GetCharaBonusRate(int chara_type)
    {
        if (chara_type < 0)
            return 0;

        foreach (var pieceBonus in PazzleData.FriendPiece)
        {
            if (pieceBonus.PieceId == chara_type)
                return pieceBonus.Level;
        }

        return 0;
    }

    /// <summary>Switches between the normal background and the one for fevers.</summary>
    public void SetBgActive(bool is_fever)
    {
        RootBg.SetActive(!is_fever);
        PazzleBg.FadeBackground(RootBgFever, is_fever);
        if (is_fever)
            RootBgFeverEarly.SetActive(false);
        foreach (var item in FeverOffArray)
            item.SetActive(!is_fever);
    }

    public Texture? GetWholeTexture(int idx) => idx < idolPictures.Count ? idolPictures[idx].Texture : null;

    public PazzleCharaData? GetData(int num) => num < members.Count ? members[num] : null;

    public void Release()
    {
        foreach (var picture in idolPictures)
        {
            CharacterData.Instance.UnloadTexture(picture.Texture);
            picture.Texture = null;
        }
    }

    void SetupMember(PazzleCharaData chara, int slot)
    {
        var idol = ObjectDeckArray[slot];
        ShowPicture(idol, chara);
        idol.Gauge.Setup((int)CHARGE_MAX, (int)chara.Charge);
        idol.Gauge.SetMaxCallback(_ => OnGaugeFull(slot));

        var skill = skills.GetSlotData((PazzleSkill.SkillSlotNum)slot);
        int chargePercent = skill?.ChargeRate ?? 100;
        chara.ChargeRate = Math.Max(chargePercent / 100f, 0.01f);
        idol.SkillName.Text = skill?.Name ?? "";
        idol.Plate.SpriteName = $"PZL_info_charm_bg{(int)chara.Charm:00}";
    }

    /// <summary>Shows the card's image at the position and scale that are defined for the card.</summary>
    void ShowPicture(PazzleDeckIdol idol, PazzleCharaData chara)
    {
        var texture = CharacterData.Instance.GetCharaTexture(chara.CardId, CharacterData.CharaTexType.WHOLE);
        Common.SetTrimmingTexture(holder: null, idol.Picture, texture, IdolTextureSize, offset_x: 0, offset_y: 0);
        idolPictures.Add(idol.Picture);

        float trimOffset = (IdolTextureSize - idol.Picture.Height) * 0.5f;
        float cardOffset = chara.UniquePosY * ((float)IdolTextureSize / Common.CHAR_ORIGIN_SIZE);
        idol.Holder.Position += new Vector3(0, trimOffset + cardOffset, 0);
        idol.Holder.Scale = idol.Holder.Scale with { X = chara.UniqueScaling, Y = chara.UniqueScaling };
    }

    void OnGaugeFull(int slot)
    {
        if (SetChargeButton(slot) && sound != null)
            sound.PlayVoice($"VO_SKILL_MAX_{slot}");
    }

    bool CanUseSkill() => time.IsRunningOutsideFever && !board.IsAutoErasePlay();
}
