namespace Velmira;

/// <summary>The pictures that fill the screen for a moment and hold the stage meanwhile.</summary>
public class PazzleCutin : Component
{
    /// <summary>The first one is never played.</summary>
    public enum CutinType
    {
        FERRIMO, SINGLE, MAKING, EXCELLENT, VALUE,
    }

    /// <summary>By <see cref="CutinType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Picture TexSingleChara;
    public Picture[] TexMakingCharaArray = [];
    public Picture TexMakingBg, TexMakingName, ExcellentTexObj;
    public Label BombScoreUp;

    /// <summary>Nothing happens while another one plays; its callback is forgotten.</summary>
    public void Play(CutinType type, int param, string? text, Action? callback)
    {
    }

    public bool IsPlay() => false;

    public void SetCharaSingle(AnimPlayer anim, int num)
    {
    }

    /// <param name="making_id">Number of the team's stage drama.</param>
    public void SetupMaking(List<PazzleCharaData> chara_list, int making_id)
    {
    }

    /// <param name="up">Percent above the ordinary score.</param>
    public void OnBombScoreUp(int up)
    {
    }

    public void OffBombScoreUp()
    {
    }

    public void Release()
    {
    }
}
