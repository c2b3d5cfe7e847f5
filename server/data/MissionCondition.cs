namespace Velmira.Server;

/// <summary>What a mission counts. The numbers are the values of <c>condition_type</c> in the mission table.</summary>
enum MissionCondition
{
    StagesCleared = 1,
    MainStageCleared = 2,
    StagesWithRankA = 3,
    StagesWithRankS = 4,
    LikePoints = 5,
    SkillsUsed = 7,
    DaysLoggedIn = 9,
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
