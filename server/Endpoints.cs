using System.Reflection;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Maps each request to the method that handles it.</summary>
static class Endpoints
{
    /// <param name="Request">The type of the request. Its <see cref="EndpointAttribute"/> contains the path.</param>
    /// <param name="Open">Handles a request that needs no session. Null if <paramref name="ForPlayer"/> is set.</param>
    public sealed record Call(Type Request, Func<byte[], RequestBaseAnonymous> Read,
        Func<World, RequestBaseAnonymous, ResponseBase>? Open, Func<Player, RequestBaseAnonymous, ResponseBase>? ForPlayer);

    public static readonly Dictionary<string, Call> ByPath = new Call[]
    {
        Anonymous<RequestAccountBoot>(Boot.GetVersions),
        Anonymous<RequestAccountCreate>(Accounts.Create),
        Anonymous<RequestAccountLogin>(Accounts.Login),
        Anonymous<RequestAccountInherit>(Transfers.Inherit),
        Anonymous<RequestMasterGetList>(Boot.GetMasterData),
        Anonymous<RequestReportCrashLog>(CrashReports.Keep),
        Anonymous<RequestDebugUserLogin>(Accounts.LoginAsDeveloper),

        ForPlayer<RequestUserProfile>(Users.Profile),
        ForPlayer<RequestUserHome>(Users.Home),
        ForPlayer<RequestUserModifyName>(Users.ModifyName),
        ForPlayer<RequestUserModifyComment>(Users.ModifyComment),
        ForPlayer<RequestUserModifyBirthday>(Users.ModifyBirthday),
        ForPlayer<RequestUserModifyStep>(Users.ModifyStep),
        ForPlayer<RequestUserSnsRecoverStamina>(Users.SnsRecoverStamina),
        ForPlayer<RequestUserRegisterInherit>(Transfers.Register),
        ForPlayer<RequestUserRegisterNoticeState>(NewsBoard.Read),
        ForPlayer<RequestUserRegisterChapterState>(Chapters.Register),

        ForPlayer<RequestCardModifyTeam>(Teams.Modify),
        ForPlayer<RequestCardModifyFavorites>(Favorites.Modify),
        ForPlayer<RequestCardFavorite>(Favorites.Set),
        ForPlayer<RequestCardUnfavorite>(Favorites.Clear),
        ForPlayer<RequestCardComposite>(Lessons.Compose),
        ForPlayer<RequestCardEvolution>(Evolutions.Evolve),
        ForPlayer<RequestCardSell>(Sales.Sell),
        ForPlayer<RequestTowerCardExchange>(Sales.Exchange),

        ForPlayer<RequestShopGacha>(Gacha.Draw),
        ForPlayer<RequestShopExpandBox>(Shop.ExpandBox),
        ForPlayer<RequestShopRecoverStamina>(Shop.RecoverStamina),
        ForPlayer<RequestShopGetItemList>(Shop.GetItemList),
        ForPlayer<RequestShopBuyItem>(Shop.BuyItem),
        ForPlayer<RequestShopUseItem>(Shop.UseItem),
        ForPlayer<RequestShopPurchase>(Purchases.Credit),
        ForPlayer<RequestPresentGetList>(Presents.GetList),
        ForPlayer<RequestPresentReceive>(Presents.Receive),
        ForPlayer<RequestMissionReceive>(Missions.Receive),
        ForPlayer<RequestAdvertisementShow>(Films.Show),
        ForPlayer<RequestAdvertisementRecoverStamina>(Films.RecoverStamina),
        ForPlayer<RequestAdvertisementReceiveReward>(Films.ReceiveReward),

        ForPlayer<RequestTowerStatus>(Tower.Status),
        ForPlayer<RequestTowerLike>(Tower.Like),
        ForPlayer<RequestTowerBuyShopItem>(Tower.Buy),
        ForPlayer<RequestTowerExpandFloor>(Tower.Expand),
        ForPlayer<RequestVoteStatus>(Votes.Status),
        ForPlayer<RequestVoteVoteCandidate>(Votes.Vote),
        ForPlayer<RequestUserBingoStatus>(Bingo.Status),
        ForPlayer<RequestUserBingoReset>(Bingo.Reset),

        ForPlayer<RequestGalleryReceive>(Panels.Receive),
        ForPlayer<RequestGalleryReceiveReward>(Panels.ReceiveReward),
        ForPlayer<RequestSoundCollectionReceive>(Panels.Receive),
        ForPlayer<RequestSoundCollectionReceiveReward>(Panels.ReceiveReward),

        ForPlayer<RequestFriendGetList>(Friends.GetList),
        ForPlayer<RequestFriendRequest>(Friends.Request),
        ForPlayer<RequestFriendAccept>(Friends.Accept),
        ForPlayer<RequestFriendReject>(Friends.Reject),
        ForPlayer<RequestFriendCancel>(Friends.Cancel),
        ForPlayer<RequestFriendDisolve>(Friends.Disolve),
        ForPlayer<RequestFriendLike>(Friends.Like),
        ForPlayer<RequestFriendSearch>(Friends.Search),

        ForPlayer<RequestEventScoreAttackEventRanking>(EventRankings.ScoreAttack),
        ForPlayer<RequestEventGatherRankingEventRanking>(EventRankings.Gathering),
        ForPlayer<RequestEventGatherRankingEventStatus>(Events.GatherStatus),
        ForPlayer<RequestEventCollectionEventStatus>(Events.CollectionStatus),

        ForPlayer<RequestStoryPuzzleStart>(StagePlay.Start),
        ForPlayer<RequestStoryPuzzleResult>(StagePlay.End),
    }.ToDictionary(call => call.Request.GetCustomAttribute<EndpointAttribute>()!.Path);

    static Call Anonymous<T>(Func<World, T, ResponseBase> handler) where T : RequestBaseAnonymous =>
        new(typeof(T), body => RecordJson.Read<T>(body), (world, request) => handler(world, (T)request), null);

    static Call ForPlayer<T>(Func<Player, T, ResponseBase> handler) where T : RequestBase =>
        new(typeof(T), body => RecordJson.Read<T>(body), null, (player, request) => handler(player, (T)request));
}
