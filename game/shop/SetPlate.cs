namespace Velmira;

/// <summary>Summary of an item set, shown in the list of sets and above its contents.</summary>
public sealed class SetPlate : Component
{
    public Picture Picture;
    public Label Name, Price, Stones;

    // Remaining number of purchases, and remaining time on sale. Each label is hidden if there is no such limit.
    public Label Limit, Period;

    public void Show(ShopData.SetItemT set, Texture? picture, string stones)
    {
        Picture.Self.SetActive(picture != null);
        Picture.Texture = picture;
        Name.Text = set.Item.name;
        Price.Text = $"金額　{set.Dia.currency_num:N0}円";
        Stones.Text = stones;

        bool isLimited = set.Item.limit_count > 0;
        int remainingPurchases = Math.Max(set.Item.limit_count - set.Buy.payCount, 0);
        SetTextOrHide(Limit, isLimited ? $"{remainingPurchases}回限定" : "");
        SetTextOrHide(Period, set.Period);
    }

    static void SetTextOrHide(Label label, string text)
    {
        label.Self.SetActive(text != "");
        label.Text = text;
    }
}
