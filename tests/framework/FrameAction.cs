namespace Velmira.Tests.Framework;

/// <summary>Looks at the game from inside a frame.</summary>
public class FrameAction : Component
{
    public Action Do = () => { };

    protected override void OnFrame() => Do();
}
