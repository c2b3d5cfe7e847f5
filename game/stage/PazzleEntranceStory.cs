namespace Velmira;

/// <summary>The pages that tell of a stage.</summary>
public class PazzleEntranceStory : Component
{
    public List<Texture?> StoryImage = [];
}
