namespace Velmira.Packer;

/// <summary>A spreadsheet table: one line of column names, then one line a row.</summary>
public static class Table
{
    public static List<Dictionary<string, string>> Read(string file)
    {
        string[][] lines = TableText.Cells(File.ReadAllText(file));
        var rows = new List<Dictionary<string, string>>();
        for (int i = 1; i < lines.Length; i++)
        {
            if (lines[i].Length != lines[0].Length) throw new ContentError(file, $"has {lines[i].Length} fields, not {lines[0].Length}", i + 1);
            rows.Add(lines[0].Zip(lines[i]).ToDictionary(p => p.First, p => p.Second));
        }
        return rows;
    }
}
