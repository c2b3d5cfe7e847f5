namespace Velmira;

/// <summary>An event whose stages hold pieces of records.</summary>
public class StoryEventSndCollection : StoryEventPanel;
