namespace Velmira;

/// <summary>The stages of an event with places.</summary>
public class StoryEventScoreAttackRankingDifficulty : StoryStageList;
