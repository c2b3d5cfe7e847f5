using kxpackage;

namespace Velmira;

/// <summary>The story screen. What others leave here decides how it opens.</summary>
public class StoryMain : Component
{
    /// <summary>The panels; one is shown at a time.</summary>
    public enum ModeT
    {
        ScenarioSelect,
        ChapterSelect,
        EventDetail,
        EventDifficulty,
        EventRanking,
        EventRankingDetail,
        EventSndCollection,
        EventScoreAttack,
        EventScoreAttackRanking,
        EventScoreAttackRankingDifficulty,
        EventCollection,
        EventCollectionDetail,
        SndCollectionDetail,
        SndCollectionRule,
        ScoreAttackReward,
        ScoreAttackRule,
        CollectionRule,
    }

    /// <summary>Opens the event of <see cref="FromHomeEventId"/>.</summary>
    public static bool FromHomeEvent;

    public static string FromHomeEventId = "";

    /// <summary>That event was chosen in the scenario menu.</summary>
    public static bool FromScenarioSelect;

    /// <summary>The player turned back at the entrance of the chosen stage.</summary>
    public static bool ReturnPazzleEntrance;

    /// <summary>The player has played the chosen stage.</summary>
    public static bool ReturnPazzle;

    /// <summary>The chosen stage, by its category, episode and id.</summary>
    public static int SelectCategory, SelectEpisodeId;

    public static string SelectStageId = "";

    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool OnceInStory;

    /// <summary>The time until a date of the tables, in its largest unit: 3日, 5時間, 20分.</summary>
    public static string GetLeftTime(string date)
    {
        var left = DateTimeHelper.ConvertStringDate(date) - DateTimeHelper.JstNow();
        return left.Days != 0 ? $"{left.Days}日" : left.Hours != 0 ? $"{left.Hours}時間" : $"{left.Minutes + 1}分";
    }
}
