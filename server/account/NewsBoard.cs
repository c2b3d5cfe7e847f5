using net;

namespace Velmira.Server;

/// <summary>The news list and the player's read status for each item.</summary>
static class NewsBoard
{
    public static List<NoticeInfo> GetAll(Player player) =>
        [.. from news in player.Master.News
            where IsOpen(news, player.World)
            select new NoticeInfo
            {
                noticeId = news.id, bannerId = news.banner_id, title = news.title, displayOrder = news.display_order,
                displayDate = JapanTime.ParseUnixTime(news.open_at), isRead = player.State.NewsRead.Contains(news.id) ? 1 : 0,
            }];

    public static ResponseUserRegisterNoticeState MarkAsRead(Player player, RequestUserRegisterNoticeState request)
    {
        player.State.NewsRead.UnionWith((request.noticeIds ?? []).Where(id => player.Master.News.Exists(news => news.id == id)));
        return new ResponseUserRegisterNoticeState { noticeCount = GetAll(player).Count(notice => notice.isRead == 0) };
    }

    static bool IsOpen(News news, World world)
    {
        long opens = JapanTime.ParseUnixTime(news.open_at);

        // Skip news about updates from before the server's first day, because new players don't know the old version. If the
        // clock was ahead when the server was first started, that day can be in the future.
        long firstDay = JapanTime.GetDayStart(world.FirstDay);
        bool isOlderThanGame = opens < firstDay && firstDay <= world.Now;

        // Most news never ends.
        bool hasEnded = news.close_at != "" && JapanTime.ParseUnixTime(news.close_at) <= world.Now;
        return opens <= world.Now && !isOlderThanGame && !hasEnded;
    }
}
