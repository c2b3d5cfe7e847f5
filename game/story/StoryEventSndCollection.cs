namespace Velmira;

/// <summary>Panel of an event in which players win parts of music records in stages.</summary>
public class StoryEventSndCollection : StoryEventPanel;
