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
    const int RequestCount = 10_000, RequestsPerVisit = 1000, RequestsPerCheck = 20;

    readonly Random random = new(20270105);
    ResponseUserProfile player;

    // Values for random requests. Most of them are valid IDs.
    List<string> sampleTexts = [];
    List<long> sampleNumbers = [];
    string gameId = "";

    public RandomRequestTests() => player = LoadAndCheckPlayer();

    [Fact]
    public void Random_requests_cause_no_errors_and_keep_the_player_consistent()
    {
        int successes = 0;
        for (int i = 1; i <= RequestCount; i++)
        {
            RequestBaseAnonymous request = random.Next(2) == 0 ? CreateSensibleRequest() : CreateRandomRequest();
            byte[] response = client.Send(TestClient.GetPath(request), CorruptRandomly(client.Sign(request)));
            if (RecordJson.Read<ResponseBase>(response).statusCode == 0)
            {
                successes++;
                Assert.DoesNotMatch(NullValue(), Encoding.UTF8.GetString(response));
                RememberIds(request, response);
            }

            if (i % RequestsPerCheck == 0)
                player = LoadAndCheckPlayer();
            if (i % RequestsPerVisit == 0)
                StartNextVisit();
        }

        NoErrors.In(server.Errors);
        // If most requests were rejected, the test would check little.
        Assert.InRange(successes, RequestCount / 4, RequestCount);
    }

    /// <summary>Returns a request that the game could send, such as starting a stage or drawing cards.</summary>
    RequestBaseAnonymous CreateSensibleRequest() => random.Next(8) switch
    {
        0 => new RequestStoryPuzzleStart { teamId = 1, storyId = player.stories[random.Next(player.stories.Count)].storyId },
        1 => new RequestStoryPuzzleResult { gameId = gameId, likePoint = random.Next(200_000), ageageCoin = random.Next(3000), endState = EndState.Finished },
        2 => new RequestShopGacha { gachaId = player.gachaIds[random.Next(player.gachaIds.Count)], lotCount = random.Next(2) == 0 ? 1 : 11 },
        3 => new RequestCardComposite { cardUid = player.profile.leaderCardUid, materialUids = [.. GetMaterials().Take(random.Next(1, 4))] },
        4 => new RequestPresentReceive { presentIds = [.. Enumerable.Range(1, 60).Select(id => (long)id)] },
        5 => new RequestMissionReceive { missionIds = [.. GetClearedMissions()] },
        6 => new RequestCardModifyTeam { mainTeamId = random.Next(1, 3), teams = player.teams },
        _ => new RequestShopRecoverStamina(),
    };

    IEnumerable<string> GetClearedMissions() =>
        player.missions.Where(mission => mission.state == MissionState.Cleared).Select(mission => mission.missionId);

    /// <summary>Returns the uids of the cards for lessons and evolutions.</summary>
    IEnumerable<long> GetMaterials() => player.cards.Where(card => card.cardId.EndsWith("_1002")).Select(card => card.uid);

    RequestBaseAnonymous CreateRandomRequest() =>
        (RequestBaseAnonymous)CreateRandomObject(Endpoints.ByPath.Values.ElementAt(random.Next(Endpoints.ByPath.Count)).Request, isRequest: true);

    /// <summary>Corrupts some requests by flipping a bit or truncating them.</summary>
    byte[] CorruptRandomly(byte[] body)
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
    object? CreateRandomValue(Type type)
    {
        if (type == typeof(int))
            return new[] { 0, 1, 2, 3, 11, -1, int.MaxValue, int.MinValue, random.Next(100_000) }[random.Next(9)];
        if (type == typeof(long))
            return sampleNumbers[random.Next(sampleNumbers.Count)];
        if (random.Next(10) == 0)
            return null;
        return type == typeof(string) ? sampleTexts[random.Next(sampleTexts.Count)] : CreateRandomObject(type);
    }

    /// <summary>Creates a list or record with random values.</summary>
    /// <param name="isRequest">Whether to leave out inherited fields, which the client fills in.</param>
    object CreateRandomObject(Type type, bool isRequest = false)
    {
        object result = Activator.CreateInstance(type)!;
        if (result is IList list)
        {
            int count = random.Next(6);
            for (int i = 0; i < count; i++)
                list.Add(CreateRandomValue(type.GetGenericArguments()[0]));
            return result;
        }

        foreach (FieldInfo field in type.GetFields().Where(field => !isRequest || field.DeclaringType == type))
            field.SetValue(result, CreateRandomValue(field.FieldType));
        return result;
    }

    /// <summary>Remembers the IDs that later requests need.</summary>
    void RememberIds(RequestBaseAnonymous request, byte[] response)
    {
        if (request is RequestStoryPuzzleStart)
            gameId = RecordJson.Read<ResponseStoryPuzzleStart>(response).gameId;
        if (request is RequestUserRegisterInherit)
            sampleTexts.Add(RecordJson.Read<ResponseUserRegisterInherit>(response).inheritCode);
    }

    /// <summary>Loads the player, checks the data, and collects values for random requests.</summary>
    ResponseUserProfile LoadAndCheckPlayer()
    {
        const int EmptySlot = 0;
        ResponseUserProfile loaded = client.GetProfile();
        ResourceInfo resource = loaded.resource;
        Assert.All([resource.freeJewel, resource.payJewel, resource.ageageCoin, resource.stamina, resource.exp], AssertNotNegative);
        Assert.All(loaded.items, item => AssertNotNegative(item.count));
        Assert.Distinct(loaded.cards.Select(card => card.uid));
        long[] allowedMembers = [EmptySlot, .. loaded.cards.Select(card => card.uid)];
        Assert.All(loaded.teams.SelectMany(team => team.memberUids), uid => Assert.Contains(uid, allowedMembers));

        // 11, 12 and 15 are the ids of bots, and 110000011 is the code to find the first one.
        sampleNumbers = [0, 1, -1, long.MaxValue, 11, 12, 15, client.AccountId, .. loaded.cards.Select(card => card.uid)];
        sampleTexts =
        [
            "", "x", "<[@]>", "12345678", "' or 1=1 --", "../../players.db", client.Uuid, gameId, "tutorial_card_set_1", "110000011",
            "ish_0001", "ish_0003", "pit_0001", "itm_jewel", "scc_01_0001", .. loaded.gachaIds,
            .. loaded.stories.Select(story => story.storyId), .. loaded.missions.Select(mission => mission.missionId),
        ];
        return loaded;
    }

    static void AssertNotNegative(int count) => Assert.InRange(count, 0, int.MaxValue);

    /// <summary>Checks that a restart keeps the player. Then logs in 17 hours later, perhaps on the same day.</summary>
    void StartNextVisit()
    {
        string profileBeforeRestart = client.GetProfile().ToString();
        server.Restart();
        Assert.Equal(profileBeforeRestart, client.GetProfile().ToString());
        server.Clock.Now += TimeSpan.FromHours(17);
        client.LogIn();
    }

    [GeneratedRegex(@":null\b")]
    private static partial Regex NullValue();
}
