namespace Velmira;

/// <summary>Version number and date of the downloaded content, stored as a CSV file with two lines.</summary>
public class AssetBundleVersion
{
    const string FirstLine = "apri,year,month,day,hour,minute,second,comment";

    /// <summary>Header of older files, which have no version number.</summary>
    const string FirstLine_old = "year,month,day,hour,minute,second,comment";

    const int FieldCount = 8;

    public DateTime Date { get; private set; }

    public int ApriVersion { get; private set; }

    /// <summary>Reads a version file. If it's invalid, the date is <see cref="DateTime.MinValue"/>.</summary>
    public static AssetBundleVersion Create(TextAsset asset)
    {
        var reader = new CsvReader();
        if (!reader.Open(asset))
            return new AssetBundleVersion();

        string header = reader.GetLine(0), dataLine = reader.GetLine(1);
        // The last field is a comment, which may contain commas or be missing.
        string[] fields = dataLine.Split(',', FieldCount);
        Array.Resize(ref fields, FieldCount);
        return Create(header, fields);
    }

    public static AssetBundleVersion Create(string header, string dataLine) => Create(header, dataLine.Split(','));

    public static AssetBundleVersion CreateNow(int apri) =>
        new() { Date = Clock.UtcNow.ToLocalTime(), ApriVersion = apri };

    public string GetFirstLine() => FirstLine;

    public string GetDataLine() =>
        Date == DateTime.MinValue ? "??????" : $"{ApriVersion},{Date:yyyy,MM,dd,HH,mm,ss},";

    /// <summary>Sets the version from the fields of a file. Does nothing unless there are exactly 8.</summary>
    public void Setup(string[] fields)
    {
        if (fields.Length == FieldCount)
            SetVersion(ParseNumber(fields[0]), fields[1..]);
    }

    /// <summary>Sets the version from the fields of an older file, which starts with the year.</summary>
    public void Setup_old(string[] fields)
    {
        if (fields.Length == FieldCount)
            SetVersion(0, fields);
    }

    static AssetBundleVersion Create(string header, string[] fields)
    {
        var version = new AssetBundleVersion();
        if (header.StartsWith(FirstLine, StringComparison.Ordinal))
            version.Setup(fields);
        else if (header.StartsWith(FirstLine_old, StringComparison.Ordinal))
            version.Setup_old(fields);
        return version;
    }

    static int ParseNumber(string? field) => int.TryParse(field, out int number) ? number : 0;

    void SetVersion(int apri, string[] date)
    {
        int[] parts = [.. date.Select(ParseNumber)];

        try
        {
            Date = new DateTime(parts[0], parts[1], parts[2], parts[3], parts[4], parts[5]);
            ApriVersion = apri;
        }
        catch (ArgumentOutOfRangeException)
        {
            Log.Line($"Invalid date in the version file: {string.Join(',', date)}");
        }
    }
}
