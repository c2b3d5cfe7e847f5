using System.Numerics;
using net;

namespace Velmira;

/// <summary>A group of gachas in the menu.</summary>
public sealed class GachaBanner : Component
{
    public Picture Picture;

    /// <summary>What the draw promises, and how long it is open; each lies on a plate of its own.</summary>
    public Label Promise, TimeLeft;

    public GachaDraw One, Eleven;

    /// <summary>Of a gacha that takes bought stones alone.</summary>
    public Label PaidPrice;

    /// <summary>Where the buttons stand when there are two.</summary>
    (Vector3 One, Vector3 Eleven)? places;

    public void Show(List<MasterGacha> group, Texture? picture)
    {
        if (picture != null)
            Picture.Texture = picture;
        var promise = group.Find(static gacha => gacha.fixed_count > 0);
        ShowWord(Promise, promise == null ? "" : $"{CharacterCardData.GetRarityT(promise.fixed_rarity)}以上{promise.fixed_count}まいおやくそく");
        ShowWord(TimeLeft, string.IsNullOrEmpty(group[0].close_at) ? "" : "あと" + StoryMain.GetLeftTime(group[0].close_at));

        (One.Self.Position, Eleven.Self.Position) = places ??= (One.Self.Position, Eleven.Self.Position);
        One.Self.SetActive(false);
        Eleven.Self.SetActive(false);
        foreach (var gacha in group)
        {
            var button = ButtonOf(gacha);
            button.Self.SetActive(true);
            button.Price.Text = $"{gacha.cost_count:N0}";
        }
        bool paidOnly = group[0].cost_item_id == GachaMenuData.PaidJewel;
        PaidPrice.Self.Parent.SetActive(paidOnly);
        PaidPrice.Text = $"{group[0].cost_count:N0}";
        var first = ButtonOf(group[0]);
        // Both buttons begin at the same edge there: the wide one would else reach out of the screen.
        if (paidOnly)
            first.Self.Position = One.Self.Position + new Vector3((first.Width - One.Width) / 2f, 0, 0);
        else if (group.Count == 1)
            first.Self.Position = (One.Self.Position + Eleven.Self.Position) / 2;
    }

    GachaDraw ButtonOf(MasterGacha gacha) => gacha.draw_count == GachaMenuMain.Eleven ? Eleven : One;

    static void ShowWord(Label word, string text)
    {
        word.Self.Parent.SetActive(text != "");
        word.Text = text;
    }
}
