using net;

namespace Velmira.Server;

/// <summary>How another player, a person or one of the tables, shows to a player.</summary>
static class Profiles
{
    public static OtherProfileInfo Empty => new() { name = "", comment = "", leaderCardId = "", titleId = "" };

    public static OtherProfileInfo? Find(Player player, long userId) =>
        player.Master.Bots.Find(other => other.user_id == userId) is { } other ? Profile(player, other)
        : player.World.Look(PlayerKey.UserId, userId) is { } person ? Profile(player, person)
        : null;

    /// <summary>The player with that code, never the one who asks.</summary>
    public static OtherProfileInfo? FindByCode(Player player, string userCode) =>
        player.Master.Bots.Find(other => other.user_code == userCode) is { } other ? Profile(player, other)
        : player.World.Look(PlayerKey.UserCode, userCode) is { } person && person != player ? Profile(player, person)
        : null;

    public static OtherProfileInfo Profile(Player player, Bot bot)
    {
        BotProgress progress = BotProgress.At(player.World, bot, player.World.Now);
        long answeredAt = player.State.Friends.GetValueOrDefault(bot.user_id)?.AnsweredAt ?? 0;
        return Profile(player, new OtherProfileInfo
        {
            userId = bot.user_id, name = bot.name, comment = bot.comment, rank = progress.Rank,
            leaderCardId = bot.leader_card_id, loginAt = Math.Max(progress.LastVisit, answeredAt),
        });
    }

    static OtherProfileInfo Profile(Player player, Player person) => Profile(player, new OtherProfileInfo
    {
        userId = person.UserId, name = person.Profile.name, comment = person.Profile.comment, rank = person.Resource.rank,
        leaderCardId = person.State.Cards.Find(card => card.uid == person.Profile.leaderCardUid)?.cardId ?? "",
        loginAt = person.State.LoginAt,
    });

    static OtherProfileInfo Profile(Player player, OtherProfileInfo profile)
    {
        profile.friendState = (int)Friends.GetState(player, profile.userId);
        profile.likePoint = player.State.Friends.GetValueOrDefault(profile.userId)?.LikePoint ?? 0;
        profile.titleId = Titles.Default;
        profile.towerFloor = 1;
        return profile;
    }
}
