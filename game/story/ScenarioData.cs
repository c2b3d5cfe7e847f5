using net;

namespace Velmira;

/// <summary>All scenarios, with the player's reading progress.</summary>
public class ScenarioData : Component
{
    /// <summary>A scenario with its chapters in reading order.</summary>
    public class ScenarioT
    {
        public string ScenarioId = "";
        public MasterScenario MasterScenario = new();
        public List<ChapterT> Chapter = [];

        public int ChapterMax => Chapter.Count;

        public int ChapterOpenMax => Chapter.Count(static chapter => chapter.State != ChapterState.Closed);

        public int ChapterReadCnt => Chapter.Count(static chapter => chapter.State == ChapterState.Read);
    }

    /// <summary>A chapter and its <see cref="ChapterState"/>.</summary>
    public class ChapterT
    {
        public MasterScenarioChapter MasterChapter = new();
        public int State;
    }

    /// <summary>The scenarios in the order of the menu.</summary>
    public List<ScenarioT> ScenarioList { get; private set; } = [];

    /// <summary>Builds the list from the master data and the player's progress.</summary>
    public void Init()
    {
        ScenarioList = [];
        if (!Logined.Instance.IsLogined)
            return;

        if (WebMasterData.Instance.Master is not { masterScenario: { } scenarios, masterScenarioChapter: { } chapters })
            return;

        foreach (var group in chapters.Where(static row => row.IsInUse).GroupBy(static row => row.scenario_id))
        {
            var master = scenarios.Find(row => row.id == group.Key);
            if (master == null)
                Log.Line($"masterScenario: Id={group.Key} no find master");

            ScenarioList.Add(new ScenarioT
            {
                ScenarioId = group.Key,
                MasterScenario = master ?? new MasterScenario(),
                Chapter = [.. group.OrderBy(static row => row.chapter_index).Select(CreateChapter)],
            });
        }

        ScenarioList = [.. ScenarioList.OrderByDescending(static scenario => scenario.MasterScenario.display_order)];
        foreach (var scenario in ScenarioList)
            Log.Line($"ScenarioId={scenario.ScenarioId} Chapters={scenario.ChapterMax}");
    }

    static ChapterT CreateChapter(MasterScenarioChapter row)
    {
        var info = UserPrefs.Instance.User.ChapterInfo.Find(info => info.chapterId == row.id);
        return new ChapterT { MasterChapter = row, State = info?.state ?? ChapterState.Closed };
    }
}
