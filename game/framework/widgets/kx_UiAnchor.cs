namespace Velmira;

/// <summary>Keeps objects at their distance from the upper or lower edge when the screen is taller than the design.</summary>
public class kx_UiAnchor : Component
{
    public UiRoot Root;
    public SceneObject[] TargetArray = [];
    public bool ExecuteOnStart = true;
    public bool ExecuteOnUpdate;

    /// <summary>Heights in the design; moving from there, an object never drifts.</summary>
    float[] designY;

    protected override void OnCreate()
    {
        if (Root == null)
            Root = Get<UiRoot>();
        designY = Array.ConvertAll(TargetArray, static target => target == null ? 0 : target.Position.Y);
    }

    protected override void OnStart()
    {
        if (ExecuteOnStart)
            Execute();
    }

    protected override void OnFrame()
    {
        if (ExecuteOnUpdate)
            Execute();
    }

    public void Execute()
    {
        for (int i = 0; Root != null && i < TargetArray.Length; i++)
        {
            if (TargetArray[i] != null)
                TargetArray[i].Position = TargetArray[i].Position with { Y = CalcAnchorPos(Root, designY[i]) };
        }
    }

    public static void BringAnchorPosY(UiRoot root, SceneObject trans) =>
        trans.Position = trans.Position with { Y = CalcAnchorPos(root, trans.Position.Y) };

    /// <summary>The height that keeps an object's distance from the nearer edge on a screen taller than the design.</summary>
    public static int CalcAnchorPos(UiRoot root, float pos_y)
    {
        float screenAspect = (float)Screen.Height / Screen.Width;
        float half = root.ManualWidth * screenAspect * 0.5f;
        float distance = half - (root.ManualHeight * 0.5f - Math.Abs(pos_y));
        return (int)(pos_y >= 0 ? distance : -distance);
    }
}
