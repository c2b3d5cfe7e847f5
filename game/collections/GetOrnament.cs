namespace Velmira;

/// <summary>An ornament piece that flies to the tree and disappears when it arrives.</summary>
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
