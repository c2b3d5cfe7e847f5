namespace Velmira;

public sealed class StaminaGauge : Component
{
    public Label Value;
    public Sprite Fill;

    int width;

    public void Show(ShopData.StaminaT stamina)
    {
        Value.Text = $"{stamina.NowValue}/{stamina.LimitValue}";
        if (width == 0)
            width = Fill.Width;
        Fill.Width = (int)(Math.Clamp((float)stamina.NowValue / stamina.LimitValue, 0, 1) * width);
    }
}
