using System.Text;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests how the server recognizes repeated, outdated and forged requests.</summary>
public sealed class SessionTests : ServerTests
{
    /// <summary>The game repeats a request if it gets no response, for example because the server has crashed.</summary>
    [Fact]
    public void Repeated_request_gets_the_same_response_and_costs_nothing()
    {
        MasterGacha gacha = Tables.masterGacha[0];
        int stones = client.GetProfile().resource.freeJewel;
        var response = client.Post<ResponseShopGacha>(new RequestShopGacha { gachaId = gacha.id, lotCount = gacha.draw_count });
        byte[] requestBody = client.LastRequestBody;

        server.Clock.Now += TimeSpan.FromMinutes(1);
        server.Restart();
        var repeatedResponse = RecordJson.Read<ResponseShopGacha>(client.Send("shop/gacha", requestBody));

        Assert.Equal(response.cards.Select(card => card.uid), repeatedResponse.cards.Select(card => card.uid));
        Assert.Equal(stones - gacha.cost_count, client.GetProfile().resource.freeJewel);
        // Only the time is new, because the game sets its clock by it.
        Assert.Equal(server.Clock.Now.ToUnixTimeSeconds(), repeatedResponse.time);
    }

    [Fact]
    public void Requests_from_before_the_last_login_are_rejected()
    {
        client.Post<ResponseShopExpandBox>(new RequestShopExpandBox());
        byte[] requestBody = client.LastRequestBody;

        client.LogIn();
        var response = RecordJson.Read<ResponseBase>(client.Send("shop/expand_box", requestBody));

        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, response.statusCode);
    }

    [Fact]
    public void Requests_that_do_not_match_their_hash_are_rejected()
    {
        string request = Encoding.UTF8.GetString(client.Sign(new RequestUserModifyName { name = "ほのみ" }));
        string forgedRequest = request.Replace("ほのみ", "よるね");

        var response = RecordJson.Read<ResponseBase>(client.Send("user/modify_name", Encoding.UTF8.GetBytes(forgedRequest)));

        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, response.statusCode);
        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    /// <summary>
    /// The game must load the new tables at the first login of the day. Until then, a player who is still online may
    /// buy something: a new season changes only dates, not prices.
    /// </summary>
    [Fact]
    public void Purchases_with_outdated_tables_are_rejected_after_the_first_login_of_the_day()
    {
        var purchase = new RequestShopExpandBox { masterVersion = GetTablesVersion() };
        server.Clock.Now += OneSeason;
        Assert.NotEqual(purchase.masterVersion, GetTablesVersion());

        int statusBeforeLogin = client.PostForStatus(purchase);
        client.LogIn();
        int statusAfterLogin = client.PostForStatus(purchase);

        Assert.Equal(TestClient.Success, statusBeforeLogin);
        Assert.Equal(SystemErrorCode.INVALID_MASTER_VERSION, statusAfterLogin);

        int GetTablesVersion() => client.Post<ResponseAccountBoot>(new RequestAccountBoot()).masterVersion;
    }

    /// <summary>The mission has started over since the game loaded it.</summary>
    [Fact]
    public void Claiming_the_reward_for_a_daily_mission_from_yesterday_does_nothing()
    {
        const string ClearStagesToday = "mis_1_0001";
        server.ChangeState(client, static state => state.DailyMissionCounters[MissionCondition.StagesCleared] = 3);
        MissionInfo yesterday = client.GetProfile().missions.Find(static mission => mission.missionId == ClearStagesToday)!;
        Assert.Equal(MissionState.Cleared, yesterday.state);

        server.Clock.Now += TimeSpan.FromDays(1);
        var response = client.Post<ResponseMissionReceive>(new RequestMissionReceive { missionIds = [ClearStagesToday] });

        Assert.Empty(response.presents);
        Assert.Contains(response.missions, static mission => mission is { missionId: ClearStagesToday, state: MissionState.InProgress });
    }

    [Fact]
    public void Cleared_mission_stays_claimable_if_an_update_raises_its_goal()
    {
        MasterMission mission = Tables.masterMission.Find(static row => row is { mission_type: MissionType.Beginner, condition_value: > 1 })!;
        server.ChangeState(client, state => state.LastSentMissions = [new MissionInfo { missionId = mission.id, state = MissionState.Cleared }]);

        var response = client.Post<ResponseMissionReceive>(new RequestMissionReceive { missionIds = [mission.id] });

        Assert.Contains(response.missions, info => info.missionId == mission.id && info.state == MissionState.Received);
    }
}
