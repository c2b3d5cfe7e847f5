using System.Numerics;
using net;

namespace Velmira;

/// <summary>Banner in the gacha menu, with buttons to draw one or eleven cards.</summary>
public sealed class GachaBanner : Component
{
    public Picture Picture;

    // The guaranteed rarity, and the limit of time or draws. The parent of each label is its background.
    public Label Promise, Limit;

    public GachaDraw One, Eleven;

    /// <summary>Price of a gacha that only accepts paid stones.</summary>
    public Label PaidPrice;

    /// <summary>Positions of the buttons when both are visible.</summary>
    (Vector3 One, Vector3 Eleven)? buttonPositions;

    public void Show(List<MasterGacha> group, Texture? picture)
    {
        if (picture != null)
            Picture.Texture = picture;

        var guaranteed = group.Find(static gacha => gacha.fixed_count > 0);
        SetTextOrHide(Promise, guaranteed == null ? "" : GetGuarantee(guaranteed));

        SetTextOrHide(Limit, GetLimit(group));

        ShowButtons(group);
        PlaceButtons(group);
    }

    /// <summary>Returns the text for a large draw that guarantees some cards of a minimum rarity.</summary>
    static string GetGuarantee(MasterGacha gacha) =>
        $"{gacha.draw_count}回なら{CharacterCardData.GetRarityWithoutStep(gacha.fixed_rarity)}以上が{gacha.fixed_count}まい";

    /// <summary>Returns a text with the remaining time, or one for gachas that can be drawn only once. Otherwise, "".</summary>
    static string GetLimit(List<MasterGacha> group)
    {
        var gacha = group[0];
        if (!Period.IsUnlimited(gacha.open_at, gacha.close_at))
            return "あと" + StoryMain.GetLeftTime(gacha.close_at);
        if (!GachaMenuData.IsOnceOnly(gacha))
            return "";
        return group.Count > 1 ? "それぞれ一度だけ" : "一度だけ";
    }

    void ShowButtons(List<MasterGacha> group)
    {
        One.Self.SetActive(false);
        Eleven.Self.SetActive(false);
        foreach (var gacha in group)
        {
            var button = GetButton(gacha);
            button.Self.SetActive(true);
            button.Price.Text = $"{gacha.cost_count:N0}";
        }

        PaidPrice.Self.Parent.SetActive(CostsPaidStonesOnly(group));
        PaidPrice.Text = $"{group[0].cost_count:N0}";
    }

    void PlaceButtons(List<MasterGacha> group)
    {
        buttonPositions ??= (One.Self.Position, Eleven.Self.Position);
        One.Self.Position = buttonPositions.Value.One;
        Eleven.Self.Position = buttonPositions.Value.Eleven;

        var firstButton = GetButton(group[0]);
        // If the wide button for paid stones were centered, it would extend past the edge of the screen.
        if (CostsPaidStonesOnly(group))
            AlignLeftEdges(firstButton, One);
        else if (group.Count == 1)
            firstButton.Self.Position = (One.Self.Position + Eleven.Self.Position) / 2;
    }

    static void AlignLeftEdges(GachaDraw button, GachaDraw reference)
    {
        float extraWidth = button.Width - reference.Width;
        button.Self.Position = reference.Self.Position + new Vector3(extraWidth / 2, 0, 0);
    }

    static bool CostsPaidStonesOnly(List<MasterGacha> group) => group[0].cost_item_id == ItemIds.PaidStonesInGacha;

    GachaDraw GetButton(MasterGacha gacha) => gacha.draw_count == GachaMenuMain.MultiDrawCount ? Eleven : One;

    static void SetTextOrHide(Label label, string text)
    {
        label.Self.Parent.SetActive(text != "");
        label.Text = text;
    }
}
