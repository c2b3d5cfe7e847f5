namespace Velmira.Server;

/// <summary>Thrown if a table can't be read.</summary>
sealed class TableException(string table, int line, string error) : FormatException($"{table} line {line}: {error}")
{
    public string Table => table;

    public int Line => line;

    public string Error => error;
}
