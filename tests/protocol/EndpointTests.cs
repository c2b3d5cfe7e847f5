using System.Reflection;
using net;

namespace Velmira.Tests.Protocol;

/// <summary>Sends the game's requests to a local server over HTTP.</summary>
public sealed class EndpointTests : IDisposable
{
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
    public void Every_call_gets_one_response()
    {
        LogIn();
        List<MethodInfo> calls = [.. typeof(WebAPI).GetMethods(BindingFlags.Public | BindingFlags.Static).Where(TakesFields)];
        Assert.NotEmpty(calls);

        foreach (var call in calls)
        {
            var parameters = call.GetParameters();
            var codes = new List<int>();
            object?[] arguments = [CreateCallback(parameters[0].ParameterType, codes), .. parameters.Skip(1).Select(CreateArgument)];
            call.Invoke(null, arguments);
            device.Host.RunUntil(() => codes.Count > 0);

            // The server may refuse these arguments, but the game itself must not report an error.
            int code = Assert.Single(codes);
            Assert.True(code is vosk.AppErrorCode.SUCCESS or >= vosk.SystemErrorCode.SERVER_ERROR, $"{call.Name}: {code}");

            bool mayEndSession = call.Name.StartsWith("Account");
            if (mayEndSession) LogIn();
        }

        NoErrors.In(server.Errors);
    }

    [Fact]
    public void Purchase_with_a_lost_response_is_charged_once()
    {
        LogIn();
        int startBoxSize = User.Profile.boxSize, startStones = GetStones(User.Resource);

        proxy.Fault = new("shop/expand_box", ReachesServer: true);
        Assert.Equal(vosk.AppErrorCode.WWW_ERROR, ExpandBox().Code);
        proxy.Fault = null;
        vosk.Web.SetRetryMode(true);
        var (response, code) = ExpandBox();
        Assert.Equal(vosk.AppErrorCode.SUCCESS, code);
        int price = startStones - GetStones(response.resource), addedSlots = response.profile.boxSize - startBoxSize;
        Assert.True(price > 0);

        // The next purchase costs the same. If the first one had been charged twice, this one would be cheaper.
        Assert.Equal(vosk.AppErrorCode.SUCCESS, ExpandBox().Code);
        Refresh();
        Assert.Equal(startStones - (2 * price), GetStones(User.Resource));
        Assert.Equal(startBoxSize + (2 * addedSlots), User.Profile.boxSize);
    }

    [Fact]
    public void New_player_has_a_name_a_team_and_limits()
    {
        LogIn();
        Assert.Equal("ルナ", User.Profile.name);
        Assert.Equal(3, User.TeamInfo[0].memberUids.Count);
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
        var codes = new List<int>();
        Web.Initialize();
        vosk.Web.DownloadBaseUrl(codes.Add);
        device.Host.RunUntil(() => codes.Count > 0);
        Assert.Equal([vosk.AppErrorCode.SUCCESS], codes);

        var boot = device.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Response;
        vosk.Web.SetAssetVersion(boot.resVersion);
        vosk.Web.SetMasterVersion(boot.masterVersion);
        WebMasterData.Instance.RequestGetList(null);
        device.Host.RunUntil(() => WebMasterData.Instance.IsRecv);

        bool isNew = User.UUId == "";
        if (isNew)
        {
            User.UUId = Guid.NewGuid().ToString();
            User.AccountId = device.Call<ResponseAccountCreate>(done => WebAPI.AccountCreate(done, User.UUId, "ルナ")).Response.accountId;
        }

        Assert.Equal(0, device.Call<ResponseAccountLogin>(done => WebAPI.AccountLogin(done, User.UUId, User.AccountId, vosk.Web.GetDeviceToken())).Code);
        Logined.Instance.IsLogined = true;
        if (isNew) Assert.Equal(0, device.Call<ResponseUserModifyStep>(done => WebAPI.UserModifyStep(done, 0, "tutorial_card_set_1")).Code);
        Refresh();
    }

    /// <summary>Buys more card slots.</summary>
    (ResponseShopExpandBox Response, int Code) ExpandBox() => device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);

    void Refresh()
    {
        UserPrefs.Instance.WebAPIUserProfile();
        device.Host.RunUntil(() => UserPrefs.Instance.UserProfileCallbackDone);
        Assert.True(UserPrefs.Instance.UserProfileCallbackOk);
    }

    /// <summary>Returns whether the method takes individual fields and a callback, not a request object.</summary>
    static bool TakesFields(MethodInfo call)
    {
        if (call.ReturnType != typeof(void)) return false;
        Type lastParameter = call.GetParameters()[^1].ParameterType;
        return !lastParameter.IsSubclassOf(typeof(vosk.RequestBaseAnonymous));
    }

    static int GetStones(ResourceInfo resources) => resources.payJewel + resources.freeJewel;

    static object CreateArgument(ParameterInfo parameter)
    {
        if (parameter.Name == "uuid") return Guid.NewGuid().ToString();
        return parameter.ParameterType == typeof(string) ? "" : Activator.CreateInstance(parameter.ParameterType)!;
    }

    static Delegate CreateCallback(Type type, List<int> codes) =>
        typeof(EndpointTests).GetMethod(nameof(Collect), BindingFlags.NonPublic | BindingFlags.Static)!
            .MakeGenericMethod(type.GenericTypeArguments).CreateDelegate(type, codes);

    static void Collect<T>(List<int> codes, T response, int code) => codes.Add(code);
}
