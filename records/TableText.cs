namespace Velmira;

/// <summary>Parses tables saved by a spreadsheet program, with cells separated by tabs.</summary>
public static class TableText
{
    /// <summary>Returns the cells of each line. The first line contains the column names.</summary>
    public static string[][] Cells(string text) =>
        [.. text.Trim('\uFEFF', '\r', '\n').Split('\n').Select(line => line.TrimEnd('\r').Split('\t').Select(Unquote).ToArray())];

    /// <summary>Removes the quotes that spreadsheet programs add to cells with commas or quotes.</summary>
    static string Unquote(string cell) =>
        cell is ['"', .., '"'] ? cell[1..^1].Replace("\"\"", "\"") : cell;
}
