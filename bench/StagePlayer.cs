using System.Numerics;

namespace Velmira.Bench;

/// <summary>Plays a stage like a human player, using only touches.</summary>
sealed class StagePlayer(PlayerKind kind, Random random)
{
    /// <summary>Yielded to wait for the next frame. The value has no meaning.</summary>
    internal const int NextFrame = 0;

    const int MinNotes = 4;

    /// <summary>
    /// Number of random chains to try in a group of pieces. Like a real player, this often misses the longest possible
    /// chain.
    /// </summary>
    const int ChainAttempts = 6;

    readonly PazzleTime time = SceneObject.Find<PazzleTime>();
    readonly PazzleBlockRoot board = SceneObject.Find<PazzleBlockRoot>();
    readonly PazzleCharaDeck deck = SceneObject.Find<PazzleCharaDeck>();

    /// <summary>Plays until the time is up. Yields once per frame.</summary>
    public IEnumerable<int> Play()
    {
        while (!time.IsRunning)
            yield return NextFrame;

        while (time.GameSec > 0)
        {
            foreach (int frame in WaitApproximately(board.IsFever() ? kind.FeverTapTime : kind.ThinkTime))
                yield return frame;

            if (!time.IsRunning || board.IsTouchInvalid)
            {
                yield return NextFrame;
                continue;
            }

            foreach (int frame in DragAlong(ChooseTouchPoints()))
                yield return frame;
        }
    }

    /// <summary>
    /// Returns the points to touch next: a charged idol button, a piece that has to be tapped, or a chain.
    /// </summary>
    List<Vector2> ChooseTouchPoints()
    {
        // During a fever, a single tap clears a whole group.
        if (board.IsFever())
        {
            var groupToTap = ChooseGroup(minSize: 1);
            return groupToTap == null ? [] : [GetScreenPosition(groupToTap[0])];
        }

        if (FindChargedButton() is { } button)
            return [button];

        var piece = FindPieceToTap();
        if (piece != null)
            return [GetScreenPosition(piece)];

        var group = ChooseGroup(board.GetBlockEraseMin());
        return group == null ? [] : [.. FindChain(group).Select(GetScreenPosition)];
    }

    Vector2? FindChargedButton()
    {
        for (int i = 0; i < PazzleData.CHARA_COUNT; i++)
        {
            if (deck.CheckChargeFull(i) && TouchMap.FindTouchPoint(deck.ObjectDeckArray[i].Self, out _) is { } point)
                return point;
        }

        return null;
    }

    /// <summary>
    /// Returns a piece that has an effect when it is tapped, or null. Ignores notes until there are several on the
    /// board.
    /// </summary>
    PazzleBlock? FindPieceToTap()
    {
        var notes = board.MainBlock.Where(static block => block.IsActive && block.Data.Type == PazzleBlock.BlockType.BOMB).ToList();
        if (notes.Count >= MinNotes)
            return notes[0];

        return board.MainBlock.FirstOrDefault(static block => block.IsActive && block.Data.Type == PazzleBlock.BlockType.MD);
    }

    /// <summary>
    /// Returns the largest group of matching pieces that the player notices, or null if there is none.
    /// </summary>
    List<PazzleBlock>? ChooseGroup(int minSize)
    {
        var groups = FindGroups(minSize);
        var noticedGroups = groups.Where(_ => random.NextSingle() < kind.NoticedChainFraction).ToList();
        // If the player has overlooked every group, use the first one. Real players find one after a while, too.
        return noticedGroups.Count > 0 ? noticedGroups.MaxBy(static group => group.Count) : groups.FirstOrDefault();
    }

    IEnumerable<int> DragAlong(List<Vector2> points)
    {
        for (int i = 0; i < points.Count; i++)
        {
            Input.Enqueue(new InputEvent(i == 0 ? InputKind.Press : InputKind.Move, Position: points[i]));
            foreach (int frame in WaitApproximately(kind.PieceTime))
                yield return frame;
        }

        if (points.Count > 0)
            Input.Enqueue(new InputEvent(InputKind.Release, Position: points[^1]));
        yield return NextFrame;
    }

    /// <summary>Waits for the given time, plus or minus up to 30%.</summary>
    IEnumerable<int> WaitApproximately(float seconds)
    {
        float randomFactor = 0.7f + (0.6f * random.NextSingle());
        for (float left = seconds * randomFactor; left > 0; left -= Clock.FrameLength)
            yield return NextFrame;
    }

    static Vector2 GetScreenPosition(PazzleBlock block) =>
        new Vector2(block.Self.WorldPosition.X, block.Self.WorldPosition.Y) + (new Vector2(Screen.Width, Screen.Height) / 2);

    static bool AreAdjacent(PazzleBlock a, PazzleBlock b) => a != b && Math.Abs(a.Px - b.Px) <= 1 && Math.Abs(a.Py - b.Py) <= 1;

    /// <summary>Returns all groups of connected, matching pieces that have at least this size.</summary>
    List<List<PazzleBlock>> FindGroups(int minSize)
    {
        var remaining = board.MainBlock.Where(static block => block.IsActive && block.IsIdol).ToList();
        var groups = new List<List<PazzleBlock>>();

        while (remaining.Count > 0)
        {
            List<PazzleBlock> group = [remaining[0]];
            remaining.RemoveAt(0);

            // The group grows while the loop runs, so this also finds the neighbors of neighbors.
            for (int i = 0; i < group.Count; i++)
            {
                var neighbors = remaining.FindAll(block => block.Data.CharaType == group[i].Data.CharaType && AreAdjacent(block, group[i]));
                group.AddRange(neighbors);
                remaining.RemoveAll(neighbors.Contains);
            }

            if (group.Count >= minSize)
                groups.Add(group);
        }

        return groups;
    }

    /// <summary>Returns the longest of some random chains, or an empty list if it is too short to count.</summary>
    List<PazzleBlock> FindChain(List<PazzleBlock> group)
    {
        List<PazzleBlock> best = [];
        for (int i = 0; i < ChainAttempts; i++)
        {
            List<PazzleBlock> chain = [group[random.Next(group.Count)]];
            while (chain.Count < kind.MaxChainLength)
            {
                var next = group.FindAll(block => AreAdjacent(block, chain[^1]) && !chain.Contains(block));
                if (next.Count == 0)
                    break;

                chain.Add(next[random.Next(next.Count)]);
            }

            if (chain.Count > best.Count)
                best = chain;
        }

        return best.Count < board.GetBlockEraseMin() ? [] : best;
    }
}
