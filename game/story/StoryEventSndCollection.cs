namespace Velmira;

/// <summary>Panel of an event in which stages drop pieces of records.</summary>
public class StoryEventSndCollection : StoryEventPanel;
