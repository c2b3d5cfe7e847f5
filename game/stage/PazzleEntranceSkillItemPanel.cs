using System.Collections;

namespace Velmira;

/// <summary>A panel about the item that was tapped. It takes one tap each time it opens.</summary>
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

    protected abstract void MakeHud();

    /// <summary>A text of the master data with its places filled.</summary>
    protected static string FormatMessage(int messageId, params object[] values)
    {
        string text = WebMasterData.Instance.GetMessage(messageId);
        for (int i = 0; i < values.Length; i++)
            text = text.Replace($"{{{i}}}", Convert.ToString(values[i]));
        return text;
    }

    /// <summary>Goes on to another panel, unless a tap is being dealt with.</summary>
    protected bool SwitchTo(string sound, PazzleEntranceSkillItem.ModeT mode) => HandleTap(sound, () => itemMain.SetModeActive(mode));

    protected bool HandleTap(string sound, Action action)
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
        yield return Wait.Seconds(PazzleEntranceSkillItem.TapDelay);
        action();
    }
}
