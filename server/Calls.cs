using net;
using vosk;

namespace Velmira.Server;

/// <summary>Which code answers which path.</summary>
static class Calls
{
    public sealed record Call(Func<byte[], RequestBaseAnonymous> Read, Func<World, RequestBaseAnonymous, ResponseBase>? Open, Func<Player, RequestBaseAnonymous, ResponseBase>? OfPlayer);

    public static readonly IReadOnlyDictionary<string, Call> ByPath = new Dictionary<string, Call>
    {
        ["account/boot"] = Open<RequestAccountBoot>(Boot.Answer),
        ["account/create"] = Open<RequestAccountCreate>(Accounts.Create),
        ["account/login"] = Open<RequestAccountLogin>(Accounts.Login),
        ["account/inherit"] = Open<RequestAccountInherit>(Transfers.Inherit),
        ["master/get_list"] = Open<RequestMasterGetList>(Boot.MasterList),
        ["report/crash_log"] = Open<RequestReportCrashLog>(CrashReports.Keep),
        ["debug/user/login"] = Open<RequestDebugUserLogin>(Accounts.LoginAsDeveloper),

        ["user/profile"] = OfPlayer<RequestUserProfile>(Users.Profile),
        ["user/home"] = OfPlayer<RequestUserHome>(Users.Home),
        ["user/modify_name"] = OfPlayer<RequestUserModifyName>(Users.ModifyName),
        ["user/modify_birthday"] = OfPlayer<RequestUserModifyBirthday>(Users.ModifyBirthday),
        ["user/modify_step"] = OfPlayer<RequestUserModifyStep>(Users.ModifyStep),
        ["user/sns_recover_stamina"] = OfPlayer<RequestUserSnsRecoverStamina>(Users.SnsRecoverStamina),
        ["user/register_inherit"] = OfPlayer<RequestUserRegisterInherit>(Transfers.Register),
        ["user/register_notice_state"] = OfPlayer<RequestUserRegisterNoticeState>(NewsBoard.Read),
        ["user/register_chapter_state"] = OfPlayer<RequestUserRegisterChapterState>(Chapters.Register),

        ["card/modify_team"] = OfPlayer<RequestCardModifyTeam>(Teams.Modify),
        ["card/modify_favorites"] = OfPlayer<RequestCardModifyFavorites>(Favorites.Modify),
        ["card/favorite"] = OfPlayer<RequestCardFavorite>(Favorites.Set),
        ["card/unfavorite"] = OfPlayer<RequestCardUnfavorite>(Favorites.Clear),
        ["card/composite"] = OfPlayer<RequestCardComposite>(Lessons.Compose),
        ["card/evolution"] = OfPlayer<RequestCardEvolution>(Evolutions.Evolve),
        ["card/sell"] = OfPlayer<RequestCardSell>(Sales.Sell),

        ["shop/gacha"] = OfPlayer<RequestShopGacha>(Gacha.Draw),
        ["shop/expand_box"] = OfPlayer<RequestShopExpandBox>(Shop.ExpandBox),
        ["shop/recover_stamina"] = OfPlayer<RequestShopRecoverStamina>(Shop.RecoverStamina),
        ["shop/get_item_list"] = OfPlayer<RequestShopGetItemList>(Shop.GetItemList),
        ["shop/buy_item"] = OfPlayer<RequestShopBuyItem>(Shop.BuyItem),
        ["present/get_list"] = OfPlayer<RequestPresentGetList>(Presents.GetList),
        ["present/receive"] = OfPlayer<RequestPresentReceive>(Presents.Receive),
        ["mission/receive"] = OfPlayer<RequestMissionReceive>(Missions.Receive),

        ["friend/get_list"] = OfPlayer<RequestFriendGetList>(Friends.GetList),
        ["friend/request"] = OfPlayer<RequestFriendRequest>(Friends.Request),
        ["friend/accept"] = OfPlayer<RequestFriendAccept>(Friends.Accept),
        ["friend/reject"] = OfPlayer<RequestFriendReject>(Friends.Reject),
        ["friend/cancel"] = OfPlayer<RequestFriendCancel>(Friends.Cancel),
        ["friend/disolve"] = OfPlayer<RequestFriendDisolve>(Friends.Disolve),
        ["friend/like"] = OfPlayer<RequestFriendLike>(Friends.Like),
        ["friend/search"] = OfPlayer<RequestFriendSearch>(Friends.Search),

        ["story/puzzle_start"] = OfPlayer<RequestStoryPuzzleStart>(StagePlay.Start),
        ["story/puzzle_result"] = OfPlayer<RequestStoryPuzzleResult>(StagePlay.End),
    };

    static Call Open<T>(Func<World, T, ResponseBase> answer) where T : RequestBaseAnonymous =>
        new(body => RecordJson.Read<T>(body), (world, request) => answer(world, (T)request), null);

    static Call OfPlayer<T>(Func<Player, T, ResponseBase> answer) where T : RequestBase =>
        new(body => RecordJson.Read<T>(body), null, (player, request) => answer(player, (T)request));
}
