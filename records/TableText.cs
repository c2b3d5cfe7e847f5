namespace Velmira;

/// <summary>A table as any spreadsheet saves it: a line a row, the cells parted by tabs.</summary>
public static class TableText
{
    /// <summary>The cells of each line; the first line names the columns.</summary>
    public static string[][] Cells(string text) =>
        [.. text.Trim('\uFEFF', '\r', '\n').Split('\n').Select(line => line.TrimEnd('\r').Split('\t').Select(Unquoted).ToArray())];

    /// <summary>Spreadsheets put a cell with a comma or a quotation mark into quotation marks.</summary>
    static string Unquoted(string cell) =>
        cell is ['"', .., '"'] ? cell[1..^1].Replace("\"\"", "\"") : cell;
}
