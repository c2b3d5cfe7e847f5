namespace Velmira;

/// <summary>Panel with the ornament tree of a collection event.</summary>
public class StoryEventCollectionDetail : StoryPanel
{
    public OrnamentCollection Ornament;

    public override void MakeHud() => Ornament.ShowOrnaments(Episode.Event.id);
}
