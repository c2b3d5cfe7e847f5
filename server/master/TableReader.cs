using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Velmira.Server;

/// <summary>
/// Reads the tables: one tab-separated file each, with the column names in the first line. Empty cells and missing columns
/// are read as 0 or "", and "\n" as a newline. Times can be relative to the first day of the season, such as "today-3" or
/// "today+14 15:00:00".
/// </summary>
sealed partial class TableReader(string folder, DateTime firstDay)
{
    readonly IncrementalHash hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);

    /// <summary>Ids of rows with only fixed dates, which don't repeat every season.</summary>
    public HashSet<string> FixedDateIds { get; } = [];

    /// <summary>Ids of rows with both fixed and relative dates.</summary>
    public HashSet<string> MixedDateIds { get; } = [];

    /// <summary>Returns the rows of a table, or an empty list if it has no file.</summary>
    public List<T> Read<T>(string table) => (List<T>)Read(table, typeof(T));

    /// <param name="row">The row type. Its public fields are the columns.</param>
    public IList Read(string table, Type row)
    {
        var rows = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(row))!;
        string file = Path.Combine(folder, table + ".tsv");
        if (!Directory.Exists(folder))
            throw new DirectoryNotFoundException($"Master data not found: {folder}");
        if (!File.Exists(file))
            return rows;

        byte[] bytes = File.ReadAllBytes(file);
        hash.AppendData(Encoding.UTF8.GetBytes(table));
        hash.AppendData(bytes);
        string[][] lines = TableText.Cells(Encoding.UTF8.GetString(bytes));
        FieldInfo[] columns = [.. lines[0].Select(head => row.GetField(head)
            ?? throw new TableException(table, 1, $"unknown column \"{head}\""))];
        FieldInfo[] absentTexts = [.. row.GetFields().Except(columns).Where(field => field.FieldType == typeof(string))];

        int id = Array.FindIndex(columns, column => column.Name == "id");
        int[] times = [.. Enumerable.Range(0, columns.Length).Where(i => columns[i].Name.EndsWith("_at"))];
        for (int line = 1; line < lines.Length; line++)
        {
            string[] cells = lines[line];
            if (cells.Length != columns.Length)
                throw new TableException(table, line + 1, $"expected {columns.Length} columns, found {cells.Length}");
            object record = Activator.CreateInstance(row)!;
            for (int i = 0; i < cells.Length; i++)
                columns[i].SetValue(record, Value(cells[i], columns[i], table, line + 1));
            string[] dates = [.. times.Select(i => cells[i]).Where(time => time != "")];
            int fixedDateCount = dates.Count(time => !RelativeTime().IsMatch(time));
            if (id >= 0 && fixedDateCount > 0)
                (fixedDateCount == dates.Length ? FixedDateIds : MixedDateIds).Add(cells[id]);
            foreach (FieldInfo field in absentTexts)
                field.SetValue(record, "");
            rows.Add(record);
        }
        return rows;
    }

    /// <summary>Returns a hash of all tables read so far.</summary>
    public int ComputeVersion() => ContentVersion.FromHash(hash);

    object Value(string cell, FieldInfo column, string table, int line)
    {
        if (column.FieldType == typeof(string))
            return column.Name.EndsWith("_at") ? Time(cell, table, line) : cell.Replace("\\n", "\n");
        if (cell.Length == 0)
            return 0;
        return int.TryParse(cell, NumberStyles.AllowLeadingSign, null, out int number)
            ? number
            : throw new TableException(table, line, $"{column.Name}: \"{cell}\" is not an integer");
    }

    string Time(string cell, string table, int line)
    {
        Match match = RelativeTime().Match(cell);
        if (!match.Success)
            return cell;
        DateTime day = firstDay.AddDays(match.Groups[1].Length > 0 ? int.Parse(match.Groups[1].Value) : 0);
        string time = $"{day:yyyy-MM-dd} {(match.Groups[2].Length > 0 ? match.Groups[2].Value : "00:00:00")}";
        if (JapanTime.Date(time) > firstDay.AddDays(Calendar.Days))
            throw new TableException(table, line, $"{cell} is too late. Relative dates can't be after today+{Calendar.Days}");
        hash.AppendData(Encoding.UTF8.GetBytes(time));
        return time;
    }

    [GeneratedRegex(@"^today([+-]\d+)?(?: (\d\d:\d\d:\d\d))?$")]
    private static partial Regex RelativeTime();
}
