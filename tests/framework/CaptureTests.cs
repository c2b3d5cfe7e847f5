namespace Velmira.Tests.Framework;

public class CaptureTests
{
    [Fact]
    public void Screenshots_with_the_same_name_are_numbered()
    {
        using var host = new TestHost("TestSystem");
        var capture = CreateCapture("idol");

        TakeScreenshot(host, capture);
        TakeScreenshot(host, capture);

        Assert.Equal(["idol.png", "idol_1.png"], Directory.GetFiles(Files.Folder, "idol*").Select(Path.GetFileName).Order());
    }

    [Fact]
    public void Screenshot_is_uploaded_only_after_it_has_been_taken()
    {
        string uploadedForm = "";
        using var uploadServer = new TestWebServer(request =>
        {
            uploadedForm = new StreamReader(request.InputStream).ReadToEnd();
            return (200, "");
        });
        using var host = new TestHost("TestSystem");
        var capture = CreateCapture("idol");
        capture.SendUrl = uploadServer.Address;

        // There is no screenshot yet, so nothing is uploaded.
        capture.StartRoutine(capture.SendFile("early"));
        host.RunFrames(2);
        Assert.Equal("", uploadedForm);

        TakeScreenshot(host, capture);
        capture.StartRoutine(capture.SendFile("stage"));
        host.RunUntil(() => host.LogLines.Contains($"Send success : {uploadServer.Address}/stage"));
        // The game appends "_s" to the name.
        Assert.Contains("filename=stage_s.png", uploadedForm);
    }

    static kx_SceneWorkCapture CreateCapture(string fileName)
    {
        Directory.CreateDirectory(Files.Folder);
        var capture = new SceneObject("Capture").Add<kx_SceneWorkCapture>();
        capture.OutputName = fileName;
        capture.OutputFolder = Files.Folder;
        return capture;
    }

    static void TakeScreenshot(TestHost host, kx_SceneWorkCapture capture)
    {
        capture.RequestCapture();
        host.RunUntil(() => !capture.IsCaptureBusy());
    }
}
