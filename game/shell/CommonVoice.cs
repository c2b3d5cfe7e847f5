namespace Velmira;

/// <summary>Speaks the navigator's lines, one at a time.</summary>
public class CommonVoice : Component
{
    public static void PlayNavi(int num)
    {
    }
}
