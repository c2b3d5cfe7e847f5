namespace Velmira;

/// <summary>Plays sprite sheet animations on the object's picture. All cells of the sheet have the same size.</summary>
public class kx_AnimePattern : Component
{
    const int MaxFrames = 1000;

    static bool m_pause;

    /// <summary>Number of columns and rows in the sheet.</summary>
    public int LineX = 4, LineY = 4;

    public List<kx_AnimePatternData> Pattern = [];

    /// <summary>Whether to mirror every cell.</summary>
    public bool TilingFlipX, TilingFlipY;

    /// <summary>The animation that plays at the start.</summary>
    public int DefaultPattern;

    Picture picture;
    Color m_color_def;
    kx_AnimePatternData m_current;
    int m_current_num = -1, m_pat_num;

    /// <summary>Elapsed time and total duration of the current cell, in frames.</summary>
    float m_pat_frame, m_aim_frame;
    bool m_play, m_back;

    float CellWidth => 1f / Math.Max(LineX, 1);

    float CellHeight => 1f / Math.Max(LineY, 1);

    protected override void OnCreate()
    {
        picture = Get<Picture>();
        m_color_def = picture.Color;
        SetTiling();
        Play();
    }

    protected override void OnFrame()
    {
        if (m_play && !m_pause)
            UpdateFrame(kx_uo.GetUpdateFrame());
    }

    /// <summary>Pauses or resumes all animations of this type.</summary>
    public static void SetPause(bool pause) => m_pause = pause;

    public static bool GetPause() => m_pause;

    public bool Play() => Play(DefaultPattern);

    /// <summary>
    /// Plays an animation, starting with the given cell. Returns false if the animation doesn't exist or has no cells.
    /// </summary>
    /// <param name="color_reset">Whether to restore the picture's original color.</param>
    public bool Play(int num, int start_pat = 0, bool color_reset = true)
    {
        if (num < 0 || num >= Pattern.Count || Pattern[num].PatternUnit.Count == 0)
            return false;

        m_current = Pattern[num];
        m_current_num = num;
        picture.Enabled = true;
        if (color_reset)
            ResetColor();

        bool isValidStart = start_pat >= 0 && start_pat < m_current.PatternUnit.Count;
        SetPattern(isValidStart ? start_pat : 0);

        m_play = true;
        m_back = false;
        return true;
    }

    public bool Play(string name, int start_pat = 0, bool color_reset = true) => Play(GetNameIndex(name), start_pat, color_reset);

    public int GetNameIndex(string name) => Pattern.FindIndex(data => data.Name == name);

    /// <summary>Stops the animation and hides the picture.</summary>
    public void Erase()
    {
        m_play = false;
        picture.Enabled = false;
    }

    public bool IsPlay() => m_play;

    public bool IsBack() => m_back;

    public int GetPatternCount() => Pattern.Count;

    public kx_AnimePatternData GetCurrent() => m_current;

    public int GetCurrentNum() => m_current_num;

    /// <summary>Duration of the current animation in frames of 1/60 second.</summary>
    public int GetCurrentFrameLength() => m_current.PatternUnit.Sum(GetFrames);

    public void ResetColor() => SetColor(m_color_def);

    public void SetColor(Color color) => picture.Color = color;

    /// <summary>Sets the color from components in the range from 0 to 255.</summary>
    public void SetColor(int r, int g, int b, int a) => SetColor(r / 255f, g / 255f, b / 255f, a / 255f);

    public void SetColor(float r, float g, float b, float a) => SetColor(new Color(r, g, b, a));

    public Color GetColor() => picture.Color;

    public void SetColorDefault(Color color) => m_color_def = color;

    public Color GetColorDefault() => m_color_def;

    public void SetTiling() => SetScaleTexture(picture);

    /// <summary>Sets the visible part of a picture to the size of one cell.</summary>
    public void SetScaleTexture(Picture sheet) => sheet.Uv = sheet.Uv with
    {
        Width = TilingFlipX ? -CellWidth : CellWidth,
        Height = TilingFlipY ? -CellHeight : CellHeight,
    };

    public void SetOffset(int px, int py) => SetOffsetTexture(picture, px, py);

    /// <summary>Makes a picture show the given cell of its sprite sheet.</summary>
    public void SetOffsetTexture(Picture sheet, int px, int py)
    {
        int column = kx_u.Clampi(px, 0, LineX - 1);
        // Texture coordinates start at the bottom.
        int row = kx_u.Clampi(LineY - 1 - py, 0, LineY - 1);
        int leftEdge = column, rightEdge = column + 1;
        int bottomEdge = row, topEdge = row + 1;

        // A mirrored cell has a negative size, so it starts at the opposite edge.
        int startX = TilingFlipX ? rightEdge : leftEdge;
        int startY = TilingFlipY ? topEdge : bottomEdge;
        sheet.Uv = sheet.Uv with { X = CellWidth * startX, Y = CellHeight * startY };
    }

    /// <summary>Displays the given cell of the current animation and restarts the timer.</summary>
    public void SetPattern(int num)
    {
        if (num < 0 || num >= m_current.PatternUnit.Count)
            return;

        var unit = m_current.PatternUnit[num];
        SetOffset(unit.px, unit.py);
        m_pat_num = num;
        m_aim_frame = GetFrames(unit);
        m_pat_frame = 0;
        if (m_current.UseColor)
            SetColor(unit.color);
    }

    public void UpdateFrame(float rate)
    {
        m_pat_frame += rate;
        if ((int)m_pat_frame < m_aim_frame)
            return;

        bool hasEnded = UpdatePattern();
        if (hasEnded)
            m_play = false;
    }

    /// <summary>Advances to the next cell. Returns true if the animation has ended.</summary>
    public bool UpdatePattern()
    {
        bool isFirstCell = m_pat_num == 0;
        bool isLastCell = m_pat_num + 1 >= m_current.PatternUnit.Count;
        if (isLastCell && !isFirstCell && m_current.PlayFormat == kx_AnimePatternData.Type.PINGPONG)
            m_back = true;

        int next = m_back ? m_pat_num - 1 : m_pat_num + 1;
        if (isLastCell && m_current.PlayFormat == kx_AnimePatternData.Type.LOOP)
            next = 0;

        bool hasEnded = next < 0 || next >= m_current.PatternUnit.Count;
        if (hasEnded)
        {
            kx_u.PRINT($"Finish {(m_back ? "back " : "")}: {m_current.PlayFormat}");
            return true;
        }

        SetPattern(next);
        return false;
    }

    int GetFrames(kx_AnimePatternUnit unit) => kx_u.Clampi(m_current.BaseFrame + unit.frame_add, 1, MaxFrames);
}
