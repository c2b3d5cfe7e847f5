namespace Velmira.Tests.Rhythm;

public class RhythmTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Who_taps_when_the_song_reaches_a_note_is_perfect(int song)
    {
        using var game = new RhythmGame(song);
        game.Start();
        int score = 0, row = 0;
        foreach (var note in game.Notes.Where(static note => note.Score != 0))
        {
            game.TapAt(note.StillTime);
            int points = (note.LuckyStar != 0 ? 20 : note.Score) * game.Part.ScoreRate * 2;
            row++;
            score += points + (int)(points * (row >= 30 ? 0.2f : row >= 10 ? 0.1f : 0));
            Assert.Equal((row, score), (game.Part.GetComb(), game.Part.GetScore()));
        }
        game.Host.Until(() => game.Main.ProcCnt == RhythmMain.ProcT.Done, 1200);
        Assert.True(game.Part.FinishBonusPerfect);
        Assert.Equal(score + 3000, game.Part.GetScore());
    }
}
