/*
 * Splits a CSV file into lines and fields in the constructor and adds faults to the caller's list.
 * A Line holds just the chart and an index, and looks up its fields on each access. Its checks
 * pass through the chart, which adds the file name.
 */
namespace Velmira.Packer;

/// <summary>A comma-separated file as the game reads it: without quotes, and text after the last line feed is no line.</summary>
sealed class Chart
{
    readonly string file;
    readonly List<ContentError> faults;
    readonly string[][] lines = [];

    public Chart(string file, List<ContentError> faults)
    {
        (this.file, this.faults) = (file, faults);
        if (!Demand(File.Exists(file), 1, "is missing")) return;
        string text = File.ReadAllText(file);
        // "a\nb" keeps only "a". After a final line feed, the dropped piece is empty.
        lines = [.. text.Split('\n').SkipLast(1).Select(l => l.Split(','))];
        Demand(text.EndsWith('\n'), text.Count('\n') + 1, "the last line needs a line break");
        Demand(!text.Contains('"'), 1, "has quotation marks");
    }

    public int Length => lines.Length;

    public Line At(int index) => new(this, index);

    /// <summary>
    /// Range throws on a negative count, so Max makes an index past the end give no lines.
    /// </summary>
    public IEnumerable<Line> From(int index) => Enumerable.Range(index, Math.Max(lines.Length - index, 0)).Select(At);

    public bool Demand(bool right, int line, string fault)
    {
        if (!right) faults.Add(new ContentError(file, fault, line));
        return right;
    }

    /// <summary>A field that is not there is empty; an empty number is 0.</summary>
    public readonly struct Line(Chart chart, int index)
    {
        public int Length => chart.lines[index].Length;

        /// <summary>
        /// Splitting at \n leaves the \r of a CRLF file in the last field.
        /// </summary>
        public string this[int field] => field < Length ? chart.lines[index][field].Trim('\r') : "";

        /// <summary>
        /// "1.5" leaves 0.5, so it adds a fault and gives 0. Unreadable text is already 0 here and
        /// gets no second fault.
        /// </summary>
        public int Whole(int field) => Number(field) is var number && Demand(number % 1 == 0, $"{this[field]} is no whole number") ? (int)number : 0;

        public double Number(int field)
        {
            double number = 0;
            Demand(this[field] == "" || double.TryParse(this[field], out number), $"\"{this[field]}\" is no number");
            return number;
        }

        /// <summary>
        /// Indexes start at 0, reported lines at 1.
        /// </summary>
        public bool Demand(bool right, string fault) => chart.Demand(right, index + 1, fault);
    }
}
