using System.Reflection;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Which code answers which request.</summary>
static class Calls
{
    /// <param name="Request">Its record names the path.</param>
    /// <param name="Open">Answers without a session; null where <paramref name="OfPlayer"/> answers the player.</param>
    public sealed record Call(Type Request, Func<byte[], RequestBaseAnonymous> Read,
        Func<World, RequestBaseAnonymous, ResponseBase>? Open, Func<Player, RequestBaseAnonymous, ResponseBase>? OfPlayer);

    public static readonly Dictionary<string, Call> ByPath = new Call[]
    {
        Open<RequestAccountBoot>(Boot.Answer),
        Open<RequestAccountCreate>(Accounts.Create),
        Open<RequestAccountLogin>(Accounts.Login),
        Open<RequestAccountInherit>(Transfers.Inherit),
        Open<RequestMasterGetList>(Boot.MasterList),
        Open<RequestReportCrashLog>(CrashReports.Keep),
        Open<RequestDebugUserLogin>(Accounts.LoginAsDeveloper),

        OfPlayer<RequestUserProfile>(Users.Profile),
        OfPlayer<RequestUserHome>(Users.Home),
        OfPlayer<RequestUserModifyName>(Users.ModifyName),
        OfPlayer<RequestUserModifyComment>(Users.ModifyComment),
        OfPlayer<RequestUserModifyBirthday>(Users.ModifyBirthday),
        OfPlayer<RequestUserModifyStep>(Users.ModifyStep),
        OfPlayer<RequestUserSnsRecoverStamina>(Users.SnsRecoverStamina),
        OfPlayer<RequestUserRegisterInherit>(Transfers.Register),
        OfPlayer<RequestUserRegisterNoticeState>(NewsBoard.Read),
        OfPlayer<RequestUserRegisterChapterState>(Chapters.Register),

        OfPlayer<RequestCardModifyTeam>(Teams.Modify),
        OfPlayer<RequestCardModifyFavorites>(Favorites.Modify),
        OfPlayer<RequestCardFavorite>(Favorites.Set),
        OfPlayer<RequestCardUnfavorite>(Favorites.Clear),
        OfPlayer<RequestCardComposite>(Lessons.Compose),
        OfPlayer<RequestCardEvolution>(Evolutions.Evolve),
        OfPlayer<RequestCardSell>(Sales.Sell),
        OfPlayer<RequestTowerCardExchange>(Sales.Exchange),

        OfPlayer<RequestShopGacha>(Gacha.Draw),
        OfPlayer<RequestShopExpandBox>(Shop.ExpandBox),
        OfPlayer<RequestShopRecoverStamina>(Shop.RecoverStamina),
        OfPlayer<RequestShopGetItemList>(Shop.GetItemList),
        OfPlayer<RequestShopBuyItem>(Shop.BuyItem),
        OfPlayer<RequestShopUseItem>(Shop.UseItem),
        OfPlayer<RequestShopPurchase>(Purchases.Credit),
        OfPlayer<RequestPresentGetList>(Presents.GetList),
        OfPlayer<RequestPresentReceive>(Presents.Receive),
        OfPlayer<RequestMissionReceive>(Missions.Receive),
        OfPlayer<RequestAdvertisementShow>(Films.Show),
        OfPlayer<RequestAdvertisementRecoverStamina>(Films.RecoverStamina),
        OfPlayer<RequestAdvertisementReceiveReward>(Films.ReceiveReward),

        OfPlayer<RequestTowerStatus>(Tower.Status),
        OfPlayer<RequestTowerLike>(Tower.Like),
        OfPlayer<RequestTowerBuyShopItem>(Tower.Buy),
        OfPlayer<RequestTowerExpandFloor>(Tower.Expand),
        OfPlayer<RequestVoteStatus>(Votes.Status),
        OfPlayer<RequestVoteVoteCandidate>(Votes.Vote),
        OfPlayer<RequestUserBingoStatus>(Bingo.Status),
        OfPlayer<RequestUserBingoReset>(Bingo.Reset),

        OfPlayer<RequestGalleryReceive>(Panels.Receive),
        OfPlayer<RequestGalleryReceiveReward>(Panels.ReceiveReward),
        OfPlayer<RequestSoundCollectionReceive>(Panels.Receive),
        OfPlayer<RequestSoundCollectionReceiveReward>(Panels.ReceiveReward),

        OfPlayer<RequestFriendGetList>(Friends.GetList),
        OfPlayer<RequestFriendRequest>(Friends.Request),
        OfPlayer<RequestFriendAccept>(Friends.Accept),
        OfPlayer<RequestFriendReject>(Friends.Reject),
        OfPlayer<RequestFriendCancel>(Friends.Cancel),
        OfPlayer<RequestFriendDisolve>(Friends.Disolve),
        OfPlayer<RequestFriendLike>(Friends.Like),
        OfPlayer<RequestFriendSearch>(Friends.Search),

        OfPlayer<RequestEventScoreAttackEventRanking>(EventRankings.ScoreAttack),
        OfPlayer<RequestEventGatherRankingEventRanking>(EventRankings.Gathering),
        OfPlayer<RequestEventGatherRankingEventStatus>(Events.GatherStatus),
        OfPlayer<RequestEventCollectionEventStatus>(Events.CollectionStatus),

        OfPlayer<RequestStoryPuzzleStart>(StagePlay.Start),
        OfPlayer<RequestStoryPuzzleResult>(StagePlay.End),
    }.ToDictionary(call => call.Request.GetCustomAttribute<EndpointAttribute>()!.Path);

    static Call Open<T>(Func<World, T, ResponseBase> answer) where T : RequestBaseAnonymous =>
        new(typeof(T), body => RecordJson.Read<T>(body), (world, request) => answer(world, (T)request), null);

    static Call OfPlayer<T>(Func<Player, T, ResponseBase> answer) where T : RequestBase =>
        new(typeof(T), body => RecordJson.Read<T>(body), null, (player, request) => answer(player, (T)request));
}
