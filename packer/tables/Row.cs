namespace Velmira.Packer;

/// <summary>
/// A table row, either from a source file or generated from one. Keeps the file and line for error messages.
/// </summary>
/// <param name="season">The season whose values the row contains, or 0 if all seasons have the same.</param>
public sealed class Row(string file, int line, IReadOnlyDictionary<string, string> cells, int season = 0)
{
    public string File => file;

    public int Line => line;

    public int Season => season;

    public IEnumerable<string> Columns => cells.Keys;

    public string this[string column] => cells.GetValueOrDefault(column) ?? throw new ContentError(file, $"column {column} is missing");

    /// <summary>Returns a cell, or "" if the column is missing.</summary>
    public string Find(string column) => cells.GetValueOrDefault(column, "");

    /// <summary>Returns a copy with some cells changed or added.</summary>
    public Row With(params IEnumerable<(string Column, string Cell)> changes)
    {
        var all = new Dictionary<string, string>(cells);
        foreach ((string column, string cell) in changes) all[column] = cell;
        return new(file, line, all, season);
    }

    /// <summary>Creates a row for another table, with the same source line.</summary>
    public Row CreateRow(params IEnumerable<(string Column, string Cell)> columns) => new(file, line, columns.ToDictionary(c => c.Column, c => c.Cell), season);

    /// <summary>Returns a copy with empty cells filled from another row.</summary>
    public Row WithDefaults(Row defaults) => With(defaults.Columns.Where(c => Find(c) == "").Select(c => (c, defaults[c])));

    public ContentError Error(string message) => new(file, message, line);
}
