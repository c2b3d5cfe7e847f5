using net;

namespace Velmira;

/// <summary>The scenarios and what the player has read of them.</summary>
public class ScenarioData : Component
{
    /// <summary>A scenario with its chapters in their order.</summary>
    public class ScenarioT
    {
        public string ScenarioId = "";
        public MasterScenario MasterScenario = new();
        public List<ChapterT> Chapter = [];

        public int ChapterMax => Chapter.Count;

        public int ChapterOpenMax => Chapter.Count(static chapter => chapter.State != ChapterState.Closed);

        public int ChapterReadCnt => Chapter.Count(static chapter => chapter.State == ChapterState.Read);
    }

    /// <summary>The server alone decides when a chapter opens.</summary>
    public class ChapterT
    {
        public MasterScenarioChapter MasterChapter = new();
        public int State;
    }

    /// <summary>In the order of the menu.</summary>
    public List<ScenarioT> ScenarioList { get; private set; } = [];

    /// <summary>Reads all from the master data and the player's state.</summary>
    public void Init()
    {
        ScenarioList = [];
        if (!Logined.Instance.IsLogined || WebMasterData.Instance.Master is not { masterScenario: { } scenarios, masterScenarioChapter: { } chapters })
            return;
        var states = UserPrefs.Instance.User.ChapterInfo;
        foreach (var scenario in chapters.Where(static row => row.data_type != 0).GroupBy(static row => row.scenario_id))
        {
            var master = scenarios.Find(row => row.id == scenario.Key);
            if (master == null)
                Log.Line($"masterScenario: Id={scenario.Key} no find master");
            ScenarioList.Add(new ScenarioT
            {
                ScenarioId = scenario.Key,
                MasterScenario = master ?? new MasterScenario(),
                Chapter = [.. from row in scenario
                    orderby row.chapter_index
                    select new ChapterT { MasterChapter = row, State = states.Find(info => info.chapterId == row.id)?.state ?? ChapterState.Closed }],
            });
        }
        ScenarioList = [.. ScenarioList.OrderByDescending(static scenario => scenario.MasterScenario.display_order)];
        foreach (var scenario in ScenarioList)
            Log.Line($"ScenarioId={scenario.ScenarioId} Chapters={scenario.ChapterMax}");
    }
}
