namespace Velmira;

/// <summary>The skills that a team brings to the stage, and what they do there.</summary>
public partial class PazzleSkill
{
    /// <summary>The stand-ins for skills that the table lacks.</summary>
    const int PersonalStandIn = 6, MakingStandIn = 5;

    const int PieceColumns = 6;

    PazzleSkillSlotData[] m_slot = [];

    /// <summary>The skill whose cut-in plays, and what runs when its effect is over.</summary>
    PazzleSkillData? m_current;

    Action? m_skill_end_callback;
    kx_SystemSound m_sound;
    PazzleTime m_time;
    PazzleBlockRoot m_block;
    PazzleBlockLot m_lot;
    PazzleScore m_score;
    PazzleTensionGauge m_tension;
    PazzleCutin m_cutin;
    PazzleItem m_item;

    /// <summary>Idol skills fired on this stage.</summary>
    public int UseSkillCnt { get; private set; }

    /// <summary>Takes the skills of the chosen team to the stage.</summary>
    public void SetupPazzle()
    {
        m_sound = kx_uo.GetSound();
        m_time = SceneObject.Find<PazzleTime>();
        m_block = SceneObject.Find<PazzleBlockRoot>();
        m_lot = SceneObject.Find<PazzleBlockLot>();
        m_score = SceneObject.Find<PazzleScore>();
        m_tension = SceneObject.Find<PazzleTensionGauge>();
        m_cutin = SceneObject.Find<PazzleCutin>();
        m_item = SceneObject.Find<PazzleItem>();
        UseSkillCnt = 0;

        var store = SceneObject.Find<CharacterData>();
        var team = store == null ? null : store.GetSelectTeam();
        m_slot = new PazzleSkillSlotData[SKILL_SLOT_COUNT];
        for (int i = 0; i < m_slot.Length; i++)
        {
            var skill = team == null ? GetData(DebugSlotArray[i]) : GetData(i < team.Deck.Count ? team.Deck[i].Skill : team.Making);
            m_slot[i] = new PazzleSkillSlotData { Data = skill ?? (i == (int)SkillSlotNum.MAKING ? Making[MakingStandIn] : Personal[PersonalStandIn]) };
        }
    }

    /// <summary>Forgets the stage.</summary>
    public void ReleasePazzle()
    {
        (m_time, m_block, m_lot, m_score, m_tension, m_cutin, m_item) = (null!, null!, null!, null!, null!, null!, null!);
        m_slot = [];
        m_current = null;
        m_skill_end_callback = null;
    }

    public PazzleSkillData? GetSlotData(SkillSlotNum slot) => (int)slot < m_slot.Length ? m_slot[(int)slot].Data : null;

    /// <summary>Fires the skill of a slot and gives its type, or NONE. The effect follows the cut-in.</summary>
    /// <param name="func">Runs when an effect that lasts is over.</param>
    public SkillType UseSkill(SkillSlotNum slot_num, Action? func)
    {
        if (GetSlotData(slot_num) is not { } data)
            return SkillType.NONE;
        if (data.Type == SkillType.RANDOM)
            data = GetPersonalRandom(data.IdArray);
        m_current = data;
        m_skill_end_callback = func;
        int slot = (int)slot_num;
        if (slot_num == SkillSlotNum.MAKING)
        {
            m_cutin.Play(PazzleCutin.CutinType.MAKING, slot, null, UseSkill);
            PlaySound("MAKING_PLAY", "VO_PAZ_MAKING");
        }
        else
        {
            m_cutin.Play(PazzleCutin.CutinType.SINGLE, slot, data.Name, UseSkill);
            UseSkillCnt++;
            PlaySound("SKILL_PLAY", $"VO_SKILL_PLAY_{slot}");
        }
        m_slot[slot].UseCount++;
        return data.Type;
    }

    /// <summary>The cut-in is over.</summary>
    public void UseSkill()
    {
        if (m_current != null)
            UseSkill(m_current, m_skill_end_callback);
    }

    public void UseSkill(PazzleSkillData data, Action? func)
    {
        if ((int)data.Type <= PERSONAL_SKILL_TAIL)
        {
            UseSkill(data.Type, data.Param, func, false);
            UseSkillAdd(data, func);
            return;
        }
        m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL, 0, 0);
        UseSkillAdd(data, func);
        UseSkill(data.Type, data.Param, func, false);
    }

    /// <summary>The second effect, for which only some types serve.</summary>
    public void UseSkillAdd(PazzleSkillData data, Action? func)
    {
        switch (data.TypeAdd)
        {
            case SkillType.MK_GET_COIN:
                m_item.AddCoin = data.ParamAdd[0];
                break;
            case SkillType.TIME_STOP or SkillType.TENSION_UP or SkillType.PAIR or SkillType.GIRTH or SkillType.MK_GET_SCORE:
                UseSkill(data.TypeAdd, data.ParamAdd, func, false);
                break;
            case SkillType.CHANGE_BOMB:
                UseSkill(data.TypeAdd, data.ParamAdd, func, data.Type is >= SkillType.ERASE_RAND and <= SkillType.ERASE_LOWER);
                break;
        }
    }

    /// <param name="is_add_skill">A note that comes with an erased area takes its rank from it.</param>
    public void UseSkill(SkillType type, int[] param, Action? func, bool is_add_skill)
    {
        int val = param.ElementAtOrDefault(0), second = param.ElementAtOrDefault(1);
        int rows = m_block.BlockLineY, columns = m_block.BlockLineX;
        switch (type)
        {
            case SkillType.TIME_STOP or SkillType.MK_TIME_STOP:
                m_time.SetStopSec(val, func);
                break;
            case SkillType.TENSION_UP or SkillType.MK_TENSION_UP:
                m_tension.AddValue(val, false);
                break;
            case SkillType.LOT_DOWN:
                m_lot.SetLotInvalid(val, second, func);
                break;
            case SkillType.CHANGE_BOMB:
                m_block.ChangeBlockBomb(val, is_add_skill);
                break;
            case SkillType.PAIR:
                m_block.SetBlockEraseMin(2, val, func);
                break;
            case SkillType.GIRTH:
                m_block.SetGirthCnt(val, func);
                break;
            case SkillType.ERASE_RAND:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.RANDOM, val, 0);
                break;
            case SkillType.ERASE_SQUARE:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.SQUARE, val, second);
                break;
            case SkillType.ERASE_LINE_X:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, Math.Max(rows / 2 - val / 2, 0), val);
                break;
            case SkillType.ERASE_LINE_Y:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_Y, Math.Max(columns / 2 - val / 2, 0), val);
                break;
            case SkillType.ERASE_CROSS:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.CROSS, val, second);
                break;
            case SkillType.ERASE_UPPER:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, 0, val);
                break;
            case SkillType.ERASE_LOWER:
                m_block.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, rows - val, val);
                break;
            case SkillType.LOT_DESIGN:
                m_lot.SetupSubList(PiecesOf(param), val, func);
                break;
            case SkillType.CHANGE_PIECE:
                m_block.ChangeBlockPiece(val, second);
                break;
            case SkillType.MK_PRESENT:
                m_block.ChangeBlockPresent(val);
                break;
            case SkillType.MK_GET_COIN:
                m_block.ChangeBlockItem(PazzleItem.ItemType.COIN, kx_u.Clampi(val, 1, columns * rows / 2));
                break;
            case SkillType.MK_GET_SCORE:
                m_block.ShowSkillScore(m_score.AddScore(val));
                break;
            case SkillType.MK_FEVER:
                m_block.StartFever(false);
                break;
            case SkillType.MK_PATTERN:
                m_lot.ActiveBlockPattern(val);
                break;
            case SkillType.MK_FILL:
                m_block.ChangeBlockChara(PiecesOf(param), val);
                break;
        }
    }

    /// <summary>One of the skills that are named, or of all simple ones when none is.</summary>
    public PazzleSkillData GetPersonalRandom(string[] array)
    {
        int count = array.Length > 0 ? array.Length : m_list.Count;
        int start = kx_u.Rand(0, count - 1);
        for (int i = 0; i < count; i++)
        {
            int at = (start + i) % count;
            var data = array.Length > 0 ? GetData(array[at]) : m_list[at].Type < SkillType.RANDOM ? m_list[at] : null;
            if (data != null)
                return data;
        }
        return m_list[0];
    }

    /// <summary>The characters that follow the first value.</summary>
    static int[] PiecesOf(int[] param)
    {
        int[] pieces = new int[PieceColumns];
        for (int i = 0; i < pieces.Length; i++)
            pieces[i] = param.ElementAtOrDefault(i + 1);
        return pieces;
    }

    void PlaySound(string effect, string voice)
    {
        if (m_sound == null)
            return;
        m_sound.PlaySe(effect);
        m_sound.PlayVoice(voice);
    }
}
