using kxpackage;

namespace Velmira;

/// <summary>The bar at the top of the menu screens, with the player's rank, stamina and currencies.</summary>
public class Header : ScreenBar
{
    class DataInfoT
    {
        public string Name = "";
        public int Rank;
        public string IdolRank = "";
        public int Stamina;
        public int StaminaMax;
        public int Experience;
        public int ExperienceMax;
        public int PayJewel;
        public int FreeJewel;
        public int AgeageCoin;
    }

    const string DefaultTitleImage = "Idolrank_00";

    static Header? _Instance;

    public Label Name;
    public Label Rank;
    public Picture Title;
    public Collider StaminaPlus;
    public Label Stamina;
    public Slider StaminaBar;
    public Label RecoverTime;
    public Label Experience;
    public Slider ExperienceBar;
    public Label Coins;
    public Label Stones;

    /// <summary>The displayed values. Starts with sample values, which are shown until a player logs in.</summary>
    readonly DataInfoT Data = new()
    {
        Name = "ひなた",
        Rank = 88,
        IdolRank = "tit_0001",
        Stamina = 50,
        StaminaMax = 100,
        Experience = 160,
        ExperienceMax = 200,
        PayJewel = 50,
        FreeJewel = 6,
        AgeageCoin = 4096,
    };

    public static Header Instance => SharedObject.Get(ref _Instance, static header => header.Initialize());

    /// <summary>The displayed number of coins.</summary>
    public int GameMoney => Data.AgeageCoin;

    protected override string BackgroundTextureName => "MAN_header_panel2";

    protected override float HideDirection => 1;

    public void Open(bool button_enable = true)
    {
        LoadPlayerData();
        UpdateDisplay();
        ShowButton(StaminaPlus, button_enable);
        Show();
    }

    public void SetButtonEnable(bool enable) => StaminaPlus.Enabled = enable;

    /// <summary>Adds one point of stamina.</summary>
    public void RecoveryStamina()
    {
        Data.Stamina = Logined.Instance.IsLogined
            ? UserPrefs.Instance.AddStamina(1)
            : Math.Clamp(Data.Stamina + 1, 0, Data.StaminaMax);
        UpdateStamina();
    }

    /// <summary>
    /// Displays the time until the next stamina point is restored. Both parameters are Unix times in seconds.
    /// </summary>
    public void DspRecoverTime(long full_recover_at, long next_recover_at)
    {
        var now = DateTimeHelper.JstNow();
        var remaining = DateTimeHelper.FromUnixtime(next_recover_at) - now;
        bool isRecovering = remaining > TimeSpan.Zero && now < DateTimeHelper.FromUnixtime(full_recover_at);
        RecoverTime.Self.SetActive(isRecovering);
        if (isRecovering)
            RecoverTime.Text = $"{remaining.Minutes:00}:{remaining.Seconds:00}";
    }

    /// <summary>Displays the time until stamina is fully restored. The parameter is a Unix time in seconds.</summary>
    public void DspFullRecoverTime(long full_recover_at)
    {
        var remaining = DateTimeHelper.FromUnixtime(full_recover_at) - DateTimeHelper.JstNow();
        RecoverTime.Self.SetActive(remaining > TimeSpan.Zero);
        if (remaining > TimeSpan.Zero)
            RecoverTime.Text = $"{Math.Min((int)remaining.TotalHours, 99):00}:{remaining.Minutes:00}:{remaining.Seconds:00}";
    }

    public void AddGameMoney(int val)
    {
        if (!Logined.Instance.IsLogined)
            Data.AgeageCoin += val;
    }

    public void OnClickStaminaPlusButton()
    {
        if (!SceneMove)
            LeaveScreen("Shop", "MENU");
    }

    static float GetRatio(int value, int max) => max > 0 ? (float)value / max : 0;

    void LoadPlayerData()
    {
        if (!Logined.Instance.IsLogined)
            return;

        var user = UserPrefs.Instance.User;
        Data.Name = user.Profile.name;
        Data.Rank = user.Resource.rank;
        Data.IdolRank = user.Profile.titleId;
        Data.Stamina = user.Resource.stamina;
        Data.StaminaMax = user.StaminaMax;
        Data.Experience = user.Resource.exp;
        Data.ExperienceMax = user.ExperienceMax;
        Data.PayJewel = user.Resource.payJewel;
        Data.FreeJewel = user.Resource.freeJewel;
        Data.AgeageCoin = user.Resource.ageageCoin;
    }

    void UpdateDisplay()
    {
        Name.Text = Data.Name;
        Rank.Text = Data.Rank.ToString();
        UpdateTitle();
        UpdateStamina();
        Experience.Text = $"{Data.Experience}/{Data.ExperienceMax}";
        ExperienceBar.Value = GetRatio(Data.Experience, Data.ExperienceMax);
        Stones.Text = $"{Data.PayJewel + Data.FreeJewel:N0}";
        Coins.Text = $"{Data.AgeageCoin:N0}";
    }

    void UpdateTitle()
    {
        Title.Texture = CommonResourceLoad.LoadTextureIdolRank(DefaultTitleImage);
        var titles = WebMasterData.Instance.Master?.masterTitle;
        if (string.IsNullOrEmpty(Data.IdolRank) || !Logined.Instance.IsLogined || titles == null)
            return;

        var title = titles.Find(t => t.id == Data.IdolRank);
        if (title == null)
        {
            Log.Line($"MasterTitle: id=[{Data.IdolRank}] NotFind!");
            return;
        }

        Common.SetTexture(Title, CommonResourceLoad.LoadTextureIdolRank(title.image_path));
    }

    void UpdateStamina()
    {
        Stamina.Text = $"{Data.Stamina}/{Data.StaminaMax}";
        StaminaBar.Value = GetRatio(Data.Stamina, Data.StaminaMax);
    }
}
