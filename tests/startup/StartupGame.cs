using Velmira.Tests.Protocol;

namespace Velmira.Tests.Startup;

/// <summary>Runs the game with its own server, starting with the first scene. Simulates the player's taps.</summary>
sealed class StartupGame : IDisposable
{
    readonly TestDevice device = new();

    public StartupGame()
    {
        Proxy = new TestProxy(Server);
        Settings.Host = Proxy.Address;
    }

    public TestServer Server { get; } = new();

    public TestProxy Proxy { get; }

    public TestHost Host => device.Host;

    /// <summary>Whether the game runs its own server, which can restore the most recently used account.</summary>
    public bool HasEmbeddedServer { get; set; }

    public static UserData User => UserPrefs.Instance.User;

    public void Dispose()
    {
        device.Dispose();
        Proxy.Dispose();
        Server.Dispose();
        NoErrors.In(Server.Errors);
    }

    /// <summary>Saves an account on the device.</summary>
    public static void SaveAccount(TestClient player)
    {
        User.UUId = player.Uuid;
        User.AccountId = player.AccountId;
        UserPrefs.Instance.Save();
    }

    /// <summary>Starts the game and waits for the first logo.</summary>
    public void Start()
    {
        CoLogoMain.GetLastPlayer = HasEmbeddedServer ? Server.GetLastPlayer : null;
        Scenes.Load("Boot");
        WaitForScene("CoLogo");
    }

    /// <summary>Restarts the game, on another device if a name is given.</summary>
    /// <param name="changePreferences">Changes the preferences file before the start.</param>
    public void Restart(string? deviceName = null, Action<string>? changePreferences = null)
    {
        device.Name = deviceName ?? device.Name;
        device.Restart();
        changePreferences?.Invoke(device.PreferenceFile);
        Start();
    }

    public void WaitForScene(string scene)
    {
        Host.RunUntil(() => Scenes.Active == scene, 1200, $"the scene is {scene}");
        Host.RunFrames();
        Host.RunUntil(() => !kx_uo.IsFade());
    }

    /// <summary>Waits until an object can be touched, then taps it half a second later.</summary>
    public void Tap(string path)
    {
        Host.RunUntil(() => CanTap(path), description: $"{path} can be tapped");
        Host.RunFrames(30);
        Host.Tap(path);
    }

    /// <summary>
    /// Taps the middle of the screen until the given scene opens. On the way to the home screen, skips the login
    /// bonuses and news, which have their own tests.
    /// </summary>
    public void TapUntilScene(string scene)
    {
        string[] skippedScenes = scene == "Home" ? ["LoginBonus", "News"] : [];
        TapUntil(() => Scenes.Active == scene || skippedScenes.Contains(Scenes.Active));
        if (skippedScenes.Contains(Scenes.Active))
        {
            // The home screen needs the data that the skipped scene is loading.
            Host.RunUntil(static () => UserPrefs.Instance.UserHomeCallbackOk);
            NullScene.MoveNextRootScene(scene);
        }

        WaitForScene(scene);
    }

    public void TapUntilDialog() => TapUntil(static () => CommonDialog.Instance.IsOpen());

    /// <summary>Taps the middle of the screen until the condition is true, at most 100 times.</summary>
    public void TapUntil(Func<bool> condition)
    {
        for (int i = 0; i < 100 && !condition(); i++)
        {
            Host.RunFrames(15);
            Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }
    }

    /// <summary>
    /// Waits for a dialog, taps one of its buttons, and waits until the dialog closes or shows another message. Returns
    /// the original message.
    /// </summary>
    public string AnswerDialog(string button)
    {
        Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        string text = CommonDialog.Instance.Body.Text;
        Tap("Buttons/" + button);
        // Another message resets the pushed button.
        Host.RunUntil(() => !CommonDialog.Instance.IsOpen() || CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.NONE);
        return text;
    }

    /// <summary>Clears a text field and types the given text.</summary>
    public void Fill(string field, string text)
    {
        Host.Get(field).Get<TextInput>().Text = "";
        Host.Type(field, text);
    }

    public static bool CanTap(string path)
    {
        var target = SceneObject.Find(path) ?? SceneObject.FindByPath(path);
        return target != null && TouchMap.FindTouchPoint(target, out _) != null;
    }
}
