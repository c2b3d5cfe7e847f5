using Velmira.Tests.Home;

namespace Velmira.Tests.Story;

/// <summary>Extension methods for tests that read stories.</summary>
static class ScenarioGame
{
    public static ScenarioMain Menu => SceneObject.Find<ScenarioMain>();

    /// <summary>Taps a row in one of the lists and waits until the next panel or screen opens.</summary>
    public static void TapRow(this HomeGame game, string panel, int row)
    {
        game.Host.RunFrames(30);
        game.Host.Tap(game.Host.Get(panel + "/BannerGrid").Child(row));
        game.Host.RunFrames(60);
    }

    /// <summary>Taps the text window, which completes the text or shows the next one.</summary>
    public static void TapText(this HomeGame game) => game.Host.TapAt(new(Screen.Width / 2f, Screen.Height * 0.9f));

    /// <summary>Opens a story at a label, as the game does after a stage.</summary>
    public static void OpenStoryAt(this HomeGame game, string label)
    {
        ScenarioNovelMain.FromPazzle = true;
        ScenarioNovelMain.FromPazzleScenario = label;
        game.Open("ScenarioNovel");
    }

    /// <summary>Taps through a story until it ends.</summary>
    /// <param name="choice">Index of the row to tap whenever the story offers choices.</param>
    /// <returns>The displayed texts.</returns>
    public static List<string> ReadToEnd(this HomeGame game, int choice = 0)
    {
        game.WaitForScene("ScenarioNovel");
        List<string> texts = [];
        var window = SceneObject.Find<NovelWindow>();
        var choices = SceneObject.Find<NovelChoices>();
        var engine = SceneObject.Find<NovelEngine>();
        for (int i = 0; !engine.IsEnded; i++)
        {
            Assert.True(i < 2000, $"The story is stuck at: {texts.LastOrDefault()}");
            if (!choices.Self.IsShown)
            {
                game.TapText();
            }
            else if (choices.ChosenRow < 0)
            {
                var rows = choices.List.Self.Children.Where(static row => row.Active).ToArray();
                game.Host.Tap(rows[Math.Min(choice, rows.Length - 1)]);
            }
            else
            {
                // A row has been tapped. Wait until the story continues.
                game.Host.RunFrames();
            }

            bool isTextComplete = window.Self.IsShown && window.IsComplete;
            if (isTextComplete && texts.LastOrDefault() != window.Text.Text)
                texts.Add(window.Text.Text);
        }

        return texts;
    }
}
