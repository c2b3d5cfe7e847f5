namespace Velmira.Bench;

/// <summary>Result of a simulated stage, which the processes of <see cref="StageBench"/> exchange as a line of text.</summary>
/// <param name="UntouchedScore">The score of the same team if nobody touches the screen.</param>
sealed record StageResult(string StageId, string Player, int Day, int UntouchedScore, int Score, bool HasRhythmGame)
{
    public static StageResult Parse(string line)
    {
        string[] parts = line.Split(' ');
        return new StageResult(parts[0], parts[1], int.Parse(parts[2]), int.Parse(parts[3]), int.Parse(parts[4]), bool.Parse(parts[5]));
    }

    public override string ToString() => $"{StageId} {Player} {Day} {UntouchedScore} {Score} {HasRhythmGame}";
}
