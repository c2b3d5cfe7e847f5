using net;

namespace Velmira.Server;

/// <summary>Scenario chapters. They are locked until their conditions are met.</summary>
static class Chapters
{
    public static ResponseUserRegisterChapterState MarkAsRead(Player player, RequestUserRegisterChapterState request)
    {
        HashSet<string> requested = [.. request.chapterIds ?? []];
        IEnumerable<MasterScenarioChapter> read = player.Master.List.masterScenarioChapter
            .Where(chapter => chapter.IsInUse && requested.Contains(chapter.id) && IsOpen(player, chapter) && IsEndingUnlocked(player, chapter));
        player.State.ChaptersRead.UnionWith(read.Select(chapter => chapter.id));
        return new ResponseUserRegisterChapterState { chapters = GetAll(player) };
    }

    public static List<ChapterInfo> GetAll(Player player) =>
        [.. from chapter in player.Master.List.masterScenarioChapter
            where chapter.IsInUse
            select new ChapterInfo { chapterId = chapter.id, state = GetState(player, chapter) }];

    static int GetState(Player player, MasterScenarioChapter chapter)
    {
        if (player.State.ChaptersRead.Contains(chapter.id))
            return ChapterState.Read;
        return IsOpen(player, chapter) ? ChapterState.Open : ChapterState.Closed;
    }

    static bool IsOpen(Player player, MasterScenarioChapter chapter)
    {
        if (player.Profile.stepId < Tutorial.StepCount)
            return false;
        return chapter.ConditionIds().All(id => Stages.IsCleared(player, id) || player.State.CardHistory.Contains(id));
    }

    /// <summary>Returns whether the player can read the ending. If the chapter has a stage, the ending comes after it.</summary>
    static bool IsEndingUnlocked(Player player, MasterScenarioChapter chapter) =>
        chapter.stage_id == "" || Stages.IsCleared(player, chapter.stage_id);
}
