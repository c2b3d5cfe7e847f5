namespace Velmira;

/// <summary>A piece that flies to the ornament board and is gone once it has landed.</summary>
public class GetOrnament : Component
{
    AnimPlayer flightAnimation;
    bool AnimationFinish;

    protected override void OnCreate() => flightAnimation = Get<AnimPlayer>();

    protected override void OnFrame()
    {
        if (AnimationFinish || flightAnimation.NormalizedTime < 1)
            return;
        Common.PlaySe("SE_DL_END");
        AnimationFinish = true;
        Self.SetActive(false);
    }
}
