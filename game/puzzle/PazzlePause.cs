namespace Velmira;

/// <summary>The pause window, from which a stage can be given up.</summary>
public class PazzlePause : Component
{
    public SceneObject Root;
    public AnimPlayer AnimWindow;
    public SceneObject PauseButton;
    public Label LabelMaking, LabelMakingInfo, LabelStageClear;

    /// <summary>Seconds of play until the next pause.</summary>
    public float pauseButtonHideTime = 5;

    public void SetPause(bool active)
    {
    }

    public bool IsPause() => false;

    public void PushClose()
    {
    }

    public void PushRetire()
    {
    }
}
