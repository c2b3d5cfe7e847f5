namespace Velmira;

/// <summary>The team screen. <see cref="CharacterTeamRoot"/> does most of the work.</summary>
public class SceneCharaTeam : Component
{
    public SceneObject[] AnchorArray = [];

    CharacterTeamRoot m_team_root;

    protected override void OnCreate() => m_team_root = SceneObject.Find<CharacterTeamRoot>();

    protected override void OnStart()
    {
        foreach (var anchor in AnchorArray)
            Common.BringAnchorPosY(Get<UiRoot>(), anchor);
        kx_uo.FadeIn();
        Bars.Open();
    }

    public void PushBack() => m_team_root.PushBack();
}
