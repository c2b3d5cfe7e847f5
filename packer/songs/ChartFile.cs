namespace Velmira.Packer;

/// <summary>
/// A CSV file for the rhythm game. It's parsed as in the game, which doesn't support quotes and ignores any text after
/// the last line break.
/// </summary>
sealed class ChartFile
{
    readonly string file;
    readonly List<ContentError> errors;
    readonly string[][] lines = [];

    public ChartFile(string file, List<ContentError> errors)
    {
        this.file = file;
        this.errors = errors;
        if (!Check(File.Exists(file), line: 1, "file not found")) return;

        string text = File.ReadAllText(file);
        lines = [.. text.Split('\n').SkipLast(1).Select(l => l.Split(','))];
        Check(text.EndsWith('\n'), text.Count('\n') + 1, "add a line break at the end of the file");
        Check(!text.Contains('"'), line: 1, "remove the quotation marks");
    }

    public int LineCount => lines.Length;

    public Line GetLine(int index) => new(this, index);

    public IEnumerable<Line> GetLinesFrom(int index) => Enumerable.Range(index, Math.Max(lines.Length - index, 0)).Select(GetLine);

    /// <summary>Adds an error unless the condition is true. Returns the condition.</summary>
    public bool Check(bool isValid, int line, string error)
    {
        if (!isValid) errors.Add(new ContentError(file, error, line));
        return isValid;
    }

    /// <summary>A line of the file. Missing fields are empty, and empty fields are 0 when read as numbers.</summary>
    public readonly struct Line(ChartFile chart, int index)
    {
        public int FieldCount => chart.lines[index].Length;

        public string this[int field] => field < FieldCount ? chart.lines[index][field].Trim('\r') : "";

        public int GetInteger(int field)
        {
            double number = GetNumber(field);
            bool isWhole = Check(number % 1 == 0, $"{this[field]} is not an integer");
            return isWhole ? (int)number : 0;
        }

        public double GetNumber(int field)
        {
            double number = 0;
            bool isValid = this[field] == "" || double.TryParse(this[field], out number);
            Check(isValid, $"\"{this[field]}\" is not a number");
            return number;
        }

        public bool Check(bool isValid, string error) => chart.Check(isValid, index + 1, error);
    }
}
