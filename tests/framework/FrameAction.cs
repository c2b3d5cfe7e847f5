namespace Velmira.Tests.Framework;

/// <summary>Runs an action in each frame.</summary>
public class FrameAction : Component
{
    public Action Do = () => { };

    protected override void OnFrame() => Do();
}
