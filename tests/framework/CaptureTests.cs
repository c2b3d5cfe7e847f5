namespace Velmira.Tests.Framework;

public class CaptureTests
{
    [Fact]
    public void Screenshots_are_numbered_and_uploaded()
    {
        string uploadedForm = "";
        using var uploadServer = new TestWebServer(request =>
        {
            uploadedForm = new StreamReader(request.InputStream).ReadToEnd();
            return (200, "");
        });
        using var host = new TestHost("TestSystem");
        var capture = new SceneObject("Capture").Add<kx_SceneWorkCapture>();
        capture.OutputName = "idol";
        capture.OutputFolder = Files.Folder;
        capture.SendUrl = uploadServer.Address;
        Directory.CreateDirectory(Files.Folder);

        // There is no screenshot yet, so nothing is uploaded.
        capture.StartRoutine(capture.SendFile("early"));
        host.RunFrames(2);
        Assert.Equal("", uploadedForm);

        for (int i = 0; i < 2; i++)
        {
            capture.RequestCapture();
            host.RunUntil(() => !capture.IsCaptureBusy());
        }

        Assert.Equal(["idol.png", "idol_1.png"], Directory.GetFiles(Files.Folder, "idol*").Select(Path.GetFileName).Order());

        capture.StartRoutine(capture.SendFile("stage"));
        host.RunUntil(() => host.LogLines.Contains($"Send success : {uploadServer.Address}/stage"));
        Assert.Contains("filename=stage_s.png", uploadedForm);
    }
}
