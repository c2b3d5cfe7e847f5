using System.Collections;

namespace Velmira;

/// <summary>
/// Saves screenshots for developers, named after the current animation clip. Can upload the most recent screenshot.
/// </summary>
public class kx_SceneWorkCapture : Component
{
    /// <summary>Number of frames to wait until <see cref="DebugText"/> has disappeared from the screen.</summary>
    const int FramesBeforeCapture = 2;

    /// <summary>File name to use instead of the clip's name. "" for none.</summary>
    public string OutputName = "";

    /// <summary>Folder for the screenshots. Defaults to the working directory.</summary>
    public string OutputFolder = "";

    public string SendUrl = "";

    /// <summary>Label that displays the screen size. Hidden in screenshots.</summary>
    public Label DebugText;

    AnimPlayer m_chara_anim;
    bool m_capture_req, m_capture_call;
    int m_capture_wait, m_capture_count;
    string m_capture_name = "", m_output_file = "";

    protected override void OnCreate() => m_chara_anim = SceneObject.Find<AnimPlayer>();

    protected override void OnStart()
    {
        var fpsLabel = SceneObject.Find<kx_UiFps>();
        if (fpsLabel != null)
            fpsLabel.SetDrawFlag(false);
    }

    protected override void OnFrame()
    {
        if (m_capture_wait > 0)
            m_capture_wait--;
        else if (m_capture_req && !m_capture_call)
            StartCapture();
    }

    protected override void OnLateFrame()
    {
        if (DebugText != null && !m_capture_req)
            DebugText.Text = $"{Screen.Width} x {Screen.Height}";
    }

    public void RequestCapture()
    {
        // Blank the label, so that it isn't in the screenshot.
        if (DebugText != null)
            DebugText.Text = " ";

        m_capture_req = true;
        m_capture_call = false;
        m_capture_wait = FramesBeforeCapture;
    }

    public void FinishCapture()
    {
        m_capture_req = m_capture_call = false;
        m_capture_count++;
    }

    public bool IsCaptureBusy() => m_capture_req || m_capture_call;

    public IEnumerator CaptureScreen(string name)
    {
        m_capture_call = true;
        yield return Wait.FrameEnd;

        string folder = kx_u.IsSet(OutputFolder) ? OutputFolder : Environment.CurrentDirectory;
        m_output_file = Path.Combine(folder, name + ".png");
        try
        {
            File.WriteAllBytes(m_output_file, Device.Capture(png: true));
            kx_u.PRINT("Write file : " + m_output_file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            kx_u.PRINT("Write error : " + e.Message);
        }

        FinishCapture();
    }

    /// <summary>
    /// Uploads the most recent screenshot as the form field "capture". Waits for the end of the frame first, in case a
    /// screenshot is being taken.
    /// </summary>
    public IEnumerator SendFile(string upload_name)
    {
        yield return Wait.FrameEnd;
        if (!File.Exists(m_output_file))
            yield break;

        using var form = new MultipartFormDataContent
        {
            { new ByteArrayContent(File.ReadAllBytes(m_output_file)), "capture", upload_name + "_s.png" },
        };

        var response = Http.Post(SendUrl, form.ReadAsByteArrayAsync().Result, form.Headers.ContentType!.ToString());
        yield return response;
        kx_u.PRINT(response.Error == null ? $"Send success : {SendUrl}/{upload_name}" : "Send error : " + response.Error);
    }

    void StartCapture()
    {
        string name = OutputName != "" ? OutputName : GetClipName();
        bool isNewName = name != m_capture_name;
        if (isNewName)
        {
            m_capture_name = name;
            m_capture_count = 0;
        }

        string numberedName = m_capture_count == 0 ? name : $"{name}_{m_capture_count}";
        StartRoutine(CaptureScreen(numberedName));
    }

    string GetClipName()
    {
        string? clip = m_chara_anim == null ? null : m_chara_anim.Current;
        return clip ?? "cap";
    }
}
