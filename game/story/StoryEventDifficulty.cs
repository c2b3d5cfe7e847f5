namespace Velmira;

/// <summary>The stage list of a simple event, with the next reward for event points.</summary>
public class StoryEventDifficulty : StoryStageList
{
    public NextReward NextReward;

    public override void MakeHud()
    {
        base.MakeHud();
        NextReward.Self.SetActive(Episode.EventReward.Count > 0);
        NextReward.Show(Episode);
    }
}
