namespace Velmira;

/// <summary>Prepares and applies the team's skills during a stage.</summary>
public partial class PazzleSkill
{
    // Indexes of the built-in skill and stage drama used in place of those missing from the master data.
    const int FallbackSkillIndex = 6, FallbackDramaIndex = 5;

    const int MaxCharacterCount = 6;

    PazzleSkillSlotData[] slots = [];

    /// <summary>The skill whose cut-in is playing.</summary>
    PazzleSkillData? currentSkill;

    Action? skillEndCallback;
    kx_SystemSound sound;
    PazzleTime time;
    PazzleBlockRoot board;
    PazzleBlockLot piecePicker;
    PazzleScore score;
    PazzleTensionGauge tensionGauge;
    PazzleCutin cutin;
    PazzleItem items;

    /// <summary>Number of idol skills used in this stage.</summary>
    public int UseSkillCnt { get; private set; }

    /// <summary>Prepares the skills of the selected team for a stage.</summary>
    public void SetupPazzle()
    {
        sound = kx_uo.GetSound();
        time = SceneObject.Find<PazzleTime>();
        board = SceneObject.Find<PazzleBlockRoot>();
        piecePicker = SceneObject.Find<PazzleBlockLot>();
        score = SceneObject.Find<PazzleScore>();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        cutin = SceneObject.Find<PazzleCutin>();
        items = SceneObject.Find<PazzleItem>();
        UseSkillCnt = 0;

        var characters = SceneObject.Find<CharacterData>();
        var team = characters == null ? null : characters.GetSelectTeam();

        slots = new PazzleSkillSlotData[SKILL_SLOT_COUNT];
        for (int i = 0; i < slots.Length; i++)
        {
            var fallback = i == (int)SkillSlotNum.MAKING ? Making[FallbackDramaIndex] : Personal[FallbackSkillIndex];
            slots[i] = new PazzleSkillSlotData { Data = FindSkill(team, i) ?? fallback };
        }
    }

    PazzleSkillData? FindSkill(CharacterTeamData? team, int slot)
    {
        if (team == null)
            return GetData(DebugSlotArray[slot]);
        bool isIdolSlot = slot < team.Deck.Count;
        return GetData(isIdolSlot ? team.Deck[slot].Skill : team.Making);
    }

    /// <summary>Clears everything that belongs to the stage.</summary>
    public void ReleasePazzle()
    {
        time = null!;
        board = null!;
        piecePicker = null!;
        score = null!;
        tensionGauge = null!;
        cutin = null!;
        items = null!;

        slots = [];
        currentSkill = null;
        skillEndCallback = null;
    }

    public PazzleSkillData? GetSlotData(SkillSlotNum slot) => (int)slot < slots.Length ? slots[(int)slot].Data : null;

    /// <summary>
    /// Plays the cut-in of the skill in a slot, then applies the skill. Returns its type, or NONE if the slot is empty.
    /// </summary>
    /// <param name="func">Called when the effect ends. Not called for skills without a lasting effect.</param>
    public SkillType UseSkill(SkillSlotNum slot_num, Action? func)
    {
        if (GetSlotData(slot_num) is not { } data)
            return SkillType.NONE;

        if (data.Type == SkillType.RANDOM)
            data = GetPersonalRandom(data.IdArray);
        currentSkill = data;
        skillEndCallback = func;

        // This is the overload without parameters, which applies currentSkill.
        Action applySkill = UseSkill;
        int slot = (int)slot_num;

        if (slot_num == SkillSlotNum.MAKING)
        {
            cutin.Play(PazzleCutin.CutinType.MAKING, slot, text: null, applySkill);
            PlaySound("MAKING_PLAY", "VO_PAZ_MAKING");
        }
        else
        {
            cutin.Play(PazzleCutin.CutinType.SINGLE, slot, data.Name, applySkill);
            UseSkillCnt++;
            PlaySound("SKILL_PLAY", $"VO_SKILL_PLAY_{slot}");
        }

        slots[slot].UseCount++;
        return data.Type;
    }

    /// <summary>Called when the cut-in has finished. Applies the skill.</summary>
    public void UseSkill()
    {
        if (currentSkill != null)
            UseSkill(currentSkill, skillEndCallback);
    }

    public void UseSkill(PazzleSkillData data, Action? func)
    {
        bool isStageDrama = (int)data.Type > PERSONAL_SKILL_TAIL;
        if (isStageDrama)
        {
            // Stage dramas also erase the board. Request this first, so that the effects below change the new pieces.
            // Otherwise, they would change the old pieces, which are then erased.
            board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL);

            // Apply the additional effect first, because it may create notes. In the other order, it could choose
            // pieces that the main effect is going to change, and the notes would be lost.
            UseSkillAdd(data, func);
            UseSkill(data.Type, data.Param, func, is_add_skill: false);
        }
        else
        {
            UseSkill(data.Type, data.Param, func, is_add_skill: false);
            UseSkillAdd(data, func);
        }
    }

    /// <summary>Applies a skill's additional effect. Only some types are supported.</summary>
    public void UseSkillAdd(PazzleSkillData data, Action? func)
    {
        bool erasesArea = data.Type is >= SkillType.ERASE_RAND and <= SkillType.ERASE_LOWER;

        switch (data.TypeAdd)
        {
            case SkillType.MK_GET_COIN:
                items.AddCoin = data.ParamAdd[0];
                break;
            case SkillType.TIME_STOP or SkillType.TENSION_UP or SkillType.PAIR or SkillType.GIRTH
                or SkillType.MK_GET_SCORE or SkillType.CHANGE_BOMB:
                // If the main effect erases an area, the size of the area determines the rank of an additional note.
                UseSkill(data.TypeAdd, data.ParamAdd, func, is_add_skill: erasesArea);
                break;
        }
    }

    /// <summary>Returns whether an idol's skill stays in effect for some time.</summary>
    public static bool HasLastingEffect(SkillType type) =>
        type is SkillType.TIME_STOP or SkillType.LOT_DOWN or SkillType.PAIR or SkillType.GIRTH or SkillType.LOT_DESIGN;

    /// <summary>Applies the effect of a skill.</summary>
    /// <param name="param">Parameters, which depend on the type. The first one is usually a count or duration.</param>
    /// <param name="func">Called when the effect ends, for types with <see cref="HasLastingEffect"/>.</param>
    /// <param name="is_add_skill">
    /// Whether the skill also erases an area. The size of the area then determines the rank of a note that the skill
    /// creates.
    /// </param>
    public void UseSkill(SkillType type, int[] param, Action? func, bool is_add_skill)
    {
        const int PairLength = 2;
        int val = param.ElementAtOrDefault(0);
        int second = param.ElementAtOrDefault(1);
        int rows = board.BlockLineY, columns = board.BlockLineX;

        switch (type)
        {
            case SkillType.TIME_STOP or SkillType.MK_TIME_STOP:
                time.SetStopSec(val, func);
                break;
            case SkillType.TENSION_UP or SkillType.MK_TENSION_UP:
                tensionGauge.AddValue(val, combo_check: false);
                break;
            case SkillType.LOT_DOWN:
                piecePicker.SetLotInvalid(val, second, func);
                break;
            case SkillType.CHANGE_BOMB:
                board.ChangeBlockBomb(val, is_add_skill);
                break;
            case SkillType.PAIR:
                board.SetBlockEraseMin(PairLength, val, func);
                break;
            case SkillType.GIRTH:
                board.SetGirthCnt(val, func);
                break;

            // Skills that erase an area
            case SkillType.ERASE_RAND:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.RANDOM, val);
                break;
            case SkillType.ERASE_SQUARE:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.SQUARE, val, second);
                break;
            case SkillType.ERASE_LINE_X:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, PazzleBlockRoot.GetCenteredStart(rows, val), val);
                break;
            case SkillType.ERASE_LINE_Y:
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_Y, PazzleBlockRoot.GetCenteredStart(columns, val), val);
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

            // Skills that choose the characters of pieces
            case SkillType.LOT_DESIGN:
                piecePicker.SetupSubList(GetCharacters(param), val, func);
                break;
            case SkillType.CHANGE_PIECE:
                board.ChangeBlockPiece(val, second);
                break;

            // Stage dramas
            case SkillType.MK_PRESENT:
                board.ChangeBlockPresent(val);
                break;
            case SkillType.MK_GET_COIN:
                board.ChangeBlockItem(PazzleItem.ItemType.COIN, kx_u.Clampi(val, 1, columns * rows / 2));
                break;
            case SkillType.MK_GET_SCORE:
                int added = score.AddScore(val);
                board.ShowSkillScore(added);
                break;
            case SkillType.MK_FEVER:
                board.StartFever(play_cutin: false);
                break;
            case SkillType.MK_PATTERN:
                piecePicker.ActiveBlockPattern(val);
                break;
            case SkillType.MK_FILL:
                board.ChangeBlockChara(GetCharacters(param), val);
                break;
        }
    }

    /// <summary>
    /// Returns a random skill from a list of IDs. If the list is empty, chooses from all skills whose type comes before
    /// RANDOM.
    /// </summary>
    public PazzleSkillData GetPersonalRandom(string[] array)
    {
        bool useAllSkills = array.Length == 0;
        PazzleSkillData?[] candidates = useAllSkills ? [.. allSkills] : Array.ConvertAll(array, GetData);

        // Start at a random position and return the first suitable skill.
        int start = kx_u.Rand(0, candidates.Length - 1);
        for (int i = 0; i < candidates.Length; i++)
        {
            var skill = candidates[(start + i) % candidates.Length];
            // Skip unknown IDs.
            if (skill == null)
                continue;

            bool isSuitable = !useAllSkills || skill.Type < SkillType.RANDOM;
            if (isSuitable)
                return skill;
        }

        return allSkills[0];
    }

    /// <summary>Returns the characters from the parameters of a skill. They start at the second parameter.</summary>
    static int[] GetCharacters(int[] param)
    {
        int[] characters = new int[MaxCharacterCount];
        for (int i = 0; i < characters.Length; i++)
            characters[i] = param.ElementAtOrDefault(i + 1);
        return characters;
    }

    void PlaySound(string effect, string voice)
    {
        if (sound == null)
            return;
        sound.PlaySe(effect);
        sound.PlayVoice(voice);
    }
}
