namespace Velmira;

/// <summary>The version of the downloaded content: a number and a date, in two lines of comma-separated text.</summary>
public class AssetBundleVersion
{
    const string FirstLine = "apri,year,month,day,hour,minute,second,comment";

    /// <summary>Without a version number before the date.</summary>
    const string FirstLine_old = "year,month,day,hour,minute,second,comment";

    public DateTime Date { get; private set; }

    public int ApriVersion { get; private set; }

    /// <summary>The version that a text tells; the earliest date when it tells none.</summary>
    public static AssetBundleVersion Create(TextAsset asset)
    {
        var reader = new CsvReader();
        return reader.Open(asset) ? Create(reader.GetLine(0), reader.GetLine(1)) : new AssetBundleVersion();
    }

    public static AssetBundleVersion Create(string first_line, string data_line)
    {
        var version = new AssetBundleVersion();
        bool isCurrent = first_line.StartsWith(FirstLine, StringComparison.Ordinal);
        if (!isCurrent && !first_line.StartsWith(FirstLine_old, StringComparison.Ordinal))
            return version;
        var numbers = data_line.Split(',').Select(static f => int.TryParse(f, out int number) ? number : 0).ToList();
        int apri = 0;
        if (isCurrent)
        {
            apri = numbers[0];
            numbers.RemoveAt(0);
        }
        if (numbers.Count < 6)
            return version;
        try
        {
            version.Date = new DateTime(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]);
            version.ApriVersion = apri;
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
