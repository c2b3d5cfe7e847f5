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
    /// <param name="canAccept">If false, the player can only close the dialog, which means no.</param>
    internal static void Confirm(string question, bool canAccept, Action<bool> callback)
    {
        var panel = Open(canAccept ? "Device/Ask" : "Device/Refuse");
        if (panel == null)
        {
            callback(false);
            return;
        }

        panel.FindChild("dialog/text").Get<Label>().Text = question;
        AddClickAction(panel, "yes", () => callback(true));
        AddClickAction(panel, "no", () => callback(false));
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
