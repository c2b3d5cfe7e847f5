namespace Velmira;

/// <summary>
/// Reads comma-separated text field by field. Quotes aren't supported. Text after the last line feed is ignored, so
/// every line must end with a line feed.
/// </summary>
public class CsvReader
{
    string textData = "";

    /// <summary>0, followed by the positions of all line feeds.</summary>
    readonly List<int> lineIdx = [];

    /// <summary>Positions of the current line's start, commas and end.</summary>
    readonly List<int> itemIdx = [];
    int lineNo, itemNo;

    int LineCount => Math.Max(lineIdx.Count - 1, 0);

    public bool Open(TextAsset? asset)
    {
        lineIdx.Clear();
        if (asset == null)
        {
            textData = "";
            MoveTop();
            return false;
        }

        textData = asset.Text;

        // Each line after the first starts at the line feed before it, which is trimmed when the line is read.
        lineIdx.Add(0);
        for (int i = textData.IndexOf('\n'); i >= 0; i = textData.IndexOf('\n', i + 1))
            lineIdx.Add(i);

        MoveTop();
        return true;
    }

    public bool Open(string path) => Open(Resources.Load<TextAsset>(path));

    /// <summary>Opens a text file from a downloaded bundle.</summary>
    public bool OpenAssetBundle(string bundle_name, string file_name) =>
        Open(AssetBundleResource.GetTextAsset(bundle_name, file_name));

    public void MoveTop() => MoveToLine(0);

    public bool NextLine()
    {
        MoveToLine(lineNo + 1);
        return !IsEOF();
    }

    public bool IsEOF() => lineNo >= LineCount;

    public bool NextItem()
    {
        itemNo++;
        return itemNo < GetItemSize();
    }

    public string GetItemString() => ReadField().ToString();

    public int GetItemInt() => int.TryParse(ReadField(), out int value) ? value : 0;

    public long GetItemLong() => long.TryParse(ReadField(), out long value) ? value : 0;

    public float GetItemFloat() => float.TryParse(ReadField(), out float value) ? value : 0;

    /// <summary>Number of fields in the current line. −1 after the last line.</summary>
    public int GetItemSize() => itemIdx.Count - 1;

    /// <summary>Returns a whole line without surrounding white space. "" if it doesn't exist.</summary>
    public string GetLine(int idx) =>
        idx >= 0 && idx < LineCount ? textData[lineIdx[idx]..lineIdx[idx + 1]].Trim() : "";

    void MoveToLine(int line)
    {
        lineNo = line;
        itemNo = 0;
        itemIdx.Clear();
        if (IsEOF())
            return;

        int start = lineIdx[lineNo];
        int end = lineIdx[lineNo + 1];

        // Each field starts at the separator before it, which ReadField trims.
        itemIdx.Add(start);
        for (int i = start; i < end; i++)
        {
            if (textData[i] == ',')
                itemIdx.Add(i);
        }

        itemIdx.Add(end);
    }

    /// <summary>Reads the next field without its separators. Returns an empty span after the last field.</summary>
    ReadOnlySpan<char> ReadField()
    {
        int item = itemNo++;
        return item < GetItemSize() ? textData.AsSpan(itemIdx[item]..itemIdx[item + 1]).Trim(",\r\n") : [];
    }
}
