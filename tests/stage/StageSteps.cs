using System.Numerics;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>The steps of a player through a stage. What happens on the board is told to the result.</summary>
class StageSteps(StartWorld world)
{
    static readonly string[] rewards =
        ["RootRankUp", "RootFirstGift", "RootClearRank", "RootOrnament", "RootClearBonus", "RootSoundCollection", "RootTreeReward", "RootPointReward"];

    public TestHost Host => world.Host;

    public static SceneGameResult Result => SceneObject.Find<SceneGameResult>();

    public void See(string scene) => world.See(scene);

    public void Tap(string path) => world.Tap(path);

    public string Answer(string button) => world.Answer(button);

    /// <summary>From the sheet to the team, past the pages that tell of the stage.</summary>
    public void ChooseTeam()
    {
        See("PazzleEntrance");
        Tap("NextButton");
        Host.Until(() => Host.Get("TeamPanel").Shown && !CommonSceneChangeFade.Instance.IsMove);
        while (Host.Get("StoryRoot").Shown)
            Tap("StoryRoot/shade");
    }

    /// <summary>Starts the stage and ends it at once.</summary>
    public void Play(int score, int[]? boxes = null, int bonus = 0)
    {
        Tap("StartButton");
        AwaitPuzzle();
        End(score, boxes, bonus);
    }

    /// <param name="boxes">The places of the boxes picked up among the rewards of the start.</param>
    /// <param name="bonus">What the rhythm part has added.</param>
    public static void End(int score, int[]? boxes = null, int bonus = 0)
    {
        boxes ??= [];
        Result.SetScore(score, 940);
        Result.SetBonus(bonus, false);
        Result.SetCoin(300);
        Result.SetPresent([.. boxes.Select(static box => $"item_{box}")], boxes);
        SceneObject.Find<SceneGame>().SetSceneActive("GameResult", true);
    }

    public void AwaitPuzzle()
    {
        See("Game");
        Host.Until(() => Result != null && !CommonLoading.Instance.NormalLoading.Shown);
    }

    /// <summary>From the team over a cleared puzzle in a hot hall to its song.</summary>
    public void PlayToSong()
    {
        Tap("StartButton");
        AwaitPuzzle();
        var time = SceneObject.Find<PazzleTime>();
        Host.Until(() => time.IsBusy(true, true));
        SceneObject.Find<PazzleScore>().AddScore(10_000);
        SceneObject.Find<PazzleTensionGauge>().SetGaugeValue(20);
        time.ChangeGameSec(1);
        var song = SceneObject.Find<RhythmMain>();
        Host.Until(() => song.Self.Shown, 1200);
    }

    /// <summary>Goes through the whole curtain call: takes every reward, reads every notice, and taps where a tap is awaited.</summary>
    /// <returns>The titles of the dialogs, with what they brought.</returns>
    public List<string> Leave(string scene)
    {
        var seen = TakeRewards(static () => Scenes.Active != "Game");
        See(scene);
        return seen;
    }

    /// <summary>The prize that is handed over, without the colour of its number.</summary>
    public static string PrizeOf(TestHost host, string root) => host.Text(root + "/name").Replace("[emphasis]", "").Replace("[-]", "");

    public List<string> TakeRewards(Func<bool> until)
    {
        List<string> seen = [];
        for (int i = 0; i < 300 && !until(); i++)
        {
            if (StartWorld.CanTap("PanelDialog/ok") && Array.Find(rewards, root => Host.Get(root).Shown) is { } root)
            {
                seen.Add($"{Host.Text(root + "/title")} {PrizeOf(Host, root)}".TrimEnd());
                Tap("PanelDialog/ok");
            }
            else if (StartWorld.CanTap("Buttons/Ok"))
            {
                Answer("Ok");
            }
            else if (Host.Get("TapGuide").Shown)
            {
                // Slow hands hold for a second.
                Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
                Host.Drag(middle, middle, 60);
            }
            Host.Frames(10);
        }
        return seen;
    }
}
