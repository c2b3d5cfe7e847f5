using System.Numerics;

namespace Velmira;

/// <summary>The three idols on the stage. Erased pieces charge them; a full one fires her skill when she is tapped.</summary>
public class PazzleCharaDeck : Component
{
    public const float CHARGE_MAX = 100;

    const int IdolTextureSize = 450;

    /// <summary>By their places in the team.</summary>
    public PazzleDeckIdol[] ObjectDeckArray = [];

    public SceneObject RootBg, RootBgFever, RootBgFeverEarly;
    public SceneObject[] FeverOffArray = [];

    /// <summary>For each erased piece.</summary>
    public float AddChargeBase = 1.5f;

    /// <summary>The most that one erase adds to a member, before her own rate.</summary>
    public float AddChargeLimit = 30;

    List<PazzleCharaData> members = [];
    readonly List<Picture> idolTextures = [];

    /// <summary>The last skill of each member, by its number on this stage.</summary>
    readonly int[] lastUseNumbers = new int[PazzleData.CHARA_COUNT];

    /// <summary>Those that still work: a drawn skill may outlast the next one.</summary>
    readonly HashSet<int>[] activeUses = [[], [], []];

    int dramaCount;
    kx_SystemSound sound;
    PazzleTime time;
    PazzleData data;
    PazzleBlockRoot board;
    PazzlePause pause;
    PazzleCutin cutin;
    PazzleSkill skills;

    /// <summary>Stage dramas fired on this stage.</summary>
    public int MakingCount => dramaCount;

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
        cutin.SetupMaking(members, skills.GetSlotData(PazzleSkill.SkillSlotNum.MAKING)?.Id ?? 0);
    }

    public void EraseBlockAddCharge(int cnt, PazzleBlock.BlockType type, bool is_fever)
    {
        if (time.IsStop() || is_fever)
            return;
        for (int i = 0; i < members.Count; i++)
        {
            float charge = cnt * AddChargeBase;
            int charm = Array.IndexOf(PazzleData.Charm, (int)members[i].Charm);
            if (charm >= 0)
                charge = charge * PazzleData.CharmChargeRate[charm] / 1000;
            AddCharge(i, Math.Min(charge, AddChargeLimit));
        }
    }

    public void AddCharge(int num, float val)
    {
        if (GetData(num) is not { Charge: < CHARGE_MAX } chara)
            return;
        chara.Charge = kx_u.Clamp(chara.Charge + chara.ChargeRate * val, 0, CHARGE_MAX);
        ObjectDeckArray[num].Gauge.SetValue((int)chara.Charge);
        ObjectDeckArray[num].GaugeAnim.Play();
        SetChargeButton(num);
    }

    /// <summary>To every member.</summary>
    public void AddCharge(float val)
    {
        for (int i = 0; i < members.Count; i++)
            AddCharge(i, val);
    }

    /// <summary>To the member with the least.</summary>
    public void AddChargeMin(float val) => AddCharge(GetChargeMinNum(), val);

    /// <summary>The first of the members with the least charge.</summary>
    public int GetChargeMinNum() => members.MinBy(static chara => chara.Charge)?.Num ?? 0;

    public bool CheckChargeFull(int num) => GetData(num) is { Charge: CHARGE_MAX } && ObjectDeckArray[num].Gauge.GetRate() >= 1;

    /// <summary>Shows whether the member's skill is ready.</summary>
    public bool SetChargeButton(int num)
    {
        bool full = CheckChargeFull(num);
        ObjectDeckArray[num].Full.SetActive(full);
        ObjectDeckArray[num].SkillName.Self.SetActive(full);
        // That her skill is ready again matters more than that it still works.
        SetSkillActive(num, !full && activeUses[num].Count > 0);
        return full;
    }

    public void PushDeckChara(SceneObject button)
    {
        int num = Array.IndexOf(ObjectDeckArray, button.Get<PazzleDeckIdol>());
        if (num < 0 || pause.IsPause() || !CanUseSkill() || board.IsTouchBlock() || !CheckChargeFull(num))
            return;
        int skill = ++lastUseNumbers[num];
        var type = skills.UseSkill((PazzleSkill.SkillSlotNum)num, () => EndSkill(num, skill));
        if (type != PazzleSkill.SkillType.NONE)
            ResetCharge(num, type);
    }

    /// <summary>The stage-drama piece on the board was tapped.</summary>
    public void PushMaking()
    {
        if (CanUseSkill() && skills.UseSkill(PazzleSkill.SkillSlotNum.MAKING, null) != PazzleSkill.SkillType.NONE)
            dramaCount++;
    }

    public void ResetCharge(int num, PazzleSkill.SkillType type)
    {
        if (GetData(num) is not { } chara)
            return;
        chara.Charge = 0;
        ObjectDeckArray[num].Gauge.SetValue(0);
        if (type is PazzleSkill.SkillType.TIME_STOP or PazzleSkill.SkillType.LOT_DOWN or PazzleSkill.SkillType.PAIR
            or PazzleSkill.SkillType.GIRTH or PazzleSkill.SkillType.LOT_DESIGN)
        {
            activeUses[num].Add(lastUseNumbers[num]);
        }
        SetChargeButton(num);
    }

    /// <summary>Shows whether the member's skill is at work.</summary>
    public void SetSkillActive(int num, bool active)
    {
        if (num < ObjectDeckArray.Length)
            ObjectDeckArray[num].SkillOn.SetActive(active);
    }

    public void DisableSkill0() => SetSkillActive(0, false);

    public void DisableSkill1() => SetSkillActive(1, false);

    public void DisableSkill2() => SetSkillActive(2, false);

    void EndSkill(int num, int useNumber)
    {
        activeUses[num].Remove(useNumber);
        SetChargeButton(num);
    }

    /// <summary>What the team adds to the score of a character's pieces, in percent.</summary>
    public int GetCharaBonusRate(int chara_type)
    {
        foreach (var friend in PazzleData.FriendPiece)
        {
            if (chara_type >= 0 && friend.PieceId == chara_type)
                return friend.Level;
        }
        return 0;
    }

    public void SetBgActive(bool is_fever)
    {
        RootBg.SetActive(!is_fever);
        PazzleBg.FadeBackground(RootBgFever, is_fever);
        if (is_fever)
            RootBgFeverEarly.SetActive(false);
        foreach (var item in FeverOffArray)
            item.SetActive(!is_fever);
    }

    public Texture? GetWholeTexture(int idx) => idx < idolTextures.Count ? idolTextures[idx].Texture : null;

    public PazzleCharaData? GetData(int num) => num < members.Count ? members[num] : null;

    public void Release()
    {
        foreach (var picture in idolTextures)
        {
            CharacterData.Instance.UnloadTexture(picture.Texture);
            picture.Texture = null;
        }
    }

    void SetupMember(PazzleCharaData chara, int num)
    {
        var idol = ObjectDeckArray[num];
        Common.SetTrimmingTexture(
            null, idol.Picture, CharacterData.Instance.GetCharaTexture(chara.CardId, CharacterData.CharaTexType.WHOLE), IdolTextureSize, 0, 0);
        idolTextures.Add(idol.Picture);
        float rise = (IdolTextureSize - idol.Picture.Height) * 0.5f + chara.UniquePosY * ((float)IdolTextureSize / Common.CHAR_ORIGIN_SIZE);
        idol.Holder.Position += new Vector3(0, rise, 0);
        idol.Holder.Scale = idol.Holder.Scale with { X = chara.UniqueScaling, Y = chara.UniqueScaling };
        idol.Gauge.Setup((int)CHARGE_MAX, (int)chara.Charge);
        idol.Gauge.SetMaxCallback(_ => OnGaugeFull(num));

        var skill = skills.GetSlotData((PazzleSkill.SkillSlotNum)num);
        chara.ChargeRate = Math.Max((skill?.ChargeRate ?? 100) / 100f, 0.01f);
        idol.SkillName.Text = skill?.Name ?? "";
        idol.Plate.SpriteName = $"PZL_info_charm_bg{(int)chara.Charm:00}";
    }

    void OnGaugeFull(int num)
    {
        if (SetChargeButton(num) && sound != null)
            sound.PlayVoice($"VO_SKILL_MAX_{num}");
    }

    bool CanUseSkill() => time.IsBusy(true, true) && !board.IsAutoErasePlay();
}
