using System.Collections;
using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>Runs a script line by line. The commands are described in content/scenario/script.md.</summary>
public partial class NovelEngine : ScreenBase
{
    const float TitleTime = 2;

    /// <summary>Pause in place of a stage that the player has already cleared.</summary>
    const float ClearedStageTime = 1;

    public NovelStage Stage;
    public NovelWindow Window;
    public NovelChoices Choices;
    public NovelCurtain Curtain;
    public NovelSound Sound;

    /// <summary>Object whose components handle the commands that this class doesn't handle.</summary>
    public SceneObject Receiver;

    /// <summary>
    /// Start labels of endings that the player hasn't read yet, although they have read the story up to the stage. They
    /// aren't saved.
    /// </summary>
    static readonly HashSet<string> postponedEndings = [];

    readonly Dictionary<string, string> variables = new() { ["user_name"] = "あかり番" };

    NovelScript script;
    int nextLine;
    string pendingVoice = "";
    bool wasTapped;

    /// <summary>Whether the first text, curtain or choice has been shown.</summary>
    public bool HasShownPage { get; private set; }

    public bool IsEnded { get; private set; }

    /// <summary>The line that was executed last, or null if the story hasn't started yet.</summary>
    public NovelLine? CurrentLine { get; private set; }

    /// <summary>Called when a story starts. Does nothing if the label isn't a postponed ending.</summary>
    public static void RemovePostponedEnding(string label) => postponedEndings.Remove(label);

    /// <summary>Forgets the postponed stages. They belong to a single player.</summary>
    public static void ClearPostponedEndings() => postponedEndings.Clear();

    /// <summary>Sets a variable that texts and jumps can use.</summary>
    public void SetVariable(string key, string value) => variables[key] = value;

    /// <param name="mark">Mark at which the story starts. If it doesn't exist, the story ends immediately.</param>
    public void Play(NovelScript story, string mark)
    {
        script = story;
        nextLine = mark == "" ? FindFirstLine() : script.Find(mark);
        IsEnded = nextLine < 0;
        StartRoutine(Run());
    }

    /// <summary>
    /// Returns the index of the line at which the story starts. This is usually 0. If the player postponed the stage and
    /// has cleared it since then, only the ending is missing, so the story starts at the stage.
    /// </summary>
    int FindFirstLine()
    {
        foreach (var (i, line) in script.Lines.Index())
        {
            if (line.Command == "play" && postponedEndings.Contains(line.Cell(1)) && ResieveMessageByName.IsStageCleared(line))
                return i;
        }

        return 0;
    }

    public void EndScenario()
    {
        StopRoutines();
        IsEnded = true;
    }

    public void PushNext() => wasTapped = true;

    IEnumerator Run()
    {
        var personIds = script.Lines.Where(static line => line.Command == "in").Select(static line => line.Cell(0));
        yield return Stage.PreloadBodies(personIds.Distinct());

        while (!IsEnded && nextLine < script.Lines.Count)
        {
            CurrentLine = script.Lines[nextLine];
            // Advance before executing the line, because it may jump to another one.
            nextLine++;
            if (Execute(CurrentLine) is { } wait)
                yield return wait;
        }

        IsEnded = true;
    }

    /// <summary>
    /// Executes a line. If the line takes time, returns a routine that must finish before the next line starts.
    /// </summary>
    IEnumerator? Execute(NovelLine line)
    {
        string first = line.Cell(0), second = line.Cell(1);
        switch (line.Command)
        {
            case NovelLine.Say: return Say(line);
            case "title": return OpenCurtain(line.Text);
            case "curtain": return CloseCurtain(line.Text);
            case "bg": return ChangeBackground(first, line.Cells[1..]);
            case "wait": return Pause(float.Parse(first));
            case "choice": return ShowChoices();
            case "play": return OfferStage(line);
            case "jump": return Jump(first, second);
            case "in": Stage.ShowPerson(first, second, line.Cell(2)); break;
            case "out": Stage.HidePerson(first); break;
            case "face": Stage.SetFace(first, second); break;
            case "act": Stage.PlayAnimation(first, second); break;
            case "shake": Stage.Shake(); break;
            case "flash": Stage.PlayFlash(); break;
            case "bgm": Sound.PlayBgm(first); break;
            case "se": Sound.PlaySe(first); break;
            case "voice": pendingVoice = first; break;
            case "set": SetVariable(first, second); break;
            case "end": IsEnded = true; break;
            default: ForwardToReceiver(line); break;
        }

        return null;
    }

    IEnumerator Say(NovelLine line)
    {
        string personId = line.Cell(0), face = line.Cell(1);
        if (face != "")
            Stage.SetFace(personId, face);

        Stage.SetSpeaker(personId);
        ShowNamePlate(personId, face, line.Cell(2));
        Window.Say(ReplaceVariables(line.Text));

        yield return WaitForFadeIn();
        Sound.PlayVoice(pendingVoice);
        pendingVoice = "";

        // The first tap completes the text, and the next one continues the story.
        wasTapped = false;
        while (!Window.IsComplete && !wasTapped)
            yield return null;
        Window.Complete();

        yield return WaitForTap();
    }

    /// <param name="alias">Name to show instead of the character's own name, or "".</param>
    void ShowNamePlate(string personId, string face, string alias)
    {
        if (Stage.FindPerson(personId) is not { } person)
        {
            Window.HideNamePlate();
            return;
        }

        string name = alias != "" ? alias : person.Label;
        if (Stage.GetScreenX(personId) is { } x)
            Window.ShowSpeaker(name, person.Charm, x);
        else
            Window.ShowOffstageSpeaker(name, Stage.Pictures.Load<Texture>(person.GetIconName(face)));
    }

    IEnumerator OpenCurtain(string text)
    {
        Window.Self.SetActive(false);
        Curtain.ShowClosed(text);
        yield return WaitForFadeIn();
        yield return WaitForTap(TitleTime);
        yield return Curtain.Open();
    }

    IEnumerator CloseCurtain(string text)
    {
        yield return Curtain.Close(text);
        yield return WaitForFadeIn();
        yield return WaitForTap();
    }

    IEnumerator ChangeBackground(string background, string[] effects)
    {
        Window.Self.SetActive(false);
        return Stage.ChangeBackground(background, effects);
    }

    IEnumerator Pause(float seconds)
    {
        Window.Self.SetActive(false);
        yield return Wait.Seconds(seconds);
    }

    /// <summary>
    /// Shows the current choice and all choices that directly follow it in the script. Then jumps to the mark of the
    /// chosen one.
    /// </summary>
    IEnumerator ShowChoices()
    {
        int firstChoice = nextLine - 1;
        var choices = script.Lines.Skip(firstChoice).TakeWhile(static line => line.Command == "choice").ToList();
        yield return Ask(choices.ConvertAll(choice => ReplaceVariables(choice.Text)));

        string mark = choices[Choices.ChosenRow].Cell(0);
        nextLine = script.Find(mark);
    }

    IEnumerator Ask(List<string> choices, int highlightedRow = -1)
    {
        Choices.Ask(choices, highlightedRow);

        yield return WaitForFadeIn();
        while (Choices.ChosenRow < 0)
            yield return null;
        yield return Wait.Seconds(TapDelay.Normal);
        Choices.Self.SetActive(false);
    }

    /// <summary>
    /// Asks the player whether to play a stage now, and ends the story. If the stage is already cleared, the story
    /// continues instead.
    /// </summary>
    IEnumerator OfferStage(NovelLine line)
    {
        string ending = line.Cell(1);
        if (ResieveMessageByName.IsStageCleared(line))
        {
            postponedEndings.Remove(ending);
            Stage.HidePerson("all");
            yield return Pause(ClearedStageTime);
            yield break;
        }

        // Add it before the answer, because the player may also skip the question, lack the stamina or fail the stage.
        postponedEndings.Add(ending);

        // The stage's entrance has no way back. So keep this row away from the center, where many players tap.
        const int StageRow = 1;
        yield return Ask(["またあとで", "ステージへ"], highlightedRow: StageRow);
        if (Choices.ChosenRow == StageRow)
            Receiver.Get<ResieveMessageByName>().GoPazzle(line);
        IsEnded = true;
    }

    /// <param name="condition">"key=value", or "" to always jump.</param>
    IEnumerator Jump(string mark, string condition)
    {
        if (condition == "" || IsVariableSetTo(condition))
            nextLine = script.Find(mark);
        // Wait for a frame. Otherwise, an endless loop of jumps would freeze the game.
        yield return null;
    }

    /// <param name="keyAndValue">"key=value".</param>
    bool IsVariableSetTo(string keyAndValue)
    {
        string[] parts = keyAndValue.Split('=', 2);
        return variables.GetValueOrDefault(parts[0], "") == parts[^1];
    }

    /// <summary>
    /// Waits until the screen has faded in. The fade-in starts when <see cref="HasShownPage"/> becomes true.
    /// </summary>
    IEnumerator WaitForFadeIn()
    {
        HasShownPage = true;
        while (kx_uo.IsFadeDraw())
            yield return null;
    }

    IEnumerator WaitForTap(float maxSeconds = float.PositiveInfinity)
    {
        wasTapped = false;
        for (float time = 0; time < maxSeconds && !wasTapped; time += Clock.Delta)
            yield return null;
    }

    /// <summary>
    /// Calls the method with the same name as the command on each component of <see cref="Receiver"/> that has one.
    /// </summary>
    void ForwardToReceiver(NovelLine line)
    {
        foreach (var component in Receiver.GetAll<Component>())
            component.GetType().GetMethod(line.Command, [typeof(NovelLine)])?.Invoke(component, [line]);
    }

    /// <summary>Replaces "{key}" with the value of the variable, and "{name}" with the player's name.</summary>
    string ReplaceVariables(string text) => VariablePattern().Replace(text, match =>
    {
        string key = match.Groups[1].Value;
        return variables.GetValueOrDefault(key == "name" ? "user_name" : key, "");
    });

    [GeneratedRegex(@"\{(\w+)\}")]
    private static partial Regex VariablePattern();
}
