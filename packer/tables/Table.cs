namespace Velmira.Packer;

/// <summary>
/// Reads tab-separated tables. The first line contains the column names. If the first cell of a row is "*", the row
/// contains default values for empty cells. A cell with "-" stays empty. Some cells contain a value for each season, see
/// <see cref="SeasonalContent"/>.
/// </summary>
public static class Table
{
    const string DefaultsKey = "*", EmptyCell = "-";

    /// <param name="season">The season whose values to read, from 0 to <see cref="SeasonalContent.SeasonCount"/> - 1.</param>
    public static List<Row> Read(string file, int season = 0) => ApplyDefaults(ReadRows(file, season)).ConvertAll(ClearMarkedCells);

    static List<Row> ReadRows(string file, int season)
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

            string[] cells = Array.ConvertAll(lines[i], cell => GetValue(cell, season, file, i + 1));
            bool isSeasonal = !cells.SequenceEqual(lines[i]);
            if (columns[0] == "id" && cells[0] != lines[i][0]) throw new ContentError(file, "the id must be the same in all seasons, because saves refer to it", i + 1);

            rows.Add(new(file, i + 1, columns.Zip(cells).ToDictionary(p => p.First, p => p.Second), isSeasonal ? season : 0));
        }

        return rows;
    }

    /// <summary>Returns a cell's value for the season. Most cells have the same value in all seasons.</summary>
    static string GetValue(string cell, int season, string file, int line)
    {
        string[] values = SeasonalContent.GetValues(cell);
        if (values.Length == 1) return cell;
        if (values.Length == SeasonalContent.SeasonCount) return values[season];
        throw new ContentError(file, $"\"{cell}\" must have one value or {SeasonalContent.SeasonCount}, one for each season", line);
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
