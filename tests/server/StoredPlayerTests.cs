using net;
using Velmira.Server;

namespace Velmira.Tests;

public class StoredPlayerTests
{
    /// <summary>
    /// A save in the current format. Each property has a different value. Add new properties, but never change old
    /// ones.
    /// </summary>
    const string Save = """
        {"Profile":{"userId":1,"name":"2","comment":"3","leaderCardUid":4,"teamId":5,"titleId":"6","stepId":7,"userCode":"8","boxSize":9,
        "birthYear":10,"birthMonth":11,"towerFloor":12},"Resource":{"rank":13,"exp":14,"payJewel":15,"freeJewel":16,"ageageCoin":17,
        "stamina":18,"staminaRecoverAt":19},"Cards":[{"uid":20,"cardId":"21","level":22,"exp":23,"luckPoint":24,"favorite":25,"isNew":26,
        "attachedCardId":"27"}],"LastCardUid":28,"LastSeenCardUid":29,"CardHistory":["30"],"Teams":[{"teamId":31,"name":"32",
        "memberUids":[33]}],"Items":{"34":35},"Presents":[{"presentId":36,"itemType":37,"itemId":"38","count":39,"title":"40","message":"41",
        "conditionId":"42","receiveTime":43,"expireTime":44}],"LastPresentId":45,"Titles":["46"],"Stories":[{"storyId":"47","state":48,
        "clearRank":49,"highLikePoint":50,"highLikePointUserRank":51,"highLikePointCard1Id":"52","highLikePointCard1Level":53,
        "highLikePointCard2Id":"54","highLikePointCard2Level":55,"highLikePointCard3Id":"56","highLikePointCard3Level":57,
        "highLikePointInitialLikePoint":58,"highLikePointUpdateTime":59}],"Galleries":[{"galleryId":"60","galleryState":61,"states":[62],
        "partsStates":[63]}],"SoundCollections":[{"soundCollectionId":"64","soundCollectionState":65,"states":[66],"partsStates":[67]}],
        "ChaptersRead":["68"],"NewsRead":[69],"Play":{"GameId":"70","StageId":"71","Season":72,"Team":[],"FriendRewards":[{"itemType":73,
        "itemId":"74","count":75,"rarity":76}],"DoramaReward":{"itemType":0,"itemId":null,"count":0,"rarity":0},"PerfectReward":{"itemType":0,
        "itemId":null,"count":0,"rarity":0}},"Day":77,"LoginDay":78,"LoginAt":79,"SerialLogins":80,"LoginBonusDays":{"81":82},
        "NewLoginBonuses":[{"loginBonusId":"83","loginCount":84,"itemType":85,"itemId":"86","count":87}],"Done":{"StagesCleared":88,
        "MainStageCleared":89,"StagesWithRankA":90,"StagesWithRankS":91,"LikePoints":92,"SkillsUsed":93,"DaysLoggedIn":94,"AllReceived":95,
        "CardsDrawn":96,"Lessons":97,"Evolutions":98,"UserRank":99,"Greetings":100,"ChaptersRead":101,"RainbowNotes":102,
        "PerfectRhythmParts":103,"TransferCodeMade":104,"TeamSaved":105},"DoneToday":{"MainStageCleared":106},"MissionsReceived":["107"],
        "MissionsTold":[{"missionId":"108","state":109,"value":110}],"GachaDraws":{"111":112},"GachaDrawsToday":{"113":114},
        "Purchases":{"115":116},"Friends":{"117":{"State":1,"Since":118,"LikePoint":119,"GreetedDay":120,"GreetedAt":121,"AnsweredAt":122}},
        "FilmsToday":123,"LastFilmPaid":"124","FilmCodes":["125"],"SnsRecover":{"count":126,"recoverAt":127},"Season":{"Number":128,
        "Events":{"129":{"Score":130,"BestPlay":131,"UserRank":132,"InitialLikePoint":133,"Team":[],"ToldRank":134,"PlacePaid":true,
        "PaidPoints":135,"PaidPlace":136,"Board":{"userId":137,"eventCollectionRewardId":"138","state":139,"userCollectionParts":[{"userId":140,
        "eventCollectionRewardPartsId":"141","count":142,"state":143}]},"ItemCounts":[144]}},"Votes":{"145":146},"Stories":[],
        "Items":{"147":148},"GachaDraws":{"149":150},"Purchases":{"151":152},
        "LoginBonusDays":{"170":171}},"PastSeasons":[],"FormerRanks":{"153":154},
        "Tower":{"Liked":["155"],"Bought":{"156":{"Day":157,"Daily":158,"Weekly":159,"Monthly":160,"Total":161}}},"Bingo":{"Id":"162",
        "Characters":["163"],"Cells":[164],"State":165,"CompletedDay":166},"Transfer":{"Salt":"AQ==","PasswordHash":"AQ==","ExpireTime":167,
        "WrongPasswords":168,"Used":true},"FormerUuids":["169"]}
        """;

    [Fact]
    public void Saves_keep_all_values_when_they_are_loaded_and_written()
    {
        var player = RecordJson.Read<PlayerState>(Save);

        Assert.Equal(Save.ReplaceLineEndings(""), RecordJson.WriteText(player));
        // The save must contain a counter for each condition.
        Assert.Equal(Enum.GetValues<MissionCondition>(), player.MissionCounters.Keys);
    }

    /// <summary>The version is at least the number of properties, so that nobody forgets to raise it.</summary>
    [Fact]
    public void New_properties_raise_the_version()
    {
        const string EndOfPropertyName = "\":";
        int propertyCount = Save.Split(EndOfPropertyName).Length - 1;
        Assert.True(propertyCount <= PlayerState.FormatVersion, $"Raise PlayerState.FormatVersion to {propertyCount}. Otherwise, older versions of the game drop the new property.");
    }
}
