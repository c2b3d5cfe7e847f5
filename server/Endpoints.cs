/*
 * Builds the table that connects a request path to the code that reads and handles the request.
 * Each Endpoint holds a reader, which turns the body bytes into the request type, and exactly one
 * of two handlers: one that gets the World, or one that gets a Player. Anonymous and ForPlayer
 * create the entries by wrapping strongly typed handlers in delegates that take the common base
 * type, so that one dictionary can hold them all. Code that uses an entry must check which handler
 * is set and pass it a request from the same entry's reader.
 */
using System.Reflection;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Maps each request to the method that handles it.</summary>
static class Endpoints
{
    /// <param name="Request">The type of the request. Its <see cref="EndpointAttribute"/> contains the path.</param>
    /// <param name="HandleAnonymous">
    /// Handles a request that needs no session. Null if <paramref name="HandleForPlayer"/> is set.
    /// </param>
    public sealed record Endpoint(Type Request, Func<byte[], RequestBaseAnonymous> ReadRequest,
        Func<World, RequestBaseAnonymous, ResponseBase>? HandleAnonymous, Func<Player, RequestBaseAnonymous, ResponseBase>? HandleForPlayer);

    /// <summary>
    /// The key comes from the EndpointAttribute on the request type, so a new request needs that
    /// attribute and one row here. The dictionary is built when the class is initialized. A type
    /// without the attribute or two types with the same path make that fail, which breaks every
    /// path and not just the wrong one. The order of the rows has no effect. A handler may serve
    /// several request types, as Panels.MarkAsSeen does, but each type still needs its own row and
    /// path.
    /// </summary>
    public static readonly Dictionary<string, Endpoint> ByPath = new Endpoint[]
    {
        Anonymous<RequestAccountBoot>(Boot.GetVersions),
        Anonymous<RequestAccountCreate>(Accounts.Create),
        Anonymous<RequestAccountLogin>(Accounts.Login),
        Anonymous<RequestAccountInherit>(AccountTransfers.TransferAccount),
        Anonymous<RequestMasterGetList>(Boot.GetMasterData),
        Anonymous<RequestReportCrashLog>(CrashReports.Save),
        Anonymous<RequestDebugUserLogin>(Accounts.LogInAsDeveloper),

        ForPlayer<RequestUserProfile>(Users.GetProfile),
        ForPlayer<RequestUserHome>(Users.GetHome),
        ForPlayer<RequestUserModifyName>(Users.ModifyName),
        ForPlayer<RequestUserModifyComment>(Users.ModifyComment),
        ForPlayer<RequestUserModifyBirthday>(Users.ModifyBirthday),
        ForPlayer<RequestUserModifyStep>(Users.SetTutorialStep),
        ForPlayer<RequestUserSnsRecoverStamina>(Users.RecoverStaminaForSharing),
        ForPlayer<RequestUserRegisterInherit>(AccountTransfers.CreateCode),
        ForPlayer<RequestUserRegisterNoticeState>(NewsBoard.MarkAsRead),
        ForPlayer<RequestUserRegisterChapterState>(Chapters.MarkAsRead),

        ForPlayer<RequestCardModifyTeam>(Teams.ModifyTeams),
        ForPlayer<RequestCardModifyFavorites>(Favorites.Modify),
        ForPlayer<RequestCardFavorite>(Favorites.Set),
        ForPlayer<RequestCardUnfavorite>(Favorites.Clear),
        ForPlayer<RequestCardComposite>(Lessons.Train),
        ForPlayer<RequestCardEvolution>(Evolutions.Evolve),
        ForPlayer<RequestCardSell>(CardSales.Sell),
        ForPlayer<RequestTowerCardExchange>(CardSales.Exchange),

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
        ForPlayer<RequestAdvertisementShow>(VideoAds.Show),
        ForPlayer<RequestAdvertisementRecoverStamina>(VideoAds.RecoverStamina),
        ForPlayer<RequestAdvertisementReceiveReward>(VideoAds.ReceiveReward),

        ForPlayer<RequestTowerStatus>(Tower.GetStatus),
        ForPlayer<RequestTowerLike>(Tower.Like),
        ForPlayer<RequestTowerBuyShopItem>(Tower.BuyItem),
        ForPlayer<RequestTowerExpandFloor>(Tower.AddFloor),
        ForPlayer<RequestVoteStatus>(Votes.GetStatus),
        ForPlayer<RequestVoteVoteCandidate>(Votes.Vote),
        ForPlayer<RequestUserBingoStatus>(Bingo.GetStatusAndMarkSeen),
        ForPlayer<RequestUserBingoReset>(Bingo.ExchangeCard),

        ForPlayer<RequestGalleryReceive>(Panels.MarkAsSeen),
        ForPlayer<RequestGalleryReceiveReward>(Panels.ReceiveReward),
        ForPlayer<RequestSoundCollectionReceive>(Panels.MarkAsSeen),
        ForPlayer<RequestSoundCollectionReceiveReward>(Panels.ReceiveReward),

        ForPlayer<RequestFriendGetList>(Friends.GetList),
        ForPlayer<RequestFriendRequest>(Friends.Request),
        ForPlayer<RequestFriendAccept>(Friends.Accept),
        ForPlayer<RequestFriendReject>(Friends.Reject),
        ForPlayer<RequestFriendCancel>(Friends.Cancel),
        ForPlayer<RequestFriendDisolve>(Friends.EndFriendshipWith),
        ForPlayer<RequestFriendLike>(Friends.Like),
        ForPlayer<RequestFriendSearch>(Friends.Search),

        ForPlayer<RequestEventScoreAttackEventRanking>(EventRankings.GetScoreAttackRanking),
        ForPlayer<RequestEventGatherRankingEventRanking>(EventRankings.GetGatheringRanking),
        ForPlayer<RequestEventGatherRankingEventStatus>(Events.GetGatheringStatus),
        ForPlayer<RequestEventCollectionEventStatus>(Events.GetOrnamentStatus),

        ForPlayer<RequestStoryPuzzleStart>(StagePlay.Start),
        ForPlayer<RequestStoryPuzzleResult>(StagePlay.End),
    }.ToDictionary(endpoint => endpoint.Request.GetCustomAttribute<EndpointAttribute>()!.Path);

    /// <summary>
    /// The cast to T can't fail as long as the request comes from this entry's reader, which reads
    /// the body as the same T. A request read by another entry would throw an InvalidCastException.
    /// The constraint also accepts types derived from RequestBase, so choosing this method, not the
    /// request type, is what lets a request run without a player.
    /// </summary>
    static Endpoint Anonymous<T>(Func<World, T, ResponseBase> handler) where T : RequestBaseAnonymous =>
        new(typeof(T), body => RecordJson.Read<T>(body), (world, request) => handler(world, (T)request), HandleForPlayer: null);

    /// <summary>
    /// Works like Anonymous, but the handler gets the Player, so the caller has to find the player
    /// before calling it. The narrower constraint makes the compiler reject request types that
    /// don't derive from RequestBase.
    /// </summary>
    static Endpoint ForPlayer<T>(Func<Player, T, ResponseBase> handler) where T : RequestBase =>
        new(typeof(T), body => RecordJson.Read<T>(body), HandleAnonymous: null, (player, request) => handler(player, (T)request));
}
