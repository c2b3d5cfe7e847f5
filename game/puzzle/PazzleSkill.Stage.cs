namespace Velmira;

/// <summary>The skills that a team brings to the stage, and what they do there.</summary>
public partial class PazzleSkill
{
    /// <summary>The stand-ins for skills that the table lacks.</summary>
    const int FallbackSkill = 6, FallbackDrama = 5;

    const int MaxPieceCount = 6;

    PazzleSkillSlotData[] slots = [];

    /// <summary>The skill whose cut-in plays, and what runs when its effect is over.</summary>
    PazzleSkillData? currentSkill;

    Action? skillEndCallback;
    kx_SystemSound sound;
    PazzleTime time;
    PazzleBlockRoot board;
    PazzleBlockLot lottery;
    PazzleScore score;
    PazzleTensionGauge tensionGauge;
    PazzleCutin cutin;
    PazzleItem items;

    /// <summary>Idol skills fired on this stage.</summary>
    public int UseSkillCnt { get; private set; }

    /// <summary>Takes the skills of the chosen team to the stage.</summary>
    public void SetupPazzle()
    {
        sound = kx_uo.GetSound();
        time = SceneObject.Find<PazzleTime>();
        board = SceneObject.Find<PazzleBlockRoot>();
        lottery = SceneObject.Find<PazzleBlockLot>();
        score = SceneObject.Find<PazzleScore>();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        cutin = SceneObject.Find<PazzleCutin>();
        items = SceneObject.Find<PazzleItem>();
        UseSkillCnt = 0;

        var store = SceneObject.Find<CharacterData>();
        var team = store == null ? null : store.GetSelectTeam();
        slots = new PazzleSkillSlotData[SKILL_SLOT_COUNT];
        for (int i = 0; i < slots.Length; i++)
        {
            var skill = team == null ? GetData(DebugSlotArray[i]) : GetData(i < team.Deck.Count ? team.Deck[i].Skill : team.Making);
            slots[i] = new PazzleSkillSlotData { Data = skill ?? (i == (int)SkillSlotNum.MAKING ? Making[FallbackDrama] : Personal[FallbackSkill]) };
        }
    }

    /// <summary>Forgets the stage.</summary>
    public void ReleasePazzle()
    {
        (time, board, lottery, score, tensionGauge, cutin, items) = (null!, null!, null!, null!, null!, null!, null!);
        slots = [];
        currentSkill = null;
        skillEndCallback = null;
    }

    public PazzleSkillData? GetSlotData(SkillSlotNum slot) => (int)slot < slots.Length ? slots[(int)slot].Data : null;

    /// <summary>Fires the skill of a slot and gives its type, or NONE. The effect follows the cut-in.</summary>
    /// <param name="func">Runs when an effect that lasts is over.</param>
    public SkillType UseSkill(SkillSlotNum slot_num, Action? func)
    {
        if (GetSlotData(slot_num) is not { } data)
            return SkillType.NONE;
        if (data.Type == SkillType.RANDOM)
            data = GetPersonalRandom(data.IdArray);
        currentSkill = data;
        skillEndCallback = func;
        int slot = (int)slot_num;
        if (slot_num == SkillSlotNum.MAKING)
        {
            cutin.Play(PazzleCutin.CutinType.MAKING, slot, null, UseSkill);
            PlaySound("MAKING_PLAY", "VO_PAZ_MAKING");
        }
        else
        {
            cutin.Play(PazzleCutin.CutinType.SINGLE, slot, data.Name, UseSkill);
            UseSkillCnt++;
            PlaySound("SKILL_PLAY", $"VO_SKILL_PLAY_{slot}");
        }
        slots[slot].UseCount++;
        return data.Type;
    }

    /// <summary>The cut-in is over.</summary>
    public void UseSkill()
    {
        if (currentSkill != null)
            UseSkill(currentSkill, skillEndCallback);
    }

    public void UseSkill(PazzleSkillData data, Action? func)
    {
        if ((int)data.Type <= PERSONAL_SKILL_TAIL)
        {
            UseSkill(data.Type, data.Param, func, false);
            UseSkillAdd(data, func);
            return;
        }
        board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL, 0, 0);
        UseSkillAdd(data, func);
        UseSkill(data.Type, data.Param, func, false);
    }

    /// <summary>The second effect, for which only some types serve.</summary>
    public void UseSkillAdd(PazzleSkillData data, Action? func)
    {
        switch (data.TypeAdd)
        {
            case SkillType.MK_GET_COIN:
                items.AddCoin = data.ParamAdd[0];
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
        int rows = board.BlockLineY, columns = board.BlockLineX;
        switch (type)
        {
            case SkillType.TIME_STOP or SkillType.MK_TIME_STOP:
                time.SetStopSec(val, func);
                break;
            case SkillType.TENSION_UP or SkillType.MK_TENSION_UP:
                tensionGauge.AddValue(val, false);
                break;
            case SkillType.LOT_DOWN:
                lottery.SetLotInvalid(val, second, func);
                break;
            case SkillType.CHANGE_BOMB:
                board.ChangeBlockBomb(val, is_add_skill);
                break;
            case SkillType.PAIR:
                board.SetBlockEraseMin(2, val, func);
                break;
            case SkillType.GIRTH:
                board.SetGirthCnt(val, func);
                break;
            case SkillType.ERASE_RAND:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.RANDOM, val, 0);
                break;
            case SkillType.ERASE_SQUARE:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.SQUARE, val, second);
                break;
            case SkillType.ERASE_LINE_X:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, Math.Max(rows / 2 - val / 2, 0), val);
                break;
            case SkillType.ERASE_LINE_Y:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_Y, Math.Max(columns / 2 - val / 2, 0), val);
                break;
            case SkillType.ERASE_CROSS:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.CROSS, val, second);
                break;
            case SkillType.ERASE_UPPER:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, 0, val);
                break;
            case SkillType.ERASE_LOWER:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, rows - val, val);
                break;
            case SkillType.LOT_DESIGN:
                lottery.SetupSubList(GetPieces(param), val, func);
                break;
            case SkillType.CHANGE_PIECE:
                board.ChangeBlockPiece(val, second);
                break;
            case SkillType.MK_PRESENT:
                board.ChangeBlockPresent(val);
                break;
            case SkillType.MK_GET_COIN:
                board.ChangeBlockItem(PazzleItem.ItemType.COIN, kx_u.Clampi(val, 1, columns * rows / 2));
                break;
            case SkillType.MK_GET_SCORE:
                board.ShowSkillScore(score.AddScore(val));
                break;
            case SkillType.MK_FEVER:
                board.StartFever(false);
                break;
            case SkillType.MK_PATTERN:
                lottery.ActiveBlockPattern(val);
                break;
            case SkillType.MK_FILL:
                board.ChangeBlockChara(GetPieces(param), val);
                break;
        }
    }

    /// <summary>One of the skills that are named, or of all simple ones when none is.</summary>
    public PazzleSkillData GetPersonalRandom(string[] array)
    {
        int count = array.Length > 0 ? array.Length : allSkills.Count;
        int start = kx_u.Rand(0, count - 1);
        for (int i = 0; i < count; i++)
        {
            int at = (start + i) % count;
            var data = array.Length > 0 ? GetData(array[at]) : allSkills[at].Type < SkillType.RANDOM ? allSkills[at] : null;
            if (data != null)
                return data;
        }
        return allSkills[0];
    }

    /// <summary>The characters that follow the first value.</summary>
    static int[] GetPieces(int[] param)
    {
        int[] pieces = new int[MaxPieceCount];
        for (int i = 0; i < pieces.Length; i++)
            pieces[i] = param.ElementAtOrDefault(i + 1);
        return pieces;
    }

    void PlaySound(string effect, string voice)
    {
        if (sound == null)
            return;
        sound.PlaySe(effect);
        sound.PlayVoice(voice);
    }
}
