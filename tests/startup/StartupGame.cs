using Velmira.Tests.Protocol;

namespace Velmira.Tests.Startup;

/// <summary>The game on a player's device, played by touch from its first scene on, against its own server.</summary>
sealed class StartupGame : IDisposable
{
    readonly TestDevice device = new();

    public StartupGame()
    {
        Wire = new Wire(Server);
        Settings.Host = Wire.Address;
    }

    public TestServer Server { get; } = new();

    public Wire Wire { get; }

    public TestHost Host => device.Host;

    /// <summary>The server belongs to the game, which asks it who played last.</summary>
    public bool IsOwnServer { get; set; }

    public static UserData User => UserPrefs.Instance.User;

    public void Dispose()
    {
        device.Dispose();
        Wire.Dispose();
        Server.Dispose();
        NoErrors.In(Server.Faults);
    }

    /// <summary>The device knows an account.</summary>
    public static void SaveAccount(TestClient player)
    {
        (User.UUId, User.AccountId) = (player.Uuid, player.AccountId);
        UserPrefs.Instance.Save();
    }

    /// <summary>Opens the game. The logos run until somebody taps.</summary>
    public void Start()
    {
        CoLogoMain.GetLastPlayer = IsOwnServer ? Server.LastPlayer : null;
        Scenes.Load("Boot");
        WaitForScene("CoLogo");
    }

    /// <summary>The player closes the game and opens it again, maybe on another device.</summary>
    /// <param name="changePreferences">What happens to the file of the preferences.</param>
    public void Restart(string? deviceName = null, Action<string>? changePreferences = null)
    {
        device.Name = deviceName ?? device.Name;
        device.Restart();
        changePreferences?.Invoke(device.PreferenceFile);
        Start();
    }

    public void WaitForScene(string scene)
    {
        Host.Until(() => Scenes.Active == scene, 1200, $"the scene is {scene}");
        Host.Frames();
        Host.Until(() => !kx_uo.IsFade());
    }

    /// <summary>Taps an object as soon as a finger reaches it, with the time that a player takes.</summary>
    public void Tap(string path)
    {
        Host.Until(() => CanTap(path), description: $"a finger reaches {path}");
        Host.Frames(30);
        Host.Tap(path);
    }

    /// <summary>
    /// Taps the middle of the screen until another one comes, over as many others as there are between. The way home leads
    /// past the bonuses and news of the day, which have tests of their own.
    /// </summary>
    public void TapUntilScene(string scene)
    {
        TapUntil(() => Scenes.Active == scene || (scene == "Home" && Scenes.Active == "LoginBonus"));
        if (Scenes.Active != scene)
        {
            Host.Until(static () => UserPrefs.Instance.UserHomeCallbackOk);
            NullScene.MoveNextRootScene(scene);
        }
        WaitForScene(scene);
    }

    public void TapUntil(Func<bool> condition)
    {
        for (int i = 0; i < 100 && !condition(); i++)
        {
            Host.Frames(15);
            Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }
    }

    /// <summary>Waits for the dialog, reads it, taps one of its buttons and waits until it closes or asks something new.</summary>
    public string AnswerDialog(string button)
    {
        Host.Until(() => CommonDialog.Instance.IsOpen());
        string text = CommonDialog.Instance.Body.Text;
        Tap("Buttons/" + button);
        Host.Until(() => !CommonDialog.Instance.IsOpen() || CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.NONE);
        return text;
    }

    /// <summary>Types into an empty field.</summary>
    public void Fill(string field, string text)
    {
        Host.Get(field).Get<TextInput>().Text = "";
        Host.Type(field, text);
    }

    public static bool CanTap(string path) =>
        (SceneObject.Find(path) ?? SceneObject.FindByPath(path)) is { } target && TouchMap.FindTouchPoint(target, out _) != null;
}
