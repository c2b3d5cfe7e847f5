using System.Collections;

namespace Velmira;

/// <summary>The first screen after the title. It leads on to home.</summary>
public class LoginBonusMain : Component
{
    protected override void OnStart() => StartRoutine(GoHome());

    static IEnumerator GoHome()
    {
        yield return UserPrefs.Instance.FetchHome();
        NullScene.MoveNextRootScene("Home");
    }
}
