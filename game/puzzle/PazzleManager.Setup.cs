namespace Velmira;

/// <summary>The handlers of the developer's panel: other rules while a stage runs.</summary>
public partial class PazzleManager
{
    public void ChangeScoreAdd(TextInput field)
    {
    }

    public void ChangeScoreAddOver(TextInput field)
    {
    }

    public void ChangeScoreAddFail(TextInput field)
    {
    }

    public void ChangeRankScore(TextInput field)
    {
    }

    public void ChangeEraseMin(TextInput field)
    {
    }

    public void ChangeEraseOnpu(TextInput field)
    {
    }

    public void ChangeOnpuScoreAdd(TextInput field)
    {
    }

    public void ChangeLimitTime(TextInput field)
    {
    }

    public void ChangeFeverSec(TextInput field)
    {
    }

    public void OpenSetup()
    {
    }

    public void CloseSetup()
    {
    }

    public void Reset()
    {
    }

    public void ChangePazzleBlock()
    {
    }

    public void ResetGame(int block_x, int block_y)
    {
    }
}
