using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// The scrolling list of the player's cards, used by all card screens. Depending on the screen, a tap chooses the card
/// for a team slot, adds it to the selection, or just calls the callback.
/// </summary>
public partial class CharacterList : Component
{
    /// <summary>The list can be scrolled if it has at least this many rows.</summary>
    public int MoveListCountY = 6;

    /// <summary>The piece bonus toggles can be scrolled if there are at least this many.</summary>
    public int MoveFriendCountX = 6;

    /// <summary>Number of slots in the card box.</summary>
    public int ListCountMax = 100;

    public int SelectMax = 10;

    /// <summary>Buttons stay enabled in this many rows above the visible area, and in as many below it.</summary>
    public int ViewSpaceCount = 2;

    /// <summary>Whether to show the cards from <see cref="CharacterData.GetCharaGot"/>, which are samples.</summary>
    public bool GotList;

    /// <summary>Whether the list is hidden until the team editor opens it.</summary>
    public bool AfterOpen;

    public SceneObject TopRoot;
    public UiRoot Root;
    public Grid Grid;
    public UiCamera GridCamera;
    public Viewport GridViewport;
    public SceneObject ResButton;
    public SceneObject RootSort;
    public SceneObject ResSortFriend;
    public Grid GridFriend;
    public UiCamera GridFriendCamera;
    public SceneObject AnchorTop;
    public SceneObject RootLabel;
    public Label LabelListCount;
    public Label LabelSynthesisCount;

    CharacterData m_chara_data;
    CharacterChange? m_chara_change;
    Action? m_close_callback;
    Action<CharacterListObj>? m_select_callback;
    Action<CharacterListObj>? m_state_callback;
    CharacterTeamData? m_team;
    int m_chara_slot;
    List<CharacterCardData> m_list_chara = [];
    readonly List<CharacterCardData> m_list_select = [];
    readonly List<CharacterListObj> m_list_obj = [];
    int m_select_max;
    bool m_select_mode;
    int m_list_x = 1;

    /// <summary>All cards in display order.</summary>
    public List<CharacterCardData> ListChara => m_list_chara;

    /// <summary>Selected cards in the order of selection.</summary>
    public List<CharacterCardData> ListSelect => m_list_select;

    /// <summary>Updates the list after cards were removed. Clears the selection.</summary>
    public void UpdateList()
    {
        SetCardCntText(m_chara_data.GetIdolCount(), m_chara_data.GetSynthesisCount());
        int count = Math.Min(m_chara_data.GetCharaCount(), m_list_obj.Count);
        m_list_chara = [.. Enumerable.Range(0, count).Select(i => m_chara_data.GetChara(i)!)];
        SortList(m_sort, m_sort_upper, update_list: false);

        RemoveCellsFrom(count);
        LayOutCells();
        Reset(update_list: true);
        HideOffscreenRows();
        ScrollToAvailableCard();
    }

    public void Reset(bool update_list)
    {
        foreach (var chara in m_list_chara)
            chara.SelectNum = 0;
        m_list_select.Clear();
        if (update_list)
            UpdateListState();
    }

    /// <summary>Updates all cells.</summary>
    public void UpdateListState()
    {
        CommonResourceLoadObj.Instance.SetFailedTexture(m_chara_data.CharaTexPadding);
        for (int i = 0; i < m_list_chara.Count && i < m_list_obj.Count; i++)
            UpdateCell(i);
    }

    /// <summary>Updates the cell of one card. Returns false if the card isn't in the list.</summary>
    public bool UpdateListState(CharacterCardData chara)
    {
        int index = m_list_chara.IndexOf(chara);
        if (index < 0 || index >= m_list_obj.Count)
            return false;
        UpdateCell(index);
        return true;
    }

    public void SetListStateCallback(Action<CharacterListObj> callback, bool call_update)
    {
        m_state_callback = callback;
        if (call_update)
            UpdateListState();
    }

    public void SetCharaSelectCallback(Action<CharacterListObj> callback) => m_select_callback = callback;

    public void SetSelectMode(bool active) => SetSelectMode(active, SelectMax);

    public void SetSelectMode(bool active, int select_max)
    {
        m_select_mode = active;
        m_select_max = select_max;
    }

    /// <summary>Opens the list to choose a card for a team slot.</summary>
    public void OpenList(CharacterTeamData team, int chara_slot, Action callback)
    {
        if (m_chara_change != null)
            m_chara_change.SetupFrom(team, chara_slot);

        m_close_callback = callback;
        TopRoot.SetActive(true);
        CancelCharaChange();

        m_team = team;
        m_chara_slot = chara_slot;
        UpdateListState();
        ScrollToAvailableCard();
    }

    public void CloseList()
    {
        m_close_callback?.Invoke();
        TopRoot.SetActive(false);
    }

    public bool IsOpen() => TopRoot.Active;

    /// <summary>If no card in view can be chosen, scrolls to the first one that can.</summary>
    public void ScrollToAvailableCard()
    {
        int first = m_list_obj.FindIndex(static cell => cell.CanBeTapped());
        bool isAnyInView = m_list_obj.Exists(cell => cell.CanBeTapped() && IsInView(cell));
        if (first >= 0 && !isAnyInView)
            ScrollViewGrid.ScrollToTop(Grid, GridCamera, row: first / m_list_x);
    }

    /// <summary>Shows or hides the list and its labels. The screen's instructions stay visible.</summary>
    public void Show(bool on)
    {
        Self.SetActive(on);
        AnchorTop.SetActive(on);
        LabelListCount.Self.Parent.SetActive(on);
        LabelSynthesisCount.Self.Parent.SetActive(on);
    }

    public void CancelCharaChange() => SetTopBarVisible(true);

    public void SetTopBarVisible(bool on)
    {
        AnchorTop.SetActive(on);
        RootLabel.SetActive(on);
    }

    // Selection

    public bool CheckSelectRare(int rare) => m_list_select.Exists(chara => chara.Rare >= rare);

    /// <summary>Returns the number of selected friend tickets.</summary>
    public int GetSelectBondslipCnt() => m_list_select.Count(static chara => chara.FriendCharaId != "");

    public string GetSelectBondslipCardId() => FindSelectedTicket()?.CardId ?? "";

    public string GetSelectBondslipCharaId() => FindSelectedTicket()?.FriendCharaId ?? "";

    public List<long> GetSelectUidList() => m_list_select.ConvertAll(static chara => chara.Id);

    /// <summary>For each card ID, returns whether the player has a matching card that can be consumed.</summary>
    /// <param name="keep">A card that must not be consumed.</param>
    public bool[] CheckHaveChara(string[] card_array, CharacterCardData? keep = null) =>
        [.. FindMaterials(card_array, keep).Select(static chara => chara != null)];

    /// <summary>
    /// For each card ID, finds a matching card that can be consumed. Returns the unique IDs of the cards found.
    /// </summary>
    public List<long> GetCardUidList(string[] card_array, CharacterCardData? keep = null) =>
        [.. FindMaterials(card_array, keep).Where(static chara => chara != null).Select(static chara => chara!.Id)];

    // Controls

    /// <summary>Enables the buttons of cells in or near the visible area and disables all others.</summary>
    public void CheckCameraView()
    {
        float margin = ViewSpaceCount * Grid.CellHeight;
        float cameraY = GridCamera.Self.Position.Y;
        float bottom = GridViewport.BottomRight.Position.Y + cameraY - margin;
        float top = GridViewport.TopLeft.Position.Y + cameraY + margin;

        foreach (var cell in m_list_obj)
        {
            float cellY = cell.Self.Position.Y;
            cell.Get<Button>().Enabled = cellY >= bottom && cellY <= top;
        }
    }

    public void PushChara(SceneObject cell)
    {
        // Cells have names with many parts, such as "b_cell_0_3_3_idx".
        const int MinCellNameParts = 5;
        bool isCell = cell.Name.Split('_').Length >= MinCellNameParts;
        if (isCell && !RootSort.Active)
            SelectChara(cell.Get<CharacterListObj>());
    }

    public void PushBack()
    {
        if (RootSort.Active)
            PushSort();
        else if (AfterOpen)
        {
            CloseList();
            Common.PlaySe("SE_CANCEL");
        }
    }

    protected override void OnCreate()
    {
        m_chara_data = CharacterData.Instance;
        m_chara_change = SceneObject.Find<CharacterChange>();
        AfterOpen |= Scenes.Active is "CharaTeam" or "PazzleEntrance";
    }

    protected override void OnStart()
    {
        if (UserPrefs.Instance.UserProfileCallbackDone)
            ListCountMax = UserPrefs.Instance.User.CardBoxMax;
        LoadCards();

        // Each sort toggle searches all objects, so create the toggles before the cells add many more.
        InitSort();
        CreateCells();
        AnchorToEdges();
        ScrollViewGrid.InitView(Grid, GridCamera);

        if (!AfterOpen)
        {
            UpdateListState();
            ScrollToAvailableCard();
        }

        StartRoutine(HideOffscreenRowsAfterLayout());
    }

    protected override void OnEnd()
    {
        m_list_chara.Clear();
        m_list_select.Clear();
        m_list_obj.Clear();
    }

    void LoadCards()
    {
        int count = GotList ? m_chara_data.GetCharaGotCount() : m_chara_data.GetCharaCount();
        SetCardCntText(m_chara_data.GetIdolCount(), m_chara_data.GetSynthesisCount());
        for (int i = 0; i < count; i++)
        {
            var chara = GotList ? m_chara_data.GetCharaGot(i) : m_chara_data.GetChara(i);
            m_list_chara.Add(chara!);
        }
    }

    void CreateCells()
    {
        m_list_x = (int)(Root.ManualWidth / Grid.CellWidth);
        bool canScroll = GetRowCount() >= MoveListCountY;

        for (int i = 0; i < m_list_chara.Count; i++)
        {
            int column = i % m_list_x;
            int row = i / m_list_x;

            var cell = ResButton.Clone();
            cell.Name = $"{ResButton.Name}{row}_{column}_{i}_idx";
            cell.SetParent(Grid.Self);
            float x = (column - m_list_x / 2) * Grid.CellWidth;
            float y = -row * Grid.CellHeight;
            cell.Position = new Vector3(x, y, ResButton.Position.Z);

            cell.SetActive(true);
            cell.Get<DragView>().Enabled = canScroll;
            m_list_obj.Add(cell.Get<CharacterListObj>());
        }
    }

    /// <summary>Shows all cells, arranges them and scrolls to the top.</summary>
    void LayOutCells()
    {
        bool canScroll = GetRowCount() >= MoveListCountY;
        foreach (var cell in m_list_obj)
        {
            cell.Self.SetActive(true);
            cell.Get<DragView>().Enabled = canScroll;
        }

        ScrollViewGrid.InitView(Grid, GridCamera);
    }

    void RemoveCellsFrom(int index)
    {
        for (int i = m_list_obj.Count - 1; i >= index; i--)
        {
            m_list_obj[i].Self.End();
            m_list_obj.RemoveAt(i);
        }
    }

    /// <summary>Returns whether at least half of the cell is in the visible area.</summary>
    bool IsInView(CharacterListObj cell)
    {
        float cellY = Grid.Self.Position.Y + cell.Self.Position.Y;
        float distance = Math.Abs(cellY - GridCamera.Self.Position.Y);
        return distance <= ScrollViewGrid.GetHeight(GridCamera) / 2;
    }

    int GetRowCount() => (m_list_chara.Count + m_list_x - 1) / m_list_x;

    void SetCardCntText(int idol, int synthesis)
    {
        LabelListCount.Text = FormatCount(idol);
        LabelSynthesisCount.Text = FormatCount(synthesis);
    }

    string FormatCount(int count)
    {
        if (GotList)
            return count.ToString();
        return count > ListCountMax ? $"[ff0000]{count}[-]/{ListCountMax}" : $"{count}/{ListCountMax}";
    }

    void AnchorToEdges()
    {
        Common.BringAnchorPosY(Root, GridViewport.TopLeft);
        Common.BringAnchorPosY(Root, GridViewport.BottomRight);
        Common.BringAnchorPosY(Root, LabelListCount.Self.Parent);
        Common.BringAnchorPosY(Root, LabelSynthesisCount.Self.Parent);
        foreach (var child in AnchorTop.Children)
            Common.BringAnchorPosY(Root, child);
    }

    /// <summary>Waits until all rows have been laid out, then hides those outside the view.</summary>
    IEnumerator HideOffscreenRowsAfterLayout()
    {
        TopRoot.SetActive(true);
        yield return Wait.FrameEnd;
        HideOffscreenRows();

        bool opensLater = AfterOpen;
        if (opensLater)
            TopRoot.SetActive(false);
    }

    void HideOffscreenRows()
    {
        var rows = Grid.Get<HideScrollViewElements>();
        if (rows == null)
            return;
        rows.Enabled = true;
        rows.Initialize();
    }

    void UpdateCell(int index)
    {
        m_list_obj[index].Setup(m_list_chara[index], m_team, m_chara_slot);
        m_state_callback?.Invoke(m_list_obj[index]);
    }

    void SelectChara(CharacterListObj cell)
    {
        if (m_chara_change != null)
            ConfirmChange(m_chara_change, cell);
        else if (m_select_mode && !cell.IsForceSelect())
            ToggleSelection(cell);
        m_select_callback?.Invoke(cell);
    }

    /// <summary>Asks whether to put the card into the team slot. Does nothing if the card can't be chosen.</summary>
    void ConfirmChange(CharacterChange dialog, CharacterListObj cell)
    {
        if (cell.IsSelect())
            return;
        dialog.SetupTo(cell.Chara, CloseList, CancelCharaChange);
        SetTopBarVisible(false);
        Common.PlaySe("SE_OPEN");
    }

    /// <summary>Selects a card, unless the selection is full. If the card is already selected, deselects it.</summary>
    void ToggleSelection(CharacterListObj cell)
    {
        if (m_list_select.Contains(cell.Chara))
            Deselect(cell.Chara);
        else if (m_list_select.Count < m_select_max)
            Select(cell);
    }

    void Select(CharacterListObj cell)
    {
        m_list_select.Add(cell.Chara);
        cell.Chara.SelectNum = m_list_select.Count;
        cell.Setup(cell.Chara, m_team, m_chara_slot);
        Common.PlaySe("SE_TAP");
    }

    /// <summary>Removes a card from the selection and renumbers the others.</summary>
    void Deselect(CharacterCardData chara)
    {
        m_list_select.Remove(chara);
        chara.SelectNum = 0;
        for (int i = 0; i < m_list_select.Count; i++)
            m_list_select[i].SelectNum = i + 1;

        UpdateListState();
        Common.PlaySe("SE_CANCEL");
    }

    CharacterCardData? FindSelectedTicket() => m_list_select.Find(static chara => chara.FriendCharaId != "");

    /// <summary>
    /// Finds a different card for each card ID. The list contains null for each missing card. Prefers cards that aren't
    /// in a team. Never returns locked cards or the leader of the main team.
    /// </summary>
    List<CharacterCardData?> FindMaterials(string[] card_array, CharacterCardData? keep)
    {
        var leader = m_chara_data.Team.Deck[0];
        var usable = m_list_chara.Where(chara => chara != keep && chara != leader && !chara.Favorite);
        var teamMembersLast = usable.OrderBy(static chara => chara.DeckFlag != 0);
        List<CharacterCardData> available = [.. teamMembersLast];

        var materials = new List<CharacterCardData?>();
        foreach (string id in card_array)
        {
            var material = available.Find(chara => chara.CardId == id);
            materials.Add(material);

            // Don't use the same card twice.
            if (material != null)
                available.Remove(material);
        }

        return materials;
    }
}
