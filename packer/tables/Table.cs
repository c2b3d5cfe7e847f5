namespace Velmira.Packer;

/// <summary>
/// A spreadsheet table: one line of column names, then one line a row. What the row "*" tells holds for all rows that leave
/// the cell empty; "-" keeps a cell empty.
/// </summary>
public static class Table
{
    const string DefaultsKey = "*", EmptyCell = "-";

    public static List<Row> Read(string file)
    {
        string text = File.ReadAllText(file);
        // What no Unicode text can hold is read as this sign.
        if (text.Contains('\uFFFD')) throw new ContentError(file, SourceFolder.NotUtf8Error);
        string[][] lines = TableText.Cells(text);
        if (lines[0].Length != lines[0].Distinct().Count()) throw new ContentError(file, "two columns have the same name");
        var rows = new List<Row>();
        for (int i = 1; i < lines.Length; i++)
        {
            // Spreadsheets keep a row whose cells were emptied.
            if (Array.TrueForAll(lines[i], cell => cell == "")) continue;
            if (lines[i].Length != lines[0].Length) throw new ContentError(file, $"has {lines[i].Length} fields, not {lines[0].Length}", i + 1);
            rows.Add(new(file, i + 1, lines[0].Zip(lines[i]).ToDictionary(p => p.First, p => p.Second)));
        }
        string key = lines[0][0];
        if (rows.Find(r => r[key] == DefaultsKey) is { } defaults) rows = [.. rows.Where(r => r != defaults).Select(r => r.WithDefaults(defaults))];
        return [.. rows.Select(r => r.With(r.Columns.Where(c => r[c] == EmptyCell).Select(c => (c, ""))))];
    }
}
