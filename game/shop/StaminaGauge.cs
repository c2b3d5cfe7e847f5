namespace Velmira;

public sealed class StaminaGauge : Component
{
    public Label Value;
    public Sprite Fill;

    int fullWidth;

    public void Show(ShopData.StaminaT stamina)
    {
        Value.Text = $"{stamina.NowValue}/{stamina.LimitValue}";
        if (fullWidth == 0)
            fullWidth = Fill.Width;
        float ratio = Math.Clamp((float)stamina.NowValue / stamina.LimitValue, 0, 1);
        Fill.Width = (int)(ratio * fullWidth);
    }
}
