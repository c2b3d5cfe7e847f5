namespace Velmira;

/// <summary>Keeps objects at the same distance from the top or bottom edge on screens taller than the design.</summary>
public class kx_UiAnchor : Component
{
    public UiRoot Root;
    public SceneObject[] TargetArray = [];
    public bool ExecuteOnStart = true;
    public bool ExecuteOnUpdate;

    /// <summary>
    /// Original y positions in the design. Positions are always calculated from these, so that rounding errors don't
    /// add up.
    /// </summary>
    float[] designYPositions;

    protected override void OnCreate()
    {
        if (Root == null)
            Root = Get<UiRoot>();
        designYPositions = Array.ConvertAll(TargetArray, static target => target == null ? 0 : target.Position.Y);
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
        if (Root == null)
            return;

        for (int i = 0; i < TargetArray.Length; i++)
        {
            var target = TargetArray[i];
            if (target != null)
                target.Position = target.Position with { Y = CalcAnchorPos(Root, designYPositions[i]) };
        }
    }

    public static void BringAnchorPosY(UiRoot root, SceneObject trans) =>
        trans.Position = trans.Position with { Y = CalcAnchorPos(root, trans.Position.Y) };

    /// <summary>
    /// Converts a y position in the design to one that has the same distance from the nearest edge on a taller screen.
    /// </summary>
    public static int CalcAnchorPos(UiRoot root, float pos_y)
    {
        float screenAspect = (float)Screen.Height / Screen.Width;
        float halfHeight = root.ManualWidth * screenAspect * 0.5f;
        float distanceFromEdge = root.ManualHeight * 0.5f - Math.Abs(pos_y);
        float distanceFromCenter = halfHeight - distanceFromEdge;
        return (int)(pos_y >= 0 ? distanceFromCenter : -distanceFromCenter);
    }
}
