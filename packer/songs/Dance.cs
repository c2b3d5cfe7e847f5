namespace Velmira.Packer;

/// <summary>The dance of the three idols.</summary>
sealed class Dance
{
    const int Beat = Song.StepsPerBeat, HalfBar = 2 * Beat, Bar = Song.StepsPerBar;

    // The first idol's picture is larger than the others.
    readonly Idol[] idols = [new(Place.Center, sideScale: 0.9), new(Place.Left, sideScale: 1), new(Place.Right, sideScale: 1)];

    /// <summary>Adds the move of a bar. Returns false if there is no such move.</summary>
    public bool TryAdd(Song.Bar bar, int step)
    {
        switch (bar.Move)
        {
            case []: break;
            case ["sway"]: Sway(step); break;
            case ["bounce"]: Bounce(step); break;
            case ["wave"]: Wave(step); break;
            case ["change"]: ChangePlaces(step); break;
            case ["pose"]: Pose(step + Math.Max(bar.Steps.IndexOf(Song.LastNote), 0)); break;
            case ["solo", var place] when FindIdol(place) is { } soloist: Solo(step, soloist); break;
            case ["call", var place] when FindIdol(place) is { } caller: Call(step, caller); break;

            case ["call", var place, var nextPlace] when FindIdol(place) is { } first && FindIdol(nextPlace) is { } second:
                Call(step, first);
                Call(step + HalfBar, second);
                break;

            default: return false;
        }

        return true;
    }

    /// <summary>Returns the keyframes of all idols as columns of the chart.</summary>
    public string FormatKeyframes(int step) => string.Join(',', idols.Select(idol => idol.FormatKeyframe(step)));

    Idol? FindIdol(string place) => Array.Find(idols, idol => idol.Place.Name == place);

    void Sway(int step)
    {
        foreach (Idol idol in idols)
        {
            idol.Turn(step, 3, length: 6);
            idol.Turn(step + HalfBar, -3, length: 6);
        }
    }

    /// <summary>The idols hop on every beat, and the one in the center on every second beat.</summary>
    void Bounce(int step)
    {
        foreach (Idol idol in idols)
        {
            if (idol.Angle != 0) idol.Turn(step, 0, length: 3);

            idol.Hop(step, height: 26);
            idol.Hop(step + HalfBar, height: 26);
            if (idol.Place == Place.Center) continue;
            idol.Hop(step + Beat, height: 18);
            idol.Hop(step + HalfBar + Beat, height: 18);
        }
    }

    /// <summary>The idols hop one after the other, from left to right.</summary>
    void Wave(int step)
    {
        foreach ((int beat, Idol idol) in idols.OrderBy(idol => idol.Place.X).Index())
        {
            idol.Hop(step + beat * Beat, height: 34);
            idol.TurnOutward(step + beat * Beat, 4, length: 2);
            idol.Turn(step + 3 * Beat, 0, length: 2);
        }
    }

    /// <summary>One idol sings alone for two bars, and the others make room for her.</summary>
    void Solo(int step, Idol soloist)
    {
        soloist.Move(step, soloist.Place.X * 0.05, 6, length: 6);
        soloist.Scale(step, 1.12, length: 6);
        soloist.BringToFront(step);
        soloist.Turn(step + HalfBar, 3, length: 6);
        soloist.Turn(step + Bar, -3, length: 6);
        soloist.Turn(step + Bar + HalfBar, 0, length: 6);

        foreach (Idol idol in idols.Where(idol => idol != soloist))
        {
            if (idol.Place == Place.Center)
            {
                idol.Move(step, 0, 24, length: 6);
            }
            else
            {
                idol.Scale(step, 0.9, length: 6);
                idol.ResetDepth(step);
            }
        }

        foreach (Idol idol in idols) idol.Return(step + Bar + HalfBar, length: 6);
    }

    /// <summary>An idol grows for a moment, as if she called to the audience.</summary>
    static void Call(int step, Idol idol)
    {
        idol.Scale(step, 1.15, length: 1);
        idol.BringToFront(step);
        idol.Scale(step + 3, 1, length: 4);
        idol.ResetDepth(step + 7);
    }

    /// <summary>Each idol goes to the next place. The one who crosses the whole stage passes in front.</summary>
    void ChangePlaces(int step)
    {
        foreach (Idol idol in idols)
        {
            bool crossesStage = idol.Place == Place.Right;
            idol.Place = idol.Place.Next;
            idol.Return(step, length: 7);
            idol.Turn(step, crossesStage ? 5 : -3, length: 4);
            if (crossesStage) idol.BringToFront(step);

            idol.Turn(step + HalfBar, 0, length: 4);
            idol.ResetDepth(step + HalfBar);
            idol.Hop(step + 3 * Beat, height: 30);
        }
    }

    /// <summary>The idols stretch, lean apart and stay like this.</summary>
    void Pose(int step)
    {
        foreach (Idol idol in idols)
        {
            int height = idol.Place == Place.Center ? 48 : -24;
            idol.Move(step, idol.Place.X * -0.02, height, length: 2);
            idol.Scale(step, 1.06, length: 2);
            idol.TurnOutward(step, 5, length: 2);
        }
    }
}
