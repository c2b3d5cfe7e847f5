using System.Collections;
using System.Xml.Linq;

namespace Velmira.Tests.Window;

/// <summary>
/// Starts the game with the <see cref="SamplePlayer"/> and skips the logos and the title. Then opens what a developer
/// wants to try: a screen, a story, a stage, the skill of a card, or a sound.
/// </summary>
sealed class QuickStart : Component
{
    const string Usage = """
        Usage: ./try [SCREEN | STORY | STAGE | CARD | SOUND] [--full | --empty | --day DAY] [--read | --walk FILE]
          SCREEN  the name of a scene file, such as CharaList. The default is Home.
          STORY   the name of a script, such as ep02_01, or a mark in it, such as ep02_01#clear.
          STAGE   the ID of a stage, such as stg_01_0002. Opens its entrance.
          CARD    the ID of an idol's card, such as crd_31_0001. Starts a stage in which her skill is always ready.
          SOUND   the name of music or a sound effect, such as SE_OK. Plays it on the home screen, an effect again and again.
          --full  a player who can't hold any more cards, coins and other items.
          --empty a player who owns nothing but the first team.
          --day   a player who has played on every day before this one, such as 21.
          --read  reads the story by itself and saves a picture of each text in artifacts/story.
          FILE    a list of taps to play. Puzzles and songs are played automatically.
        """;

    public const string HomeScreen = "Home", StoryScreen = "ScenarioNovel";

    const string LoginBonusScreen = "LoginBonus", StageEntrance = "PazzleEntrance";

    const int CenterIdol = 0;

    /// <summary>Seconds between the starts of a repeated sound effect.</summary>
    const float EffectInterval = 3;

    static string screen = HomeScreen;
    static bool triesSkill;
    static string? sound;

    /// <summary>Runs the game until it is closed. Returns the exit code.</summary>
    public static int Run(string[] args)
    {
        string target = args.Where((_, i) => IsTarget(args, i)).FirstOrDefault(HomeScreen);
        Boxes boxes = Boxes.Normal;
        if (args.Contains("--full"))
            boxes = Boxes.Full;
        else if (args.Contains("--empty"))
            boxes = Boxes.Empty;

        bool readsStory = args.Contains("--read");
        if (readsStory && !HasStory(target))
        {
            Console.Error.WriteLine($"There is no story \"{target}\" to read.\n{Usage}");
            return 2;
        }

        int? day = GetDay(args);
        if (day < 2)
        {
            Console.Error.WriteLine($"\"--day\" needs a number from 2.\n{Usage}");
            return 2;
        }

        // Keep the save in the build's folder, so that the developer's own progress is safe.
        if (Environment.GetEnvironmentVariable("VELMIRA_DATA") == null)
            Files.UseFolder(Path.Combine(ContentFolder.Root, "../sample-player", day == null ? $"{boxes}" : $"Day{day}"));
        if (day != null)
            SkipDays(SimulatedPlayer.Prepare(Files.Folder, day.Value));

        using (var player = new SamplePlayer(Files.Folder, boxes))
        {
            if (readsStory)
            {
                StoryReader.StartLabel = target;
                new SceneObject("StoryReader").Add<StoryReader>();
            }
            else if (player.HasStage(target))
            {
                PazzleEntrance.StoryId = target;
                screen = StageEntrance;
                int daysUntilOpen = player.GetDaysUntilOpen(target);
                if (daysUntilOpen > 0)
                    Console.WriteLine($"This stage opens in {daysUntilOpen} days.");
                SkipDays(daysUntilOpen);
            }
            else if (player.TrySetCenterIdol(target))
            {
                screen = StageEntrance;
                triesSkill = true;
            }
            else if (HasStory(target))
            {
                // Normally, a story starts at a label when it continues after a stage.
                ScenarioNovelMain.FromPazzle = true;
                ScenarioNovelMain.FromPazzleScenario = target;
                screen = StoryScreen;
            }
            else if (HasSound(target))
            {
                sound = target;
            }
            else if (Scenes.Exists(target))
            {
                screen = target;
                if (screen == LoginBonusScreen)
                    player.AllowLoginBonus();
            }
            else
            {
                Console.Error.WriteLine($"There is no screen, story, stage, idol's card or sound \"{target}\".\n{Usage}");
                return 2;
            }
        }

        new SceneObject("QuickStart").Add<QuickStart>();
        if (args.Contains("--walk"))
            new SceneObject("AutoPlayer").Add<AutoPlayer>();
        return Velmira.Program.Main();
    }

    /// <summary>Returns the number after "--day", or 0 if it is missing or invalid. Null without this option.</summary>
    static int? GetDay(string[] args)
    {
        int index = Array.IndexOf(args, "--day");
        if (index < 0)
            return null;
        return int.TryParse(args.ElementAtOrDefault(index + 1), out int day) ? day : 0;
    }

    /// <summary>Returns whether an argument is neither an option nor the value of one.</summary>
    static bool IsTarget(string[] args, int index)
    {
        bool isOption = args[index].StartsWith("--", StringComparison.Ordinal);
        bool isValue = index > 0 && args[index - 1] is "--walk" or "--day";
        return !isOption && !isValue;
    }

    /// <summary>Returns whether a start label, such as "ep02_01" or "ep02_01#clear", exists.</summary>
    static bool HasStory(string label)
    {
        var (name, mark) = NovelScript.ReadLabel(label);
        string file = Path.Combine(ContentFolder.Root, "Scenario", name + ".txt");
        return File.Exists(file) && NovelScript.Read(File.ReadAllText(file)).Find(mark) >= 0;
    }

    static bool HasSound(string name)
    {
        var sounds = XDocument.Load(Path.Combine(ContentFolder.Root, "Resources/BundlePrefab/SoundManager.xml"));
        return sounds.Descendants("Item").Any(item => (string?)item.Attribute("name") == name);
    }

    /// <summary>Moves the game's clock ahead, unless the developer has already chosen a day.</summary>
    static void SkipDays(int days)
    {
        const string Variable = "VELMIRA_DAYS";
        if (days == 0 || Environment.GetEnvironmentVariable(Variable) != null)
            return;
        Console.WriteLine($"The game starts with {Variable}={days}.");
        Environment.SetEnvironmentVariable(Variable, $"{days}");
    }

    protected override void OnCreate() => Self.Keep();

    protected override void OnStart() => StartRoutine(OpenScreen());

    protected override void OnFrame()
    {
        if (triesSkill)
            ChargeSkill();
    }

    IEnumerator OpenScreen()
    {
        while (Scenes.Active != "CoLogo")
            yield return null;
        SkipLogos(SceneObject.Find<CoLogoMain>());

        while (!IsOpen("Title"))
            yield return null;

        // Skip Home, because the server sends new bonuses only once, to the first screen that needs the home data.
        if (screen == LoginBonusScreen)
            NullScene.MoveNextRootScene(LoginBonusScreen);
        else
            yield return OpenFromHome();
    }

    IEnumerator OpenFromHome()
    {
        yield return UserPrefs.Instance.FetchHome();
        NullScene.MoveNextRootScene(HomeScreen);

        while (!IsOpen(HomeScreen))
            yield return null;
        if (sound != null)
            StartRoutine(PlaySound(sound));
        if (screen == HomeScreen)
            yield break;

        Bars.Close();
        NullScene.MoveNextScene(screen);
        if (triesSkill)
            yield return StartStage();
    }

    static IEnumerator PlaySound(string name)
    {
        bool isMusic = kx_SystemSound.Instance.GetBgmIndex(name) >= 0;
        if (isMusic)
        {
            Common.PlayBgm(name);
            yield break;
        }

        while (true)
        {
            Common.PlaySe(name);
            yield return Wait.Seconds(EffectInterval);
        }
    }

    static void SkipLogos(CoLogoMain logos)
    {
        logos.FadeTime = Clock.FrameLength;
        logos.LogoWaiteTime = logos.LogoSkipableTime = logos.CautionWaiteTime = logos.CautionSkipableTime = 0;
    }

    static IEnumerator StartStage()
    {
        while (!IsOpen(StageEntrance))
            yield return null;
        var entrance = SceneObject.Find<PazzleEntrance>();
        entrance.Stage.PushNext();

        while (!entrance.Team.Self.IsShown || entrance.IsBusy)
            yield return null;
        // In its first frame, the panel loads the main team.
        yield return null;
        entrance.Team.PushNext();
    }

    /// <summary>Makes the center idol's skill ready again whenever it has been used.</summary>
    static void ChargeSkill()
    {
        var time = SceneObject.Find<PazzleTime>();
        if (time != null && time.IsRunning)
            SceneObject.Find<PazzleCharaDeck>().AddCharge(CenterIdol, PazzleCharaDeck.CHARGE_MAX);
    }

    /// <summary>Returns whether a screen is active and has faded in.</summary>
    public static bool IsOpen(string scene) => Scenes.Active == scene && !NullScene.IsMoving && !kx_uo.IsFade();
}
