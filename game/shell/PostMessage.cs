using System.Collections;

namespace Velmira;

/// <summary>Shares a text, or the current screen with a text.</summary>
public class PostMessage : Component
{
    const string PictureFile = "share.jpg";

    /// <summary>Covers the screen in the design tool only.</summary>
    public SceneObject? PlateFilter;

    /// <summary>What must not be on a shared picture.</summary>
    public SceneObject[] HideButton = [];

    /// <summary>A picture is being prepared; wait with the next.</summary>
    public bool IsBusy { get; private set; }

    public void Post(string text)
    {
        Log.Line($"Post({text})");
        Device.Share(text + " ");
    }

    public void PostPicture(string text)
    {
        Log.Line($"PostPicture({text})");
        StartRoutine(ShareScreen(text));
    }

    protected override void OnStart()
    {
        if (PlateFilter != null)
            PlateFilter.SetActive(false);
    }

    IEnumerator ShareScreen(string text)
    {
        IsBusy = true;
        ShowButtons(false);
        yield return Wait.FrameEnd;

        byte[] picture = Device.Capture();
        ShowButtons(true);
        yield return Wait.Seconds(0.1f);

        try
        {
            Files.Write(PictureFile, picture);
            Device.Share(text + " ", Path.Combine(Files.Folder, PictureFile));
        }
        finally
        {
            // Screens wait for this, also when the disk is full.
            IsBusy = false;
        }
    }

    void ShowButtons(bool on)
    {
        foreach (var button in HideButton)
            button.SetActive(on);
    }
}
