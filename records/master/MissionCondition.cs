namespace net;

/// <summary>Kinds of progress that missions track. Values of <see cref="MasterMission.condition_type"/>.</summary>
public enum MissionCondition
{
    StagesCleared = 1,
    MainStageCleared = 2,
    StagesWithRankA = 3,
    StagesWithRankS = 4,
    LikePoints = 5,
    SkillsUsed = 7,
    DaysLoggedIn = 9,

    /// <summary>The player must receive the rewards of all other missions with the same <c>mission_type</c>.</summary>
    AllReceived = 10,

    CardsDrawn = 11,
    Lessons = 12,
    Evolutions = 13,
    UserRank = 14,
    Greetings = 15,
    ChaptersRead = 17,
    RainbowNotes = 19,
    PerfectRhythmParts = 20,
    TransferCodeMade = 21,
    TeamSaved = 22,
}
