namespace Velmira.Packer;

/// <summary>
/// Reads tab-separated tables. The first line contains the column names. If the first cell of a row is "*", the row
/// contains default values for empty cells. A cell with "-" stays empty.
/// </summary>
public static class Table
{
    const string DefaultsKey = "*", EmptyCell = "-";

    public static List<Row> Read(string file) => ApplyDefaults(ReadRows(file)).ConvertAll(ClearMarkedCells);

    static List<Row> ReadRows(string file)
    {
        string text = File.ReadAllText(file);
        // The decoder replaces invalid bytes with this character.
        if (text.Contains('\uFFFD')) throw new ContentError(file, SourceFolder.NotUtf8Error);

        string[][] lines = TableText.Cells(text);
        string[] columns = lines[0];
        if (columns.Length != columns.Distinct().Count()) throw new ContentError(file, "duplicate column name");

        var rows = new List<Row>();
        for (int i = 1; i < lines.Length; i++)
        {
            // Skip empty rows, because spreadsheets keep rows whose cells were cleared.
            if (Array.TrueForAll(lines[i], cell => cell == "")) continue;
            if (lines[i].Length != columns.Length) throw new ContentError(file, $"expected {columns.Length} columns, found {lines[i].Length}", i + 1);
            rows.Add(new(file, i + 1, columns.Zip(lines[i]).ToDictionary(p => p.First, p => p.Second)));
        }

        return rows;
    }

    /// <summary>Replaces empty cells with those of the defaults row, then removes that row.</summary>
    static List<Row> ApplyDefaults(List<Row> rows)
    {
        Row? defaults = rows.Find(row => row[row.Columns.First()] == DefaultsKey);
        return defaults == null ? rows : [.. rows.Where(row => row != defaults).Select(row => row.WithDefaults(defaults))];
    }

    /// <summary>Clears the cells that contain "-". This mark kept them from getting a default value.</summary>
    static Row ClearMarkedCells(Row row) => row.With(row.Columns.Where(column => row[column] == EmptyCell).Select(column => (column, "")));
}
