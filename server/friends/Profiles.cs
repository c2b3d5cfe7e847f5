using net;

namespace Velmira.Server;

/// <summary>Profiles of bots and human players, as another player sees them.</summary>
static class Profiles
{
    public static OtherProfileInfo Empty => new() { name = "", comment = "", leaderCardId = "", titleId = "" };

    public static OtherProfileInfo? Find(Player player, long userId)
    {
        if (player.Master.Bots.Find(bot => bot.user_id == userId) is { } bot)
            return CreateProfile(player, bot);
        Player? person = player.World.FindReadOnly(PlayerKey.UserId, userId);
        return person == null ? null : CreateProfile(player, person);
    }

    /// <summary>Finds a player by code. Returns null for the player's own code.</summary>
    public static OtherProfileInfo? FindByCode(Player player, string userCode)
    {
        if (player.Master.Bots.Find(bot => bot.user_code == userCode) is { } bot)
            return CreateProfile(player, bot);

        Player? person = player.World.FindReadOnly(PlayerKey.UserCode, userCode);
        if (person == null || person == player)
            return null;
        return CreateProfile(player, person);
    }

    public static OtherProfileInfo CreateProfile(Player player, Bot bot)
    {
        BotProgress progress = BotProgress.At(player.World, bot, player.World.Now);
        long answeredAt = player.State.Friends.GetValueOrDefault(bot.user_id)?.LastBotReplyAt ?? 0;
        return CompleteProfile(player, new OtherProfileInfo
        {
            userId = bot.user_id, name = bot.name, comment = bot.comment, rank = progress.Rank,
            leaderCardId = bot.leader_card_id, loginAt = Math.Max(progress.LastVisit, answeredAt),
        });
    }

    static OtherProfileInfo CreateProfile(Player player, Player person) => CompleteProfile(player, new OtherProfileInfo
    {
        userId = person.UserId, name = person.Profile.name, comment = person.Profile.comment, rank = person.Resource.rank,
        leaderCardId = person.State.Cards.Find(card => card.uid == person.Profile.leaderCardUid)?.cardId ?? "",
        loginAt = person.State.LoginAt,
    });

    /// <summary>Sets the friendship, and the fields that are the same for all other players.</summary>
    static OtherProfileInfo CompleteProfile(Player player, OtherProfileInfo profile)
    {
        profile.friendState = (int)Friends.GetState(player, profile.userId);
        profile.likePoint = player.State.Friends.GetValueOrDefault(profile.userId)?.LikePoint ?? 0;
        // The game doesn't show the titles and towers of other players.
        profile.titleId = TitleId.Default;
        profile.towerFloor = 1;

        return profile;
    }
}
