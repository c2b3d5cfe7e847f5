namespace Velmira;

/// <summary>The stage list of an event with a player ranking.</summary>
public class StoryEventScoreAttackRankingDifficulty : StoryStageList;
