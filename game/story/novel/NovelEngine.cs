using System.Collections;
using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>Plays a script line by line; content/scenario/script.md tells what each line does.</summary>
public partial class NovelEngine : SteppedScreen
{
    const float TitleTime = 2;

    public NovelStage Stage;
    public NovelWindow Window;
    public NovelChoices Choices;
    public NovelCurtain Curtain;
    public NovelSound Sound;

    /// <summary>Gets the messages that scripts send to the game.</summary>
    public SceneObject Receiver;

    readonly Dictionary<string, string> parameters = new() { ["user_name"] = "あかり番" };

    NovelScript script;
    int next;
    string voice = "";
    bool tapped;

    /// <summary>There has been something to read.</summary>
    public bool HasPage { get; private set; }

    public bool IsEnded { get; private set; }

    /// <summary>Stores a word for the texts of the story.</summary>
    public void SetParameter(string key, string value) => parameters[key] = value;

    /// <param name="mark">Where the story begins; one that does not exist has ended at once.</param>
    public void Play(NovelScript story, string mark)
    {
        script = story;
        next = script.Find(mark);
        IsEnded = next < 0;
        StartRoutine(Run());
    }

    public void EndScenario()
    {
        StopRoutines();
        IsEnded = true;
    }

    public void PushNext() => tapped = true;

    IEnumerator Run()
    {
        yield return Stage.Prepare(script.Lines.Where(static line => line.Command == "in").Select(static line => line.Cell(0)).Distinct());
        while (!IsEnded && next < script.Lines.Count)
        {
            if (Do(script.Lines[next++]) is { } wait)
                yield return wait;
        }
        IsEnded = true;
    }

    /// <returns>What the next line waits for, or null.</returns>
    IEnumerator? Do(NovelLine line)
    {
        string first = line.Cell(0), second = line.Cell(1);
        switch (line.Command)
        {
            case NovelLine.Say: return Say(line);
            case "title": return OpenCurtain(line.Text);
            case "curtain": return CloseCurtain(line.Text);
            case "bg": return ChangeGround(first, line.Cells[1..]);
            case "wait": return Pause(float.Parse(first));
            case "choice": return Ask();
            case "jump": return Jump(first, second);
            case "in": Stage.Enter(first, second, line.Cell(2)); break;
            case "out": Stage.Leave(first); break;
            case "face": Stage.SetFace(first, second); break;
            case "act": Stage.Act(first, second); break;
            case "shake": Stage.Shake(); break;
            case "flash": Stage.FlashUp(); break;
            case "bgm": Sound.PlayBgm(first); break;
            case "se": Sound.PlaySe(first); break;
            case "voice": voice = first; break;
            case "set": SetParameter(first, second); break;
            case "end": IsEnded = true; break;
            default: Send(line); break;
        }
        return null;
    }

    IEnumerator Say(NovelLine line)
    {
        string who = line.Cell(0), face = line.Cell(1);
        if (face != "")
            Stage.SetFace(who, face);
        Stage.Speak(who);
        SetName(who, face, line.Cell(2));
        Window.Say(Fill(line.Text));
        yield return ShowPage();
        Sound.PlayVoice(voice);
        voice = "";

        tapped = false;
        while (!Window.IsComplete && !tapped)
            yield return null;
        Window.Complete();
        yield return WaitForTap(float.PositiveInfinity);
    }

    /// <param name="alias">The name under which somebody speaks; "" for the own one.</param>
    void SetName(string who, string face, string alias)
    {
        if (Stage.Known(who) is not { } person)
        {
            Window.SetNobody();
            return;
        }
        string name = alias != "" ? alias : person.Label;
        if (Stage.PlaceOf(who) is { } place)
            Window.SetSpeaker(name, person.Charm, place);
        else
            Window.SetVoice(name, Stage.Pictures.Load<Texture>(person.IconOf(face)));
    }

    IEnumerator OpenCurtain(string words)
    {
        Window.Self.SetActive(false);
        Curtain.ShowClosed(words);
        yield return ShowPage();
        yield return WaitForTap(TitleTime);
        yield return Curtain.Open();
    }

    IEnumerator CloseCurtain(string words)
    {
        yield return Curtain.Close(words);
        yield return ShowPage();
        yield return WaitForTap(float.PositiveInfinity);
    }

    IEnumerator ChangeGround(string place, string[] moods)
    {
        Window.Self.SetActive(false);
        return Stage.ChangeGround(place, moods);
    }

    IEnumerator Pause(float seconds)
    {
        Window.Self.SetActive(false);
        yield return Wait.Seconds(seconds);
    }

    /// <summary>Choices that follow each other stand together.</summary>
    IEnumerator Ask()
    {
        var choices = script.Lines.Skip(next - 1).TakeWhile(static line => line.Command == "choice").ToList();
        Choices.Ask(choices.ConvertAll(choice => Fill(choice.Text)));
        while (Choices.Chosen < 0)
            yield return null;
        yield return Wait.Seconds(0.15f);
        Choices.Self.SetActive(false);
        next = script.Find(choices[Choices.Chosen].Cell(0));
    }

    /// <param name="condition">"key=value", or "" to jump always.</param>
    IEnumerator Jump(string mark, string condition)
    {
        string[] parts = condition.Split('=', 2);
        if (condition == "" || parameters.GetValueOrDefault(parts[0], "") == parts[^1])
            next = script.Find(mark);
        // Even a circle of jumps leaves the game its frames.
        yield return null;
    }

    /// <summary>The screen fades in with the first page, which begins once it can be seen.</summary>
    IEnumerator ShowPage()
    {
        HasPage = true;
        while (kx_uo.IsFadeDraw())
            yield return null;
    }

    IEnumerator WaitForTap(float seconds)
    {
        tapped = false;
        for (float time = 0; time < seconds && !tapped; time += Clock.Delta)
            yield return null;
    }

    /// <summary>Calls the method of that name at the receiver.</summary>
    void Send(NovelLine line)
    {
        foreach (var component in Receiver.GetAll<Component>())
            component.GetType().GetMethod(line.Command, [typeof(NovelLine)])?.Invoke(component, [line]);
    }

    string Fill(string text) => Key().Replace(text, key => parameters.GetValueOrDefault(key.Groups[1].Value == "name" ? "user_name" : key.Groups[1].Value, ""));

    [GeneratedRegex(@"\{(\w+)\}")]
    private static partial Regex Key();
}
