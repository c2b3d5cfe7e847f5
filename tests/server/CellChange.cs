namespace Velmira.Tests;

/// <summary>A new value for a cell in a table of the master data.</summary>
/// <param name="Row">The id of the row. In tables without ids, the text in its first column.</param>
sealed record CellChange(string Table, string Row, string Column, string Value)
{
    /// <summary>Changes the table in a copy of the folder with all tables.</summary>
    public void ApplyIn(string folder)
    {
        string file = Path.Combine(folder, Table + ".tsv");
        File.WriteAllText(file, ApplyTo(File.ReadAllText(file)));
    }

    /// <summary>Returns the changed text of the table.</summary>
    public string ApplyTo(string text)
    {
        string[] lines = text.Split('\n');
        int row = Array.FindIndex(lines, line => line.StartsWith(Row + "\t")), column = Array.IndexOf(lines[0].Split('\t'), Column);
        string[] cells = lines[row].Split('\t');
        cells[column] = Value;
        lines[row] = string.Join('\t', cells);
        return string.Join('\n', lines);
    }
}
