using Microsoft.Data.Sqlite;

namespace Velmira.Tests.Startup;

public class StartTroubleTests
{
    const int NoSpace = 28, ReadOnlyDisk = 30, Corrupt = 11, Full = 13;

    [Fact]
    public void Each_trouble_has_words_that_help()
    {
        string saves = Path.GetTempPath();
        foreach (var (trouble, words) in new (Exception, string)[]
        {
            (new IOException("", NoSpace), "ディスクがいっぱい"),
            (new SqliteException("", Full), "ディスクがいっぱい"),
            (new IOException("", ReadOnlyDisk), "書きこめません。\n" + saves),
            (new SqliteException("", Corrupt), "うつしてください。\n" + saves),
            (new TypeInitializationException("Velmira.Settings", new FileNotFoundException("settings.json")), "入れなおしてください。"),
        })
            Assert.Contains(words, StartTrouble.Tell(trouble, saves));
        Assert.Null(StartTrouble.Tell(new InvalidOperationException(), saves));
    }
}
