using net;

namespace Velmira;

/// <summary>
/// The card book. A card and its evolved forms share a slot, which shows the highest form that the player has ever
/// owned.
/// </summary>
public class SceneCharaBook : Component
{
    public CharacterStatus Status;
    public SceneObject[] AnchorArray = [];

    /// <summary>Parent of the slots on a page. The first child of each slot is the image.</summary>
    public SceneObject RootCard;

    public Label LabelCount;
    public Label LabelPage;
    public int PageCardCount = 12;

    /// <summary>Number of slots if there is no master data.</summary>
    public int DebugCardCount = 200;

    readonly List<CharaBookData> m_list_chara = [];
    CharacterData m_chara_data;
    kx_SystemInputFlick m_flick;
    int pageNo;
    int pageTotal;
    int cardTotal;

    protected override void OnCreate()
    {
        m_chara_data = CharacterData.Instance;
        m_flick = Get<kx_SystemInputFlick>();
    }

    protected override void OnStart()
    {
        kx_uo.FadeIn();
        Bars.Open();
        foreach (var anchor in AnchorArray)
            Common.BringAnchorPosY(Get<UiRoot>(), anchor);

        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
        Status.SetSlideCallback(OpenStatusNext, OpenStatusBack);
        CommonResourceLoadObj.Instance.SetFailedTexture(m_chara_data.CharaTexPadding);

        CreateCharaList();
        LabelCount.Text = $"{m_list_chara.Count}/{cardTotal}";
        SetupPage(0);
    }

    protected override void OnLateFrame()
    {
        if (Status.Self.Active || m_flick == null || !m_flick.IsFlick())
            return;

        if (m_flick.GetDir() == kx_SystemInput.TouchDir.LEFT)
            PushRight();
        else if (m_flick.GetDir() == kx_SystemInput.TouchDir.RIGHT)
            PushLeft();
    }

    public void PushRight() => TurnPage(1);

    public void PushLeft() => TurnPage(-1);

    public void PushCard(SceneObject obj) => OpenStatus(obj.Index);

    public void PushBack() => LoadSceneBack();

    public void LoadSceneBack()
    {
        if (NullScene.IsMoving)
            return;
        Common.PlaySe("SE_CANCEL");
        NullScene.MoveSceneBack(1);
    }

    /// <summary>Opens the card in a slot of the current page. Does nothing if the slot is empty.</summary>
    public void OpenStatus(int num)
    {
        if (FindBookCard(num + PageCardCount * pageNo) is { } bookCard)
            Status.Open(bookCard.Card);
    }

    public void CloseStatus()
    {
        Status.CheckFavorite();
        Status.Close();
        Common.PlaySe("SE_BACK");
    }

    public void OpenStatusNext() => OpenStatusList(1);

    public void OpenStatusBack() => OpenStatusList(-1);

    /// <summary>Shows the next (1) or previous (−1) card that the player has collected.</summary>
    public void OpenStatusList(int add)
    {
        if (add == 0 || m_list_chara.Count == 0)
            return;
        int current = Math.Max(m_list_chara.FindIndex(bookCard => bookCard.Card == Status.Chara), 0);
        int next = kx_u.Repeat(current + add, 0, m_list_chara.Count - 1);
        Status.SlideToCard(m_list_chara[next].Card, fromRight: add > 0);
    }

    public void SetupPage(int num)
    {
        pageNo = kx_u.Repeat(num, 0, pageTotal - 1);
        LabelPage.Text = $"{pageNo + 1}/{pageTotal}";

        for (int i = 0; i < PageCardCount; i++)
        {
            int slot = i + PageCardCount * pageNo;
            var frame = RootCard.Child(i);
            frame.SetActive(slot < cardTotal);
            ShowImage(frame.GetInChildren<Picture>(includeHidden: true), FindBookCard(slot));
        }
    }

    public void CreateCharaList()
    {
        m_list_chara.Clear();
        if (WebMasterData.Instance.IsRecv)
            AddCollectedCards();
        else
            AddSampleCards();
        pageTotal = (cardTotal - 1) / PageCardCount + 1;
    }

    void AddCollectedCards()
    {
        var slots = GroupBySlot(WebMasterData.Instance.Master.masterCard);
        cardTotal = slots.Count;
        for (int slot = 0; slot < slots.Count; slot++)
        {
            var highestForm = slots[slot].Find(card => m_chara_data.CardHistory.Contains(card.id));
            if (highestForm != null)
                m_list_chara.Add(new CharaBookData(CharacterData.CreateNewCard(highestForm.id), slot));
        }
    }

    void AddSampleCards()
    {
        cardTotal = DebugCardCount;
        for (int slot = 0; m_chara_data.GetCharaGot(slot) is { } chara; slot++)
            m_list_chara.Add(new CharaBookData(chara, slot));
    }

    /// <summary>Groups the cards by slot. In each slot, the highest form comes first.</summary>
    static List<List<MasterCard>> GroupBySlot(List<MasterCard> cards)
    {
        var slots = new List<List<MasterCard>>();
        var groups = new Dictionary<string, List<MasterCard>>();
        foreach (var card in cards)
        {
            bool hasGroup = !string.IsNullOrEmpty(card.group_id);
            if (hasGroup && groups.TryGetValue(card.group_id, out var groupSlot))
            {
                groupSlot.Add(card);
                continue;
            }

            List<MasterCard> newSlot = [card];
            slots.Add(newSlot);
            if (hasGroup)
                groups.Add(card.group_id, newSlot);
        }

        return slots.ConvertAll(SortHighestFirst);
    }

    /// <summary>
    /// Sorts the forms of a card by display order, which is higher for evolved forms. Forms with the same display order
    /// are in reverse master data order.
    /// </summary>
    static List<MasterCard> SortHighestFirst(List<MasterCard> forms)
    {
        var lowestFirst = forms.OrderBy(static card => card.display_order);
        return [.. lowestFirst.Reverse()];
    }

    CharaBookData? FindBookCard(int slot) => m_list_chara.Find(bookCard => bookCard.Index == slot);

    /// <summary>Shows the image of a card, or nothing if the slot is empty. Frees the previous image.</summary>
    void ShowImage(Picture picture, CharaBookData? bookCard)
    {
        m_chara_data.UnloadTexture(picture.Texture);
        picture.Texture = null;
        picture.Self.SetActive(bookCard != null);
        if (bookCard != null)
            picture.Texture = m_chara_data.GetCharaTexture(bookCard.Card, CharacterData.CharaTexType.CARD_S);
    }

    void TurnPage(int add)
    {
        Common.PlaySe("SE_NEXT");
        SetupPage(pageNo + add);
    }
}
