using System.Numerics;

namespace Velmira.Bench;

/// <summary>Plays a stage by touch, as a kind of player does: the finger goes where the eyes found something.</summary>
sealed class StagePlayer(PlayerKind kind, Random chance)
{
    const int Notes = 4;

    /// <summary>Ways that are tried from a piece: people see lines at once, but not the longest of them.</summary>
    const int Tries = 6;

    readonly PazzleTime time = SceneObject.Find<PazzleTime>();
    readonly PazzleBlockRoot board = SceneObject.Find<PazzleBlockRoot>();
    readonly PazzleCharaDeck deck = SceneObject.Find<PazzleCharaDeck>();

    /// <summary>One step a frame, until the clock has run out.</summary>
    public IEnumerable<int> Play()
    {
        while (!time.IsBusy(false, true))
            yield return 0;
        while (time.IsPlay())
        {
            foreach (int frame in Wait(board.IsFever() ? kind.FeverTap : kind.Think))
                yield return frame;
            if (!time.IsBusy(false, true) || board.IsTouchInvalid)
            {
                yield return 0;
                continue;
            }
            foreach (int frame in Touch(Choose()))
                yield return frame;
        }
    }

    /// <summary>Where the finger goes next: a gold button, a piece that waits for a tap, or a chain.</summary>
    List<Vector2> Choose()
    {
        for (int i = 0; i < PazzleData.CHARA_COUNT && !board.IsFever(); i++)
        {
            if (deck.CheckChargeFull(i) && TouchMap.PlaceOn(deck.ObjectDeckArray[i].Self, out _) is { } place)
                return [place];
        }
        var notes = board.MainBlock.Where(static block => block.IsActive && block.Data.Type == PazzleBlock.BlockType.BOMB).ToList();
        var tap = notes.Count >= Notes ? notes[0]
            : board.MainBlock.FirstOrDefault(static block => block.IsActive && block.Data.Type == PazzleBlock.BlockType.MD);
        if (tap != null && !board.IsFever())
            return [Place(tap)];
        var groups = FindGroups(board.IsFever() ? 1 : board.GetBlockEraseMin());
        var seen = groups.Where(_ => chance.NextSingle() < kind.Sees).ToList();
        var group = (seen.Count > 0 ? seen : groups.Take(1)).MaxBy(static group => group.Count);
        return group == null ? [] : board.IsFever() ? [Place(group[0])] : [.. FindChain(group).Select(Place)];
    }

    IEnumerable<int> Touch(List<Vector2> way)
    {
        for (int i = 0; i < way.Count; i++)
        {
            Input.Feed(new InputEvent(i == 0 ? InputKind.Press : InputKind.Move, 0, way[i]));
            foreach (int frame in Wait(kind.Piece))
                yield return frame;
        }
        if (way.Count > 0)
            Input.Feed(new InputEvent(InputKind.Release, 0, way[^1]));
        yield return 0;
    }

    IEnumerable<int> Wait(float seconds)
    {
        for (float left = seconds * (0.7f + (0.6f * chance.NextSingle())); left > 0; left -= Clock.FrameLength)
            yield return 0;
    }

    static Vector2 Place(PazzleBlock block) =>
        new Vector2(block.Self.WorldPosition.X, block.Self.WorldPosition.Y) + (new Vector2(Screen.Width, Screen.Height) / 2);

    static bool Touches(PazzleBlock a, PazzleBlock b) => a != b && Math.Abs(a.Px - b.Px) <= 1 && Math.Abs(a.Py - b.Py) <= 1;

    List<List<PazzleBlock>> FindGroups(int min)
    {
        var rest = board.MainBlock.Where(static block => block.IsActive && block.Data.Type < PazzleBlock.BlockType.BOMB).ToList();
        var groups = new List<List<PazzleBlock>>();
        while (rest.Count > 0)
        {
            List<PazzleBlock> group = [rest[0]];
            rest.RemoveAt(0);
            for (int i = 0; i < group.Count; i++)
            {
                var near = rest.FindAll(block => block.Data.CharaType == group[i].Data.CharaType && Touches(block, group[i]));
                group.AddRange(near);
                rest.RemoveAll(near.Contains);
            }
            if (group.Count >= min)
                groups.Add(group);
        }
        return groups;
    }

    List<PazzleBlock> FindChain(List<PazzleBlock> group)
    {
        List<PazzleBlock> best = [];
        for (int i = 0; i < Tries; i++)
        {
            List<PazzleBlock> chain = [group[chance.Next(group.Count)]];
            while (chain.Count < kind.Longest)
            {
                var next = group.FindAll(block => Touches(block, chain[^1]) && !chain.Contains(block));
                if (next.Count == 0)
                    break;
                chain.Add(next[chance.Next(next.Count)]);
            }
            if (chain.Count > best.Count)
                best = chain;
        }
        return best.Count < board.GetBlockEraseMin() ? [] : best;
    }
}
