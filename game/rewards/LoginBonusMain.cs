namespace Velmira;

/// <summary>The first screen after the title. It leads on to home.</summary>
public class LoginBonusMain : Component
{
    protected override void OnStart() => NullScene.MoveNextRootScene("Home");
}
