using net;
using vosk;

namespace Velmira.Tests.Protocol;

public class RecordTests
{
    [Fact]
    public void Record_text_is_its_JSON()
    {
        var members = new List<long> { 5_000_000_000 };
        var team = new TeamInfo(2, "桜<組>", members);
        Assert.Same(members, team.memberUids);
        Assert.Equal("""{"teamId":2,"name":"桜<組>","memberUids":[5000000000]}""", team.ToString());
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
        var rank = RecordJson.Read<GatherRankingEventRankingInfo>("""{"UserRank":7,"userrank":8,"other":[1]}"""u8);
        Assert.Equal((7, 0, null), (rank.UserRank, rank.rank, rank.name));
    }

    [Fact]
    public void Every_request_has_a_path_and_a_response()
    {
        var requests = typeof(RequestBase).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(RequestBaseAnonymous)) && !type.IsAbstract).ToList();
        Assert.NotEmpty(requests);
        foreach (var request in requests)
        {
            string name = request.Name["Request".Length..];
            string path = ((EndpointAttribute)request.GetCustomAttributes(typeof(EndpointAttribute), false).Single()).Path;
            Assert.Equal(name, string.Concat(path.Split('/', '_').Select(word => char.ToUpperInvariant(word[0]) + word[1..])));
            Assert.True(request.Assembly.GetType($"net.Response{name}")!.IsSubclassOf(typeof(ResponseBase)));
            Assert.True(Server.Endpoints.ByPath.ContainsKey(path), $"The game's own server refuses {path}.");
        }
    }
}
