using System.Numerics;

namespace Velmira;

/// <summary>Scales an object to fit screens whose aspect ratio differs from the design's.</summary>
public class kx_ScreenAdjust : Component
{
    const float MinScale = 0.7f, MaxScale = 1.3f;

    /// <summary>Aspect ratio of the design: height divided by width.</summary>
    public static float BASE_ASPECT = (float)Screen.Height / Screen.Width;

    /// <summary>The most recently applied scale.</summary>
    public static Vector2 ADJUST_RATE = Vector2.One;

    /// <summary>Whether <see cref="UiAdjustScale"/> has an effect.</summary>
    public static bool UiScreenAdjust = true;

    public bool ScreenAdjust = true;

    protected override void OnCreate()
    {
        if (ScreenAdjust)
            AdjustScale(Self);
    }

    /// <summary>Scales an object so that the design is as wide as the screen, within limits.</summary>
    public static void AdjustScale(SceneObject trans)
    {
        // The design is the screen size that the layouts were made for. BASE_ASPECT is its height divided by its width.
        // Scaled to the height of this screen, it is designWidth wide. The limits apply if BASE_ASPECT is invalid.
        const int MinDesignWidth = 1;
        int maxDesignWidth = Screen.Height * 2;
        float designWidth = kx_u.Clamp(Screen.Height / BASE_ASPECT, MinDesignWidth, maxDesignWidth);

        float rate = kx_u.Clamp(Screen.Width / designWidth, MinScale, MaxScale);
        if (rate != trans.Scale.Y)
        {
            trans.Scale = new Vector3(rate, rate, 1);
            kx_u.PRINT($"Adjust {trans.Name} : {rate}");
        }

        ADJUST_RATE = new Vector2(rate);
    }

    public static void UiAdjustScale(SceneObject trans)
    {
        if (UiScreenAdjust)
            AdjustScale(trans);
    }
}
