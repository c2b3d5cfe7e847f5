namespace Velmira.Packer;

/// <summary>A spreadsheet table: one line of column names, then one line a row.</summary>
public static class Table
{
    public static List<Dictionary<string, string>> Read(string file)
    {
        string[] lines = File.ReadAllLines(file);
        string[] names = lines[0].Split('\t');
        var rows = new List<Dictionary<string, string>>();
        for (int i = 1; i < lines.Length; i++)
        {
            if (lines[i] == "") continue;
            string[] fields = lines[i].Split('\t');
            if (fields.Length != names.Length) throw new ContentError(file, $"has {fields.Length} fields, not {names.Length}", i + 1);
            rows.Add(names.Zip(fields).ToDictionary(p => p.First, p => p.Second));
        }
        return rows;
    }
}
