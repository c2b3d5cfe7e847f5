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
            // The arguments are dummies, so an error response is fine too.
            int code = Assert.Single(codes);
            Assert.True(code is 0 or >= vosk.SystemErrorCode.SERVER_ERROR, $"{call.Name}: {code}");
            if (call.Name.StartsWith("Account")) LogIn();
        }

        NoErrors.In(server.Errors);
    }

    [Fact]
    public void Purchase_with_a_lost_response_is_charged_once()
    {
        LogIn();
        int boxSize = User.Profile.boxSize;
        int stones = GetStones();
        proxy.Fault = new("shop/expand_box", ReachesServer: true);
        Assert.Equal(10000, device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox).Code);
        proxy.Fault = null;
        vosk.Web.SetRetryMode(true);
        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);
        Assert.Equal(0, code);
        UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        int price = stones - GetStones();
        Assert.True(price > 0);

        Assert.Equal(0, device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox).Code);
        Refresh();
        Assert.Equal(stones - 2 * price, GetStones());
        Assert.Equal(2 * (response.profile.boxSize - boxSize), User.Profile.boxSize - boxSize);
    }

    [Fact]
    public void Player_is_restored_after_a_restart()
    {
        LogIn();
        Assert.Equal("ルナ", User.Profile.name);
        Assert.Equal(3, User.TeamInfo[0].memberUids.Count);
        Assert.True(User.StaminaMax > 0 && User.CardBoxMax > 0);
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
        Assert.Equal([0], codes);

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

    static int GetStones() => User.Resource.payJewel + User.Resource.freeJewel;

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
