namespace Velmira;

/// <summary>The version of the downloaded content: a number and a date, in two lines of comma-separated text.</summary>
public class AssetBundleVersion
{
    const string FirstLine = "apri,year,month,day,hour,minute,second,comment";

    /// <summary>Without a version number before the date.</summary>
    const string FirstLine_old = "year,month,day,hour,minute,second,comment";

    const int FieldCount = 8;

    public DateTime Date { get; private set; }

    public int ApriVersion { get; private set; }

    /// <summary>The version that a text tells; the earliest date when it tells none.</summary>
    public static AssetBundleVersion Create(TextAsset asset)
    {
        var reader = new CsvReader();
        return reader.Open(asset) ? Read(reader.GetLine(0), reader.GetLine(1)) : new AssetBundleVersion();
    }

    /// <param name="data_line">Tells nothing unless it has all its fields.</param>
    public static AssetBundleVersion Create(string first_line, string data_line) =>
        data_line.Split(',').Length == FieldCount ? Read(first_line, data_line) : new AssetBundleVersion();

    /// <summary>What is no number, or is missing, counts as 0.</summary>
    static AssetBundleVersion Read(string first_line, string data_line)
    {
        var version = new AssetBundleVersion();
        bool isCurrent = first_line.StartsWith(FirstLine, StringComparison.Ordinal);
        if (!isCurrent && !first_line.StartsWith(FirstLine_old, StringComparison.Ordinal))
            return version;
        int[] numbers = [.. data_line.Split(',').Select(static f => int.TryParse(f, out int number) ? number : 0), .. new int[FieldCount]];
        int[] date = isCurrent ? numbers[1..] : numbers;
        try
        {
            version.Date = new DateTime(date[0], date[1], date[2], date[3], date[4], date[5]);
            version.ApriVersion = isCurrent ? numbers[0] : 0;
        }
        catch (ArgumentOutOfRangeException)
        {
            Log.Line($"No version date: {data_line}");
        }
        return version;
    }

    public static AssetBundleVersion CreateNow(int apri) =>
        new() { Date = Clock.UtcNow.ToLocalTime(), ApriVersion = apri };

    public string GetFirstLine() => FirstLine;

    public string GetDataLine() =>
        Date == DateTime.MinValue ? "??????" : $"{ApriVersion},{Date:yyyy,MM,dd,HH,mm,ss},";
}
