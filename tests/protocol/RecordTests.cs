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
        Assert.Equal(
            """{"platformId":0,"osVersion":null,"deviceName":null,"appVersion":null,"resVersion":0,"masterVersion":0,"locale":null,"requestId":0,"hashCode":null,"sessionId":null,"gachaId":"gch_1","lotCount":10}""",
            new RequestShopGacha { gachaId = "gch_1", lotCount = 10 }.ToString());
        Assert.StartsWith("""{"statusCode":0,"time":0,"sessionId":null,""", new ResponseFriendSearch(1, new()).ToString());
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

    [Fact]
    public void Every_request_has_a_path_and_a_response()
    {
        var requests = typeof(RequestBase).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(RequestBaseAnonymous)) && !type.IsAbstract).ToList();
        Assert.NotEmpty(requests);
        foreach (var request in requests)
        {
            // RequestShopExpandBox belongs to the path shop/expand_box and ResponseShopExpandBox.
            string name = request.Name["Request".Length..];
            string path = ((EndpointAttribute)request.GetCustomAttributes(typeof(EndpointAttribute), false).Single()).Path;
            string nameFromPath = string.Concat(path.Split('/', '_').Select(word => char.ToUpperInvariant(word[0]) + word[1..]));
            Assert.Equal(name, nameFromPath);
            Assert.True(request.Assembly.GetType($"net.Response{name}")!.IsSubclassOf(typeof(ResponseBase)));
            Assert.True(Server.Endpoints.ByPath.ContainsKey(path), $"The game's own server refuses {path}.");
        }
    }
}
