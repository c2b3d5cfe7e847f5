namespace Velmira;

/// <summary>The stages of a plain event, and what its points bring next.</summary>
public class StoryEventDifficulty : StoryEventStageList
{
    public override void MakeHud()
    {
        base.MakeHud();
        Main.EventDetail.MakeReward();
    }
}
