using System.Numerics;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Simulates a player in a stage. Tests can skip the puzzle with <see cref="EndPuzzle"/>.</summary>
class StageSteps(StartupGame game)
{
    /// <summary>Number of coins collected in each puzzle that ends with <see cref="EndPuzzle"/>.</summary>
    public const int CoinsFromPuzzle = 300;

    static readonly string[] RewardPanels =
        ["RootRankUp", "RootFirstGift", "RootClearRank", "RootOrnament", "RootClearBonus", "RootSoundCollection", "RootTreeReward", "RootPointReward"];

    public TestHost Host => game.Host;

    public static SceneGameResult Result => SceneObject.Find<SceneGameResult>();

    public void WaitForScene(string scene) => game.WaitForScene(scene);

    public void Tap(string path) => game.Tap(path);

    public string AnswerDialog(string button) => game.AnswerDialog(button);

    /// <summary>Goes from the first panel to the team panel, and closes the story.</summary>
    public void OpenTeamPanel()
    {
        WaitForScene("PazzleEntrance");
        Tap("NextButton");
        Host.RunUntil(() => Host.Get("TeamPanel").IsShown && !CommonSceneChangeFade.Instance.IsMove);
        while (Host.Get("StoryRoot").IsShown)
            Tap("StoryRoot/shade");
    }

    public void StartAndEndPuzzle(int score, int[]? boxes = null, int bonus = 0)
    {
        Tap("StartButton");
        WaitForPuzzle();
        EndPuzzle(score, boxes, bonus);
    }

    /// <summary>Ends the puzzle with the given result.</summary>
    /// <param name="boxes">For each present box that was picked up, the index of its reward.</param>
    /// <param name="bonus">The bonus from the rhythm game.</param>
    public static void EndPuzzle(int score, int[]? boxes = null, int bonus = 0)
    {
        boxes ??= [];
        Result.SetScore(score, init_score: 0);
        Result.SetBonus(bonus, is_perfect: false);
        Result.SetCoin(CoinsFromPuzzle);
        Result.SetPresent([], boxes);
        SceneObject.Find<SceneGame>().SetSceneActive("GameResult", true);
    }

    public void WaitForPuzzle()
    {
        WaitForScene("Game");
        Host.RunUntil(() => Result != null && !CommonLoading.Instance.NormalLoading.IsShown);
    }

    /// <summary>Starts the stage, clears the puzzle with full tension and waits for the song.</summary>
    public void PlayUntilSong()
    {
        Tap("StartButton");
        WaitForPuzzle();

        // The puzzle starts with an animation. Wait until the time is running.
        var time = SceneObject.Find<PazzleTime>();
        Host.RunUntil(() => time.IsBusy(fever_check: true, bomb_check: true));

        SceneObject.Find<PazzleScore>().AddScore(10_000);
        var tension = SceneObject.Find<PazzleTensionGauge>();
        tension.SetGaugeValue(tension.MeterMax);
        time.ChangeGameSec(sec: 1);

        var song = SceneObject.Find<RhythmMain>();
        Host.RunUntil(() => song.Self.IsShown, 1200);
    }

    /// <summary>Collects all rewards and waits for a scene. Returns the title, name and count of each.</summary>
    public List<string> FinishResult(string scene)
    {
        var titles = TakeRewards(static () => Scenes.Active != "Game");
        WaitForScene(scene);
        return titles;
    }

    /// <summary>Returns the name and count of a reward, without the color tags.</summary>
    public static string GetRewardText(TestHost host, string root) => host.Text(root + "/name").Replace("[emphasis]", "").Replace("[-]", "");

    /// <summary>Collects rewards until a condition is true. Returns the title, name and count of each.</summary>
    public List<string> TakeRewards(Func<bool> isDone)
    {
        List<string> titles = [];
        for (int i = 0; i < 300 && !isDone(); i++)
        {
            string? panel = Array.Find(RewardPanels, panel => Host.Get(panel).IsShown);
            if (panel != null && StartupGame.CanTap("PanelDialog/ok"))
            {
                titles.Add($"{Host.Text(panel + "/title")} {GetRewardText(Host, panel)}".TrimEnd());
                Tap("PanelDialog/ok");
            }
            else if (StartupGame.CanTap("Buttons/Ok"))
            {
                AnswerDialog("Ok");
            }
            else if (Host.Get("TapGuide").IsShown)
            {
                // Press for a second, which also counts as a tap.
                Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
                Host.Drag(middle, middle, 60);
            }

            Host.RunFrames(10);
        }

        return titles;
    }
}
