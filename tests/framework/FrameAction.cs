namespace Velmira.Tests.Framework;

/// <summary>Runs an action every frame.</summary>
public class FrameAction : Component
{
    public Action Do = () => { };

    protected override void OnFrame() => Do();
}
