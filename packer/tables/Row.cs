namespace Velmira.Packer;

/// <summary>A row of a table as designers wrote it, or one that the build made of it. Both know where it is written.</summary>
public sealed class Row(string file, int line, IReadOnlyDictionary<string, string> cells)
{
    public string File => file;

    public int Line => line;

    public IEnumerable<string> Columns => cells.Keys;

    public string this[string column] => cells.GetValueOrDefault(column) ?? throw new ContentError(file, $"there is no column {column}");

    /// <summary>Empty also where there is no such column.</summary>
    public string Find(string column) => cells.GetValueOrDefault(column, "");

    /// <summary>The same row with other cells.</summary>
    public Row With(params IEnumerable<(string Column, string Cell)> changed)
    {
        var all = new Dictionary<string, string>(cells);
        foreach ((string column, string cell) in changed) all[column] = cell;
        return new(file, line, all);
    }

    /// <summary>A row of another table that is written here.</summary>
    public Row CreateRow(params IEnumerable<(string Column, string Cell)> columns) => new(file, line, columns.ToDictionary(c => c.Column, c => c.Cell));

    /// <summary>What this row leaves empty is taken from another.</summary>
    public Row WithDefaults(Row defaults) => With(defaults.Columns.Where(c => Find(c) == "").Select(c => (c, defaults[c])));

    public ContentError Error(string message) => new(file, message, line);
}
