namespace Velmira;

/// <summary>The pages of a stage's story.</summary>
public class PazzleEntranceStory : Component
{
    public List<Texture?> StoryImage = [];
}
