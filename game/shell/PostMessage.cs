using System.Collections;

namespace Velmira;

/// <summary>Shares text, with or without a screenshot.</summary>
public class PostMessage : Component
{
    /// <summary>Layout guide for designers. Hidden in the game.</summary>
    public SceneObject? PlateFilter;

    /// <summary>Objects that are hidden in the screenshot.</summary>
    public SceneObject[] HideButton = [];

    /// <summary>Whether a screenshot is being taken.</summary>
    public bool IsBusy { get; private set; }

    public void Post(string text)
    {
        Log.Line($"Post({text})");
        Device.Share(text + " ");
    }

    public void PostPicture(string text)
    {
        Log.Line($"PostPicture({text})");
        StartRoutine(ShareScreenshot(text));
    }

    protected override void OnStart()
    {
        if (PlateFilter != null)
            PlateFilter.SetActive(false);
    }

    IEnumerator ShareScreenshot(string text)
    {
        IsBusy = true;
        var hiddenButtons = Array.FindAll(HideButton, static button => button.Active);
        foreach (var button in hiddenButtons)
            button.SetActive(false);

        // Hide the effect of the tap on the share button. The next tap shows it again.
        var tapEffect = SceneObject.Find<TapEffect>();
        if (tapEffect != null)
            tapEffect.Get<Sprite>().Enabled = false;

        yield return Wait.FrameEnd;

        byte[] screenshot = Device.Capture();
        foreach (var button in hiddenButtons)
            button.SetActive(true);
        yield return Wait.Seconds(0.1f);

        Device.Share(text + " ", $"Velmira {DateTime.Now:yyyy-MM-dd HH.mm.ss}.jpg", screenshot);
        IsBusy = false;
    }
}
