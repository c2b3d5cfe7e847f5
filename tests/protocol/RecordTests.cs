using System.Reflection;
using net;
using vosk;

namespace Velmira.Tests.Protocol;

public class RecordTests
{
    [Fact]
    public void Record_text_is_its_JSON()
    {
        var team = new TeamInfo(2, "桜<組>", [5_000_000_000]);
        Assert.Equal("""{"teamId":2,"name":"桜<組>","memberUids":[5000000000]}""", team.ToString());
    }

    [Fact]
    public void Record_keeps_the_list_passed_to_its_constructor()
    {
        var members = new List<long>();
        Assert.Same(members, new TeamInfo(2, "A", members).memberUids);
    }

    [Fact]
    public void Common_fields_come_first_in_JSON()
    {
        var request = new RequestShopGacha { gachaId = "gch_1", lotCount = 10 };
        var response = new ResponseFriendSearch(1, new());

        Assert.Equal(
            """
            {"platformId":0,"osVersion":null,"deviceName":null,"appVersion":null,"resVersion":0,"masterVersion":0,"locale":null,
            "requestId":0,"hashCode":null,"sessionId":null,"gachaId":"gch_1","lotCount":10}
            """.ReplaceLineEndings(""), request.ToString());
        Assert.StartsWith("""{"statusCode":0,"time":0,"sessionId":null,""", response.ToString());
    }

    [Fact]
    public void Field_names_are_case_sensitive()
    {
        var ranking = RecordJson.Read<GatherRankingEventRankingInfo>("""{"UserRank":7,"userrank":8,"Rank":9}"""u8);

        Assert.Equal(7, ranking.UserRank);
        Assert.Equal(0, ranking.rank);
    }

    [Fact]
    public void Unknown_and_missing_fields_are_ignored()
    {
        var ranking = RecordJson.Read<GatherRankingEventRankingInfo>("""{"unknown":[1]}"""u8);

        Assert.Null(ranking.name);
    }

    /// <summary>For example, RequestShopExpandBox has the path shop/expand_box and ResponseShopExpandBox.</summary>
    [Fact]
    public void Every_request_has_a_path_and_a_response()
    {
        Type[] allTypes = typeof(RequestBase).Assembly.GetTypes();
        Type[] requests = [.. allTypes.Where(static type => type.IsSubclassOf(typeof(RequestBaseAnonymous)) && !type.IsAbstract)];
        Assert.NotEmpty(requests);

        foreach (Type request in requests)
        {
            string name = request.Name["Request".Length..];
            string path = request.GetCustomAttribute<EndpointAttribute>()!.Path;
            Type? response = request.Assembly.GetType($"net.Response{name}");

            Assert.Equal(name, ToPascalCase(path));
            Assert.True(response?.IsSubclassOf(typeof(ResponseBase)), $"{request.Name} has no response.");
            Assert.True(Server.Endpoints.ByPath.ContainsKey(path), $"The game's own server refuses {path}.");
        }

        static string ToPascalCase(string path) =>
            string.Concat(path.Split('/', '_').Select(static word => char.ToUpperInvariant(word[0]) + word[1..]));
    }
}
