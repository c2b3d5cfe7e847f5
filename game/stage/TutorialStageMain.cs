using net;

namespace Velmira;

/// <summary>Stands in for a stage while the puzzle is being built: the player reads so and goes on with the tutorial.</summary>
public class TutorialStageMain : ScreenMain
{
    protected override void OnStart() => StartRoutine(FadeIn());

    public void PushNext()
    {
        if (busy)
            return;
        busy = true;
        Common.PlaySe("SE_OK");
        ModifyStep();
    }

    void ModifyStep() => WebAPI.UserModifyStep(UserModifyStepCallback, UserPrefs.Instance.User.Profile.stepId + 1, "");

    public void UserModifyStepCallback(ResponseUserModifyStep response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(ModifyStep);
            return;
        }
        UserPrefs.Instance.WebSetProfileInfo(response.profile, false);
        Exit(static () => NullScene.MoveSceneBack(1));
    }
}
