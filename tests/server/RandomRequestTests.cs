using System.Collections;
using System.Reflection;
using System.Text;
using System.Text.RegularExpressions;
using net;
using vosk;
using Velmira.Server;

namespace Velmira.Tests;

public sealed partial class RandomRequestTests : ServerTests
{
    const int Requests = 10_000, RequestsPerDay = 1000;

    readonly Random random = new(20270105);
    ResponseUserProfile player;
    List<string> texts = [];
    List<long> numbers = [];
    string gameId = "";

    public RandomRequestTests() => player = LoadPlayer();

    [Fact]
    public void Random_requests_cause_no_errors_and_keep_the_player_consistent()
    {
        int granted = 0;
        for (int i = 1; i <= Requests; i++)
        {
            RequestBaseAnonymous request = random.Next(2) == 0 ? CreateSensibleRequest() : CreateRandomRequest();
            byte[] text = client.Send(TestClient.GetPath(request), CorruptSome(client.Sign(request)));
            var answer = RecordJson.Read<ResponseBase>(text);
            if (answer.statusCode == 0)
            {
                granted++;
                Assert.DoesNotMatch(NullValue(), Encoding.UTF8.GetString(text));
                RememberIds(request, text);
            }
            if (i % 20 == 0)
                player = LoadPlayer();
            if (i % RequestsPerDay == 0)
                StartNextDay();
        }
        NoErrors.In(server.Errors);
        Assert.InRange(granted, Requests / 4, Requests);
    }

    /// <summary>Returns a request that makes sense for the player, such as starting a stage or drawing cards.</summary>
    RequestBaseAnonymous CreateSensibleRequest() => random.Next(8) switch
    {
        0 => new RequestStoryPuzzleStart { teamId = 1, storyId = player.stories[random.Next(player.stories.Count)].storyId },
        1 => new RequestStoryPuzzleResult { gameId = gameId, likePoint = random.Next(200_000), ageageCoin = random.Next(3000), endState = 1 },
        2 => new RequestShopGacha { gachaId = player.gachaIds[random.Next(player.gachaIds.Count)], lotCount = random.Next(2) == 0 ? 1 : 11 },
        3 => new RequestCardComposite { cardUid = player.profile.leaderCardUid, materialUids = [.. GetMaterials().Take(random.Next(1, 4))] },
        4 => new RequestPresentReceive { presentIds = [.. Enumerable.Range(1, 60).Select(id => (long)id)] },
        5 => new RequestMissionReceive { missionIds = player.missions.FindAll(mission => mission.state == 1).ConvertAll(mission => mission.missionId) },
        6 => new RequestCardModifyTeam { mainTeamId = random.Next(1, 3), teams = player.teams },
        _ => new RequestShopRecoverStamina(),
    };

    IEnumerable<long> GetMaterials() => player.cards.Where(card => card.cardId.EndsWith("_1002")).Select(card => card.uid);

    RequestBaseAnonymous CreateRandomRequest() =>
        (RequestBaseAnonymous)CreateRandomObject(Endpoints.ByPath.Values.ElementAt(random.Next(Endpoints.ByPath.Count)).Request, 0);

    /// <summary>Corrupts some requests by flipping a bit or truncating them.</summary>
    byte[] CorruptSome(byte[] body)
    {
        switch (random.Next(50))
        {
            case 0:
                body[random.Next(body.Length)] ^= (byte)(1 << random.Next(8));
                break;
            case 1:
                return body[..random.Next(body.Length)];
        }
        return body;
    }

    /// <summary>Returns a random value, often one that the server recognizes, such as an existing ID.</summary>
    object? CreateRandomValue(Type type, int depth)
    {
        if (type == typeof(int))
            return new[] { 0, 1, 2, 3, 11, -1, int.MaxValue, int.MinValue, random.Next(100_000) }[random.Next(9)];
        if (type == typeof(long))
            return numbers[random.Next(numbers.Count)];
        if (random.Next(10) == 0)
            return null;
        return type == typeof(string) ? texts[random.Next(texts.Count)] : CreateRandomObject(type, depth);
    }

    object CreateRandomObject(Type type, int depth)
    {
        object made = Activator.CreateInstance(type)!;
        if (made is IList list)
            for (int i = random.Next(6); i > 0; i--)
                list.Add(CreateRandomValue(type.GetGenericArguments()[0], depth + 1));
        else
            foreach (FieldInfo field in type.GetFields().Where(field => depth > 0 || field.DeclaringType == type))
                field.SetValue(made, CreateRandomValue(field.FieldType, depth + 1));
        return made;
    }

    void RememberIds(RequestBaseAnonymous request, byte[] text)
    {
        if (request is RequestStoryPuzzleStart)
            gameId = RecordJson.Read<ResponseStoryPuzzleStart>(text).gameId;
        if (request is RequestUserRegisterInherit)
            texts.Add(RecordJson.Read<ResponseUserRegisterInherit>(text).inheritCode);
    }

    /// <summary>Loads the player, checks the data, and collects values for random requests.</summary>
    ResponseUserProfile LoadPlayer()
    {
        ResponseUserProfile seen = client.GetProfile();
        ResourceInfo resource = seen.resource;
        Assert.All([resource.freeJewel, resource.payJewel, resource.ageageCoin, resource.stamina, resource.exp], count => Assert.True(count >= 0));
        Assert.All(seen.items, item => Assert.True(item.count >= 0));
        Assert.Equal(seen.cards.Count, seen.cards.DistinctBy(card => card.uid).Count());
        Assert.All(seen.teams.SelectMany(team => team.memberUids), uid => Assert.True(uid == 0 || seen.cards.Exists(card => card.uid == uid)));

        numbers = [0, 1, -1, long.MaxValue, 11, 12, 15, client.AccountId, .. seen.cards.Select(card => card.uid)];
        texts =
        [
            "", "x", "<[@]>", "12345678", "' or 1=1 --", "../../players.db", client.Uuid, gameId, "tutorial_card_set_1", "110000011",
            "ish_0001", "ish_0003", "pit_0001", "itm_jewel", "scc_01_0001", .. seen.gachaIds,
            .. seen.stories.Select(story => story.storyId), .. seen.missions.Select(mission => mission.missionId),
        ];
        return seen;
    }

    void StartNextDay()
    {
        string before = client.GetProfile().ToString();
        server.Restart();
        Assert.Equal(before, client.GetProfile().ToString());
        server.Clock.Now += TimeSpan.FromHours(17);
        client.LogIn();
    }

    [GeneratedRegex(@":null\b")]
    private static partial Regex NullValue();
}
