namespace Velmira;

/// <summary>The stages of a plain event, and what its points bring next.</summary>
public class StoryEventDifficulty : StoryStageList
{
    public NextReward NextReward;

    public override void MakeHud()
    {
        base.MakeHud();
        NextReward.Show(Episode);
    }
}
