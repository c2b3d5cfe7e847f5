using System.Numerics;

namespace Velmira;

/// <summary>What is called out over the board: START and FINISH, the last seconds, numbers that pop up.</summary>
public class PazzlePanelFront : Component
{
    public enum AnimType
    {
        START, FINISH, VALUE,
    }

    public Label LabelScoreAdd, LabelCombo, LabelGatherPoint, LabelCountDown;

    /// <summary>By <see cref="AnimType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Vector2 LabelScoreAddOffset, LabelComboOffset, LabelGatherPointOffset;

    /// <summary>Seconds left at which the countdown begins to show.</summary>
    public int CountDownStart = 5;

    /// <param name="callback">Runs when the animation ends, unless another one begins before.</param>
    public void PlayAnim(AnimType type, Action? callback)
    {
    }

    /// <summary>START or FINISH is on the screen.</summary>
    public bool IsPlayAnim() => false;

    public void PlayCountDown(int count)
    {
    }

    public void PlayScoreAdd(string head, int val)
    {
    }

    public void PlayScoreAdd(string head, int val, Vector2 pos)
    {
    }

    public void PlayCombo()
    {
    }

    public void PlayCombo(Vector2 pos)
    {
    }

    public void PlayCombo(int combo, Vector2 pos)
    {
    }

    public void PlayGatherPoint(string head, int val, Vector2 pos)
    {
    }
}
