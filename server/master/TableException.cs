namespace Velmira.Server;

/// <summary>Thrown if a table can't be read.</summary>
sealed class TableException(string table, int line, string fault) : FormatException($"{table} line {line}: {fault}")
{
    public string Table => table;

    public int Line => line;

    public string Fault => fault;
}
