using System.Collections;

namespace Velmira;

/// <summary>Base class for the panels of the selected item. A panel accepts only one tap each time it opens.</summary>
public abstract class PazzleEntranceSkillItemPanel : ScreenBase
{
    public SceneObject UIRoot;

    public Label Message;

    protected PazzleEntranceSkillItem itemMain;
    protected bool buttonTouched = true;

    protected PazzleEntranceSkillItem.ItemInfoT Item => itemMain.ItemList[itemMain.SelectItem];

    protected override void OnCreate() => itemMain = Get<PazzleEntranceSkillItem>();

    public void SetActive(bool active)
    {
        if (active)
        {
            MakeHud();
            buttonTouched = false;
        }

        UIRoot.SetActive(active);
    }

    /// <summary>Updates the panel for the selected item.</summary>
    protected abstract void MakeHud();

    /// <summary>Returns a message from the master data with its placeholders filled in.</summary>
    protected static string FormatMessage(int messageId, params object[] values)
    {
        string text = WebMasterData.Instance.GetMessage(messageId);
        for (int i = 0; i < values.Length; i++)
            text = text.Replace($"{{{i}}}", Convert.ToString(values[i]));
        return text;
    }

    /// <summary>Opens another panel after the tap delay. Returns false if a tap is already being handled.</summary>
    protected bool TrySwitchTo(string sound, PazzleEntranceSkillItem.ModeT mode) => TryHandleTap(sound, () => itemMain.SetModeActive(mode));

    protected bool TryHandleTap(string sound, Action action)
    {
        if (buttonTouched)
            return false;

        buttonTouched = true;
        Common.PlaySe(sound);
        StartRoutine(RunAfterTapDelay(action));
        return true;
    }

    static IEnumerator RunAfterTapDelay(Action action)
    {
        yield return Wait.Seconds(TapDelay.Normal);
        action();
    }
}
