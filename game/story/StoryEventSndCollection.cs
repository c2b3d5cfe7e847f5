namespace Velmira;

/// <summary>Panel of an event in which players collect parts of music records by playing stages.</summary>
public class StoryEventSndCollection : StoryEventPanel;
