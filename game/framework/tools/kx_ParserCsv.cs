using System.Numerics;

namespace Velmira;

/// <summary>Parses comma-separated text into a table. The separator can be changed. Quotes aren't supported.</summary>
public class kx_ParserCsv
{
    string[]? m_text_nl, m_text_current;
    int m_line_x, m_line_y, m_line_y_current = -1;
    char DIV_C = ',';

    public bool ReadCsv(string path)
    {
        var asset = Resources.Load<TextAsset>(path);
        if (asset == null)
            return false;

        Setup(asset.Text);
        kx_u.PRINT($"x:{m_line_x} y:{m_line_y}  {path}");
        return true;
    }

    public bool ReadString(string? text)
    {
        Setup(text);
        return text != null;
    }

    /// <summary>
    /// Splits the text into rows. A last row without a separator isn't counted, because it is usually the empty text
    /// after the last line feed.
    /// </summary>
    public void Setup(string? text)
    {
        if (text == null)
            return;

        m_text_nl = text.Split('\n');
        m_line_x = m_text_nl[0].Split(DIV_C).Length;
        m_line_y = m_text_nl.Length;
        m_line_y_current = -1;
        if (!m_text_nl[^1].Contains(DIV_C))
            m_line_y--;
    }

    public void Reset()
    {
        m_text_nl = m_text_current = null;
        m_line_x = m_line_y = 0;
        m_line_y_current = -1;
    }

    public void ChangeDivideChar(char div) => DIV_C = div;

    public int GetSizeX() => m_line_x;

    public int GetSizeY() => m_line_y;

    /// <summary>Null if no text has been read yet.</summary>
    public string? GetAllText() => m_text_nl == null ? null : string.Join('\n', m_text_nl);

    public string? GetString(int cx, int cy)
    {
        if (m_text_nl == null || cy < 0 || cy >= m_line_y)
            return null;

        if (m_text_current == null || cy != m_line_y_current)
        {
            m_text_current = m_text_nl[cy].Split(DIV_C);
            m_line_y_current = cy;
        }

        return cx >= 0 && cx < m_text_current.Length ? m_text_current[cx] : null;
    }

    public int GetInt(int cx, int cy) =>
        int.TryParse(GetString(cx, cy), out int value) ? value : 0;

    public float GetFloat(int cx, int cy) =>
        float.TryParse(GetString(cx, cy), out float value) ? value : 0;

    public Vector2 GetVector2(int cx, int cy) => new(GetFloat(cx, cy), GetFloat(cx + 1, cy));

    public Vector3 GetVector3(int cx, int cy) => new(GetVector2(cx, cy), GetFloat(cx + 2, cy));
}
