using System.Reflection;
using net;

namespace Velmira.Tests.Protocol;

/// <summary>Sends the game's requests to a local server over HTTP.</summary>
public sealed class EndpointTests : IDisposable
{
    const string NewPlayerName = "ルナ";

    readonly TestDevice device = new();
    readonly TestServer server = new();
    readonly TestProxy proxy;

    public EndpointTests()
    {
        proxy = new TestProxy(server);
        Settings.Host = proxy.Address;
    }

    static UserData User => UserPrefs.Instance.User;

    public void Dispose()
    {
        proxy.Dispose();
        server.Dispose();
        device.Dispose();
    }

    [Fact]
    public void Every_request_gets_one_response()
    {
        LogIn();
        // Each request has two overloads. This test uses the one with a parameter for each field.
        MethodInfo[] requestMethods = [.. typeof(WebAPI).GetMethods(BindingFlags.Public | BindingFlags.Static).Where(HasParameterForEachField)];
        Assert.NotEmpty(requestMethods);

        foreach (MethodInfo method in requestMethods)
        {
            int code = SendWithSampleArguments(method);

            // The server may reject these arguments, but the game itself must not report an error.
            Assert.True(code is vosk.AppErrorCode.SUCCESS or >= vosk.SystemErrorCode.SERVER_ERROR, $"{method.Name}: {code}");

            bool mayEndSession = method.Name.StartsWith("Account");
            if (mayEndSession) LogIn();
        }

        NoErrors.In(server.Errors);
    }

    [Fact]
    public void Purchase_with_a_lost_response_is_charged_once()
    {
        LogIn();
        int price = GameConfig.GetInt(GameSetting.BoxPrice), slotsPerPurchase = GameConfig.GetInt(GameSetting.BoxExpansion);
        int startStones = GetStones(), startBoxSize = User.Profile.boxSize;

        // The server receives the request, but its response is lost.
        proxy.Fault = new("shop/expand_box", ReachesServer: true);
        int firstCode = BuyCardSlots();
        Assert.Equal(vosk.AppErrorCode.WWW_ERROR, firstCode);

        proxy.Fault = null;
        vosk.Web.SetRetryMode(true);
        int retryCode = BuyCardSlots();
        Assert.Equal(vosk.AppErrorCode.SUCCESS, retryCode);

        Refresh();
        Assert.Equal(startStones - price, GetStones());
        Assert.Equal(startBoxSize + slotsPerPurchase, User.Profile.boxSize);
    }

    [Fact]
    public void Same_purchase_can_be_made_twice()
    {
        LogIn();
        int price = GameConfig.GetInt(GameSetting.BoxPrice);
        int startStones = GetStones();

        BuyCardSlots();
        BuyCardSlots();

        Refresh();
        Assert.Equal(startStones - (2 * price), GetStones());
    }

    [Fact]
    public void New_player_has_a_name_a_team_and_limits()
    {
        const int TeamSize = 3;

        LogIn();

        Assert.Equal(NewPlayerName, User.Profile.name);
        Assert.Equal(TeamSize, User.TeamInfo[0].memberUids.Count);
        Assert.True(User.StaminaMax > 0);
        Assert.True(User.CardBoxMax > 0);
    }

    [Fact]
    public void Player_has_the_same_account_after_a_restart()
    {
        LogIn();
        string userCode = User.Profile.userCode;
        UserPrefs.Instance.Save();

        device.Restart();
        UserPrefs.Instance.Load();
        LogIn();

        Assert.Equal(userCode, User.Profile.userCode);
    }

    /// <summary>Connects to the server and loads the player's data. Creates an account if there is none.</summary>
    void LogIn()
    {
        Connect();

        bool isNew = User.UUId == "";
        if (isNew)
        {
            User.UUId = Guid.NewGuid().ToString();
            User.AccountId = device.Call<ResponseAccountCreate>(callback => WebAPI.AccountCreate(callback, User.UUId, NewPlayerName)).Response.accountId;
        }

        int loginCode = device.Call<ResponseAccountLogin>(
            callback => WebAPI.AccountLogin(callback, User.UUId, User.AccountId, vosk.Web.GetDeviceToken())).Code;
        Assert.Equal(vosk.AppErrorCode.SUCCESS, loginCode);
        Logined.Instance.IsLogined = true;

        if (isNew) ChooseFirstCards();
        Refresh();
    }

    /// <summary>Finds the server and loads the master data.</summary>
    void Connect()
    {
        var codes = new List<int>();
        Web.Initialize();
        vosk.Web.DownloadBaseUrl(codes.Add);
        device.Host.RunUntil(() => codes.Count > 0);
        Assert.Equal([vosk.AppErrorCode.SUCCESS], codes);

        ResponseAccountBoot boot = device.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Response;
        vosk.Web.SetAssetVersion(boot.resVersion);
        vosk.Web.SetMasterVersion(boot.masterVersion);
        WebMasterData.Instance.RequestGetList(null);
        device.Host.RunUntil(static () => WebMasterData.Instance.IsRecv);
    }

    /// <summary>Completes the first step of the tutorial, in which the player gets a team.</summary>
    void ChooseFirstCards()
    {
        int code = device.Call<ResponseUserModifyStep>(static callback => WebAPI.UserModifyStep(callback, 0, "tutorial_card_set_1")).Code;
        Assert.Equal(vosk.AppErrorCode.SUCCESS, code);
    }

    /// <summary>Returns the error code.</summary>
    int BuyCardSlots() => device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox).Code;

    void Refresh()
    {
        UserPrefs.Instance.WebAPIUserProfile();
        device.Host.RunUntil(static () => UserPrefs.Instance.UserProfileCallbackDone);
        Assert.True(UserPrefs.Instance.UserProfileCallbackOk);
    }

    static int GetStones() => User.Resource.payJewel + User.Resource.freeJewel;

    /// <summary>Returns whether the method takes a callback and the request's fields, not a request object.</summary>
    static bool HasParameterForEachField(MethodInfo method)
    {
        if (method.ReturnType != typeof(void)) return false;
        Type lastParameter = method.GetParameters()[^1].ParameterType;
        return !lastParameter.IsSubclassOf(typeof(vosk.RequestBaseAnonymous));
    }

    /// <summary>Sends a request. Returns the error code and checks that the callback is called exactly once.</summary>
    int SendWithSampleArguments(MethodInfo method)
    {
        var codes = new List<int>();
        ParameterInfo[] parameters = method.GetParameters();
        Delegate callback = CreateCallback(parameters[0].ParameterType, codes);

        method.Invoke(null, [callback, .. parameters.Skip(1).Select(CreateSampleArgument)]);
        device.Host.RunUntil(() => codes.Count > 0);

        return Assert.Single(codes);
    }

    static object CreateSampleArgument(ParameterInfo parameter)
    {
        if (parameter.Name == "uuid") return Guid.NewGuid().ToString();
        return parameter.ParameterType == typeof(string) ? "" : Activator.CreateInstance(parameter.ParameterType)!;
    }

    /// <summary>Creates a callback of the given type that adds its error code to the list.</summary>
    static Delegate CreateCallback(Type type, List<int> codes) =>
        typeof(EndpointTests).GetMethod(nameof(AddCode), BindingFlags.NonPublic | BindingFlags.Static)!
            .MakeGenericMethod(type.GenericTypeArguments).CreateDelegate(type, codes);

    static void AddCode<T>(List<int> codes, T response, int code) => codes.Add(code);
}
