namespace Velmira;

/// <summary>What the result asks the server.</summary>
public partial class SceneGameResult
{
    public void StartResult() => RequestPazzleResult();

    /// <summary>Reports the play; the answer opens the curtain.</summary>
    public void RequestPazzleResult()
    {
    }
}
