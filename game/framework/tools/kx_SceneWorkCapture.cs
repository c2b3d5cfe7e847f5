using System.Collections;

namespace Velmira;

/// <summary>Saves pictures of the screen for developers, named after the clip that plays, and sends the last one to a collection.</summary>
public class kx_SceneWorkCapture : Component
{
    /// <summary>So that a frame without <see cref="DebugText"/> is drawn first.</summary>
    const int WaitFrames = 2;

    /// <summary>Instead of the clip's name.</summary>
    public string OutputName = "";

    /// <summary>The current folder when it has less than two characters.</summary>
    public string OutputFolder = "";

    public string SendUrl = "";

    /// <summary>Shows the size of the screen, but not on the pictures.</summary>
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
            StartRoutine(CaptureScreen(GetNextName()));
    }

    protected override void OnLateFrame()
    {
        if (DebugText != null && !m_capture_req)
            DebugText.Text = $"{Screen.Width} x {Screen.Height}";
    }

    public void RequestCapture()
    {
        if (DebugText != null)
            DebugText.Text = " ";
        m_capture_req = true;
        m_capture_call = false;
        m_capture_wait = WaitFrames;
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
        m_output_file = Path.Combine(OutputFolder.Length < 2 ? Environment.CurrentDirectory : OutputFolder, name + ".png");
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

    /// <summary>Sends the last picture, also one of this very frame, as the field "capture" of a form.</summary>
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

    /// <summary>Numbers the pictures of the same clip.</summary>
    string GetNextName()
    {
        string name = OutputName != "" ? OutputName : m_chara_anim != null && m_chara_anim.Current != null ? m_chara_anim.Current : "cap";
        if (name != m_capture_name)
            m_capture_count = 0;
        m_capture_name = name;
        return m_capture_count == 0 ? name : $"{name}_{m_capture_count}";
    }
}
