namespace Velmira;

/// <summary>The common pause of all sprite-sheet animations.</summary>
public static class kx_AnimePattern
{
    static bool m_pause;

    public static void SetPause(bool pause) => m_pause = pause;

    public static bool GetPause() => m_pause;
}
