using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Velmira.Server;

/// <summary>
/// Reads the tables: one tab-separated file each, with the column names in the first line. Empty cells and missing
/// columns are read as 0 or "", and "\n" as a newline. Times can be relative to the first day of the season, such as
/// "today-3" or "today+14 15:00:00".
/// </summary>
/// <param name="season">Number of the season, starting at 0. Some tables differ between seasons.</param>
sealed partial class TableReader(string folder, DateTime seasonStart, int season = 0)
{
    readonly IncrementalHash versionHash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);

    /// <summary>Ids of rows with only fixed dates, which don't repeat every season.</summary>
    public HashSet<string> FixedDateIds { get; } = [];

    /// <summary>Ids of rows with both fixed and relative dates.</summary>
    public HashSet<string> IdsWithMixedDates { get; } = [];

    /// <summary>Returns the rows of a table, or an empty list if it has no file.</summary>
    public List<T> Read<T>(string table) => (List<T>)Read(table, typeof(T));

    /// <param name="rowType">The type of the rows. Its public fields are the columns.</param>
    public IList Read(string table, Type rowType)
    {
        Type listType = typeof(List<>).MakeGenericType(rowType);
        var rows = (IList)Activator.CreateInstance(listType)!;
        string fileName = GetFileName(table), file = GetPath(fileName);

        if (!Directory.Exists(folder))
            throw new DirectoryNotFoundException($"Master data not found: {folder}");
        if (!File.Exists(file))
            return rows;

        byte[] bytes = File.ReadAllBytes(file);
        versionHash.AppendData(Encoding.UTF8.GetBytes(table));
        versionHash.AppendData(bytes);

        string[][] lines = TableText.Cells(Encoding.UTF8.GetString(bytes));
        FieldInfo[] columns = [.. lines[0].Select(name => rowType.GetField(name)
            ?? throw new TableException(fileName, 1, $"unknown column \"{name}\""))];
        FieldInfo[] missingTextColumns = [.. rowType.GetFields().Except(columns).Where(field => field.FieldType == typeof(string))];

        int idColumn = Array.FindIndex(columns, column => column.Name == "id");
        int[] timeColumns = [.. Enumerable.Range(0, columns.Length).Where(i => columns[i].Name.EndsWith("_at"))];

        for (int line = 1; line < lines.Length; line++)
        {
            string[] cells = lines[line];
            object row = ParseRow(cells, columns, rowType, fileName, lineNumber: line + 1);
            foreach (FieldInfo column in missingTextColumns)
                column.SetValue(row, "");
            rows.Add(row);

            if (idColumn >= 0)
            {
                string[] dates = [.. timeColumns.Select(i => cells[i]).Where(date => date != "")];
                AddDateKind(cells[idColumn], dates);
            }
        }

        return rows;
    }

    /// <summary>Returns the name of the file with this season's rows of a table, without its extension.</summary>
    public string GetFileName(string table)
    {
        string seasonalName = SeasonalContent.GetTableFileName(table, SeasonalContent.GetIndex(season));
        return File.Exists(GetPath(seasonalName)) ? seasonalName : table;
    }

    string GetPath(string fileName) => Path.Combine(folder, fileName + ".tsv");

    object ParseRow(string[] cells, FieldInfo[] columns, Type rowType, string table, int lineNumber)
    {
        if (cells.Length != columns.Length)
            throw new TableException(table, lineNumber, $"expected {columns.Length} columns, found {cells.Length}");

        object row = Activator.CreateInstance(rowType)!;
        for (int i = 0; i < cells.Length; i++)
            columns[i].SetValue(row, ParseCell(cells[i], columns[i], table, lineNumber));
        return row;
    }

    /// <summary>Returns a hash of all tables read so far.</summary>
    public int ComputeVersion() => ContentVersion.FromHash(versionHash);

    /// <summary>
    /// Adds a row's id to <see cref="FixedDateIds"/> or <see cref="IdsWithMixedDates"/>, unless all dates are relative.
    /// </summary>
    void AddDateKind(string id, string[] dates)
    {
        int fixedCount = dates.Count(date => !RelativeTime().IsMatch(date));
        if (fixedCount == 0)
            return;
        HashSet<string> ids = fixedCount == dates.Length ? FixedDateIds : IdsWithMixedDates;
        ids.Add(id);
    }

    object ParseCell(string cell, FieldInfo column, string table, int line)
    {
        bool isText = column.FieldType == typeof(string);
        if (isText && column.Name.EndsWith("_at"))
        {
            string time = ResolveTime(cell, table, line);
            bool isRelative = time != cell;
            // Relative dates move with the season, so each season needs its own version.
            if (isRelative)
                versionHash.AppendData(Encoding.UTF8.GetBytes(time));
            return time;
        }

        if (isText)
            return cell.Replace("\\n", "\n");
        if (cell.Length == 0)
            return 0;

        return int.TryParse(cell, NumberStyles.AllowLeadingSign, null, out int number)
            ? number
            : throw new TableException(table, line, $"{column.Name}: \"{cell}\" is not an integer");
    }

    /// <summary>
    /// Converts a relative time such as "today+14 15:00:00" to a date and time. "today" is the first day of the season.
    /// </summary>
    string ResolveTime(string cell, string table, int line)
    {
        Match match = RelativeTime().Match(cell);
        if (!match.Success)
            return cell;

        Group days = match.Groups["days"], timeOfDay = match.Groups["time"];
        DateTime date = days.Success ? seasonStart.AddDays(int.Parse(days.Value)) : seasonStart;
        string time = $"{date:yyyy-MM-dd} {(timeOfDay.Success ? timeOfDay.Value : "00:00:00")}";

        if (JapanTime.ParseDate(time) > seasonStart.AddDays(Calendar.DaysPerSeason))
            throw new TableException(table, line, $"{cell} is too late. Relative dates can't be after today+{Calendar.DaysPerSeason}");
        return time;
    }

    [GeneratedRegex(@"^today(?<days>[+-]\d+)?(?: (?<time>\d\d:\d\d:\d\d))?$")]
    private static partial Regex RelativeTime();
}
