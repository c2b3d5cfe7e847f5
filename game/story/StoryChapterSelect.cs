namespace Velmira;

/// <summary>The stages of the main story and of side stories.</summary>
public class StoryChapterSelect : StoryStageList;
