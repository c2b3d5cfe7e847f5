namespace Velmira;

/// <summary>A curtain that crosses the screen while the panels behind it change.</summary>
public class CommonSceneChangeFade : Component
{
    public static CommonSceneChangeFade Instance => null!;

    public bool IsMove => false;

    public bool IsCenterStop => false;

    public void StartMove(float in_time, float stop_time, float out_time, Action? center_stop_callback)
    {
    }
}
