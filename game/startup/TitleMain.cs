namespace Velmira;

public class TitleMain : Component
{
    /// <summary>How often the title was entered since the logo was last shown.</summary>
    public static int EnterCnt;
}
