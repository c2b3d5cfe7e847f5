using System.Numerics;

namespace Velmira;

/// <summary>Sorts the list and handles the sort panel. All screens use the same sort settings.</summary>
public partial class CharacterList
{
    /// <summary>The sort orders. <see cref="VALUE"/> is the number of sort orders.</summary>
    public enum SortType
    {
        NONE, LEVEL, RARE, IINE, LUCK, CHARA, CL_LOVELY, CL_POP, CL_COOL, CL_PREMIUM, CL_NATURAL, CL_CEREBU, FRIEND, VALUE,
    }

    /// <summary>Whether idols or material cards come first. <see cref="NONE"/> mixes them.</summary>
    public enum DivideT
    {
        NONE, IDOL, SYNTH,
    }

    const int SortTypeCount = (int)SortType.VALUE;

    static SortType m_sort = SortType.RARE;

    /// <summary>Whether the order is ascending.</summary>
    static bool m_sort_upper;

    static DivideT sortDivide;

    // Settings selected in the panel. They take effect when the player taps OK.
    SortType m_sort_sel;
    bool m_sort_upper_sel;

    /// <summary>Characters whose piece bonus can be used to sort the cards.</summary>
    List<int> m_list_friend = [];

    int m_sort_friend_index;

    static bool IsColorSort(SortType type) => type is >= SortType.CL_LOVELY and <= SortType.CL_CEREBU;

    public void SortList(SortType type, bool upper, bool update_list)
    {
        if ((int)type is < 0 or >= SortTypeCount)
            return;

        var comparer = CreateComparer(type, upper);
        if (sortDivide == DivideT.NONE)
        {
            m_list_chara.Sort(comparer);
        }
        else
        {
            var idols = m_list_chara.FindAll(static chara => !chara.SynthesisOnly);
            var materials = m_list_chara.FindAll(static chara => chara.SynthesisOnly);
            idols.Sort(comparer);
            materials.Sort(comparer);

            m_list_chara = sortDivide == DivideT.IDOL ? [.. idols, .. materials] : [.. materials, .. idols];
        }

        if (update_list)
            UpdateListState();
    }

    public void PushSort()
    {
        bool isOpening = !RootSort.Active;
        RootSort.SetActive(isOpening);
        Common.PlaySe(isOpening ? "SE_OPEN" : "SE_CANCEL");
    }

    public void PushSortOk()
    {
        m_sort = m_sort_sel;
        m_sort_upper = m_sort_upper_sel;
        SortList(m_sort, m_sort_upper, update_list: true);

        // Show the first cards in the new order.
        LayOutCells();
        HideOffscreenRows();
        ScrollToAvailableCard();

        RootSort.SetActive(false);
        Common.PlaySe("SE_OK");
    }

    /// <summary>
    /// Called when a sort toggle changes. The toggle's name contains the number of the <see cref="SortType"/>. For
    /// <see cref="SortType.FRIEND"/>, it also contains the index of the character, as in "t_sort_12_3".
    /// </summary>
    public void ChangeSortActive(Toggle toggle)
    {
        if (!toggle.Value)
            return;

        string[] parts = toggle.Self.Name.Split('_');
        string? typeText = parts.ElementAtOrDefault(2);
        string? friendIndexText = parts.ElementAtOrDefault(3);
        if (!int.TryParse(typeText, out int type) || type >= SortTypeCount)
            return;

        m_sort_sel = (SortType)type;
        if (m_sort_sel == SortType.FRIEND && int.TryParse(friendIndexText, out int friendIndex))
            m_sort_friend_index = friendIndex;

        UpdateDirectionToggles();
        Common.PlaySe("SE_TAP");
    }

    public void ChangeSortUpper(Toggle toggle) => ChangeDirection(toggle, upper: true);

    public void ChangeSortLower(Toggle toggle) => ChangeDirection(toggle, upper: false);

    public void OnClickIdolCount(Toggle toggle) => ChangeDivide(toggle, DivideT.IDOL);

    public void OnClickSynthCount(Toggle toggle) => ChangeDivide(toggle, DivideT.SYNTH);

    IComparer<CharacterCardData> CreateComparer(SortType type, bool upper) => type switch
    {
        SortType.LEVEL => new CharacterLevelCompare(upper),
        SortType.RARE => new CharacterRareCompare(upper),
        SortType.IINE => new CharacterIineCompare(upper),
        SortType.LUCK => new CharacterLuckCompare(upper),
        SortType.CHARA => new CharacterCharaCompare(upper),
        SortType.FRIEND => new CharacterFriendCompare(upper, m_list_friend.ElementAtOrDefault(m_sort_friend_index)),
        SortType.NONE => CreateListNumComparer(upper),
        _ => new CharacterColorCompare(upper: true, color: type - SortType.CL_LOVELY + 1),
    };

    /// <summary>Returns a comparer for the order in which the player received the cards.</summary>
    static Comparer<CharacterCardData> CreateListNumComparer(bool upper) => upper
        ? Comparer<CharacterCardData>.Create(static (a, b) => a.ListNum.CompareTo(b.ListNum))
        : Comparer<CharacterCardData>.Create(static (a, b) => b.ListNum.CompareTo(a.ListNum));

    void InitSort()
    {
        m_sort_sel = m_sort;
        m_sort_upper_sel = m_sort_upper;

        var pieces = m_list_chara.SelectMany(static chara => chara.Friends ?? []).Select(static friend => friend.PieceId);
        m_list_friend = [.. pieces.Distinct().Order()];
        CreatePieceBonusToggles();

        for (int type = 0; type < SortTypeCount; type++)
            SetToggle("sort_" + type, type == (int)m_sort);
        SetToggle("upper", m_sort_upper);
        SetToggle("lower", !m_sort_upper);
        SetToggle("sort_idol", sortDivide == DivideT.IDOL);
        SetToggle("sort_synth", sortDivide == DivideT.SYNTH);

        UpdateDirectionToggles();
        SortList(m_sort, m_sort_upper, update_list: false);
    }

    void CreatePieceBonusToggles()
    {
        bool canScroll = m_list_friend.Count >= MoveFriendCountX;
        for (int i = 0; i < m_list_friend.Count; i++)
        {
            var toggle = ResSortFriend.Clone();
            toggle.Name = ResSortFriend.Name + i;
            toggle.SetParent(GridFriend.Self);
            toggle.Position = new Vector3(i * GridFriend.CellWidth, 0, 0);
            toggle.SetActive(true);

            CharacterPiece.Instance.SetupSprite(toggle.GetInChildren<Sprite>(includeHidden: true), m_list_friend[i], face: 1, ext: "");
            toggle.Get<DragView>().Enabled = canScroll;
        }

        if (!canScroll)
            GridFriendCamera.Self.Position = GridFriendCamera.Self.Position with { X = 0 };
    }

    void SetToggle(string name, bool on)
    {
        var toggle = kx_uo.FindChildContains(RootSort, name, reflexive: false);
        if (toggle != null && toggle.Get<Toggle>() != null)
            toggle.Get<Toggle>().Value = on;
    }

    /// <summary>Hides the toggles for ascending and descending order if the cards are sorted by color.</summary>
    void UpdateDirectionToggles()
    {
        bool hasDirection = !IsColorSort(m_sort_sel);
        ShowToggle("upper", hasDirection);
        ShowToggle("lower", hasDirection);
    }

    void ShowToggle(string name, bool visible)
    {
        var toggle = kx_uo.FindChildContains(RootSort, name, reflexive: false);
        if (toggle != null)
            toggle.SetActive(visible);
    }

    void ChangeDirection(Toggle toggle, bool upper)
    {
        if (!toggle.Value)
            return;
        m_sort_upper_sel = upper;
        Common.PlaySe("SE_TAP");
    }

    static void ChangeDivide(Toggle toggle, DivideT divide)
    {
        if (!toggle.Value)
            return;
        sortDivide = divide;
        Common.PlaySe("SE_TAP");
    }
}
