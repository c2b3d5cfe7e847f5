namespace Velmira;

/// <summary>The stage list of a main episode or side story.</summary>
public class StoryChapterSelect : StoryStageList;
