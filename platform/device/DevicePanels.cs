using System.Collections;

namespace Platform;

/// <summary>
/// Dialogs that a phone's operating system would show. They are in front of the whole game and survive scene changes.
/// </summary>
static class DevicePanels
{
    /// <summary>Opens a panel from its template. Returns null if there is no such template.</summary>
    internal static SceneObject? Open(string path)
    {
        var template = Resources.Load<SceneObject>(path);
        if (template == null)
        {
            Log.Line($"Template {path} not found.");
            return null;
        }

        var panel = template.Clone();
        panel.Keep();
        return panel;
    }

    /// <summary>Asks the player a yes/no question. If the dialog's template is missing, the answer is no.</summary>
    internal static void Confirm(string question, Action<bool> callback)
    {
        var panel = OpenDialog("Device/Ask", question);
        if (panel == null)
        {
            callback(false);
            return;
        }

        AddClickAction(panel, "yes", () => callback(true));
        AddClickAction(panel, "no", () => callback(false));
    }

    /// <summary>Shows a text that the player only reads. Calls <paramref name="onClose"/> when it is closed.</summary>
    internal static void ShowNotice(string text, Action onClose)
    {
        var panel = OpenDialog("Device/Notice", text);
        if (panel == null)
            onClose();
        else
            AddClickAction(panel, "close", onClose);
    }

    static SceneObject? OpenDialog(string path, string text)
    {
        var panel = Open(path);
        if (panel != null)
            panel.FindChild("dialog/text").Get<Label>().Text = text;
        return panel;
    }

    /// <summary>Makes a button close the dialog and then run the action.</summary>
    static void AddClickAction(SceneObject panel, string buttonName, Action action)
    {
        var dialog = panel.FindChild("dialog");
        dialog.FindChild(buttonName).Get<Button>().Click.Add(() =>
        {
            dialog.SetActive(false);
            // Run the routine on the panel, because the dialog is hidden now, and hidden objects can't run routines.
            panel.Get<UiCamera>().StartRoutine(EndAfterFade(panel));
            action();
        });
    }

    static IEnumerator EndAfterFade(SceneObject panel)
    {
        yield return Wait.Seconds(0.2f);
        panel.End();
    }
}
