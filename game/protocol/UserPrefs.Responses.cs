using net;

namespace Velmira;

public partial class UserPrefs
{
    /// <summary>Whether the last mission update contained a new or newly cleared mission.</summary>
    public bool NewMissionClear;

    // These methods replace the stored list. They do nothing if the new list is null.

    public void WebSetItemInfo(List<ItemInfo>? item) => Replace(User.ItemInfo, item);

    public void WebSetCardInfo(List<CardInfo>? card) => Replace(User.CardInfo, card);

    public void WebSetTeamInfo(List<TeamInfo>? team) => Replace(User.TeamInfo, team);

    public void WebSetStoryInfo(List<StoryInfo>? story) => Replace(User.StoryInfo, story);

    public void WebSetGalleryInfo(List<GalleryInfo>? gallery) => Replace(User.GalleryInfo, gallery);

    public void WebSetSoundCollectionInfo(List<SoundCollectionInfo>? soundCollection) =>
        Replace(User.SoundCollectionInfo, soundCollection);

    public void WebSetTitleInfo(List<TitleInfo>? title) => Replace(User.TitleInfo, title);

    public void WebSetOtherProfileInfo(List<OtherProfileInfo>? profile) => Replace(User.OtherProfileInfo, profile);

    public void WebSetMissionInfo(List<MissionInfo>? mission) => Replace(User.MissionInfo, mission);

    public void WebSetPurchaseBonusInfo(List<PurchaseBonusInfo>? purchase) => Replace(User.PurchaseBonusInfo, purchase);

    public void WebSetPresentInfo(List<PresentInfo>? present) => Replace(User.PresentInfo, present);

    public void WebSetAdvertisementIds(List<string>? advertisement_id)
    {
        if (advertisement_id != null) User.AdvertisementId = [.. advertisement_id];
    }

    public void WebSetGachaIds(List<string>? gacha_id)
    {
        if (gacha_id != null) User.GachaId = [.. gacha_id];
    }

    public void WebSetEventScoresInfo(List<EventScoreInfo>? event_scores)
    {
        if (event_scores == null) return;

        Replace(User.EventScoresInfo, event_scores);
        for (int i = 0; i < User.EventScoresInfo.Count; i++)
        {
            var score = User.EventScoresInfo[i];
            Log.Line($"{i}: eventId={score.eventId} score={score.score} state={score.state}");
        }

        SetIdolRankTitle();
    }

    /// <summary>Replaces the notices and sorts them by display order, highest first.</summary>
    public void WebSetNoticeInfo(List<NoticeInfo>? notices)
    {
        Replace(User.NoticeInfo, notices?.OrderByDescending(notice => notice.displayOrder));
        foreach (var notice in User.NoticeInfo) Log.Line($"NoticeId={notice.noticeId} bannerId={notice.bannerId}");
    }

    public void WebSetChapterInfo(List<ChapterInfo>? chapters)
    {
        Replace(User.ChapterInfo, chapters);
        foreach (var chapter in User.ChapterInfo) Log.Line($"Scenario: ChapterId={chapter.chapterId}");
    }

    // These methods merge lists by ID. They update existing records, add new ones and keep the others.

    public void WebModifyItemInfo(List<ItemInfo>? item) => Merge(User.ItemInfo, item, i => i.itemId);

    public void WebModifyStoryInfo(List<StoryInfo>? story) => Merge(User.StoryInfo, story, s => s.storyId);

    public void WebModifyGalleryInfo(List<GalleryInfo>? gallery) => Merge(User.GalleryInfo, gallery, g => g.galleryId);

    public void WebModifySoundCollectionInfo(List<SoundCollectionInfo>? soundCollection) =>
        Merge(User.SoundCollectionInfo, soundCollection, s => s.soundCollectionId);

    public void WebModifyChapterInfo(List<ChapterInfo>? chapters) => Merge(User.ChapterInfo, chapters, c => c.chapterId);

    public void WebModifyMissionInfo(List<MissionInfo>? mission)
    {
        NewMissionClear = false;

        foreach (var incoming in mission ?? [])
        {
            var stored = User.MissionInfo.Find(m => m.missionId == incoming.missionId);
            if (stored == null)
            {
                // All missions are loaded at login, so this one was added later. Announce it in any state.
                NewMissionClear = true;
                Log.Line($"(id new)NewMissionClear id={incoming.missionId}");
                User.MissionInfo.Add(incoming.Copy());
                continue;
            }

            bool isNewlyCleared = stored.state == MissionState.InProgress && incoming.state == MissionState.Cleared;
            if (isNewlyCleared)
            {
                NewMissionClear = true;
                Log.Line($"(state)NewMissionClear id={incoming.missionId}");
            }

            incoming.CopyTo(stored);
        }
    }

    public void WebModifyEventScoresInfo(EventScoreInfo? event_score)
    {
        if (event_score == null) return;

        var stored = User.EventScoresInfo.Find(score => score.eventId == event_score.eventId);
        if (stored == null)
        {
            Log.Line($"WebModifyEventScoresInfo() eventId={event_score.eventId} Nothing");
            return;
        }

        event_score.CopyTo(stored);
        SetIdolRankTitle();
    }

    public void WebModifyPurchaseBonusInfo(PurchaseBonusInfo? purchase)
    {
        if (purchase == null) return;
        var stored = User.PurchaseBonusInfo.Find(bonus => bonus.purchaseBonusId == purchase.purchaseBonusId);
        if (stored == null) Log.Line($"(id new)PurchaseBonus id={purchase.purchaseBonusId}");
        else purchase.CopyTo(stored);
    }

    /// <summary>Applies the server's response after the player has completed or given up a stage.</summary>
    public void ApplyPuzzleResult(ResponseStoryPuzzleResult response)
    {
        WebSetResourceInfo(response.resource);
        WebModifyStoryInfo(response.stories);
        WebModifyGalleryInfo(response.galleries);
        WebModifySoundCollectionInfo(response.soundCollections);
        WebModifyItemInfo(response.items);
        WebModifyEventScoresInfo(response.eventScore);
        WebModifyMissionInfo(response.missions);
        UpdatePresentCount(response.presentCount, response.presents?.Count ?? 0);
    }

    // Each of these methods updates one record or counter.

    /// <summary>
    /// Updates the profile but keeps the current team. If <paramref name="reset_title_id"/> is false, also keeps the
    /// current title, which may come from a ranking event.
    /// </summary>
    public void WebSetProfileInfo(ProfileInfo? profile, bool reset_title_id)
    {
        if (profile == null) return;

        int previousTeam = User.Profile.teamId;
        string previousTitle = User.Profile.titleId;
        profile.CopyTo(User.Profile);
        User.Profile.teamId = previousTeam;
        if (!reset_title_id) User.Profile.titleId = previousTitle;
        User.Profile.towerFloor = Math.Max(1, profile.towerFloor);
    }

    /// <summary>
    /// Updates the resources and their maximums. Also adds the stamina recovered since the server last updated it. If
    /// the response contains a profile, apply the profile first, because the size of the card box depends on it.
    /// </summary>
    public void WebSetResourceInfo(ResourceInfo? resource)
    {
        if (resource == null) return;
        bool isEmpty = resource.staminaRecoverAt == 0;
        if (isEmpty) return;

        resource.CopyTo(User.Resource);
        UpdateRankLimits();
        RestartStaminaRecovery(resource.staminaRecoverAt);
    }

    /// <param name="lastRecoverAt">Time at which the server last updated stamina, as Unix time in seconds.</param>
    void RestartStaminaRecovery(long lastRecoverAt)
    {
        var recoveryObject = SceneObject.Find("StaminaAutoRecovery");
        var recovery = recoveryObject == null ? null : recoveryObject.Get<StaminaAutoRecovery>();
        if (recovery == null) return;

        int recoveredStamina = recovery.ResetRecoverAt(lastRecoverAt);
        if (User.Resource.stamina >= User.StaminaMax) return;

        AddStamina(recoveredStamina);
        if (User.Resource.stamina >= User.StaminaMax) LocalPush.Clear();
    }

    /// <summary>Adds stamina up to the maximum. Returns the new value.</summary>
    public int AddStamina(int value)
    {
        if (User.Resource.stamina < User.StaminaMax)
            User.Resource.stamina = (int)Math.Clamp((long)User.Resource.stamina + value, 0, User.StaminaMax);
        return User.Resource.stamina;
    }

    public void WebSetSnsRecoverInfo(SnsRecoverInfo? SnsRecover) => SnsRecover?.CopyTo(User.SnsRecoverInfo);

    /// <summary>
    /// Updates the number of presents. If the server didn't send the total, adds the number of new presents.
    /// </summary>
    public void UpdatePresentCount(int serverCount, int newPresents = 0)
    {
        if (serverCount > 0) User.PresentCount = serverCount;
        else User.PresentCount += newPresents;
    }

    public void WebUpdatePresentCnt(List<PresentInfo>? present) => User.PresentCount += present?.Count ?? 0;

    public void WebRemovePresentInfo(List<long>? present_id)
    {
        if (present_id == null) return;
        foreach (long id in present_id)
        {
            int index = User.PresentInfo.FindIndex(present => present.presentId == id);
            if (index >= 0) User.PresentInfo.RemoveAt(index);
        }

        User.PresentCount = User.PresentInfo.Count;
    }

    public void CopyStoryInfo(StoryInfo src, StoryInfo des) => src.CopyTo(des);

    /// <summary>Sets the player's title from the current ranking event, if there is one.</summary>
    public void SetIdolRankTitle()
    {
        var master = WebMasterData.Instance.Master;
        if (master?.masterStage == null || master.masterEvent == null || master.masterEventReward == null) return;

        foreach (var story in User.StoryInfo)
        {
            if (string.IsNullOrEmpty(story.storyId) || story.state == StoryState.Locked) continue;
            var stage = master.masterStage.Find(s => s.id == story.storyId);
            if (stage != null && IsEventStage(stage)) SetTitleIfRankingIsCurrent(master, stage.event_id);
        }
    }

    /// <summary>
    /// Sets the player's title to the one from the highest reward reached in the event. Does nothing unless the event
    /// is a current ranking event.
    /// </summary>
    void SetTitleIfRankingIsCurrent(ResponseMasterGetList master, string eventId)
    {
        var score = User.EventScoresInfo.Find(s => s.eventId == eventId);
        var masterEvent = master.masterEvent.Find(e => e.id == eventId);
        if (score == null || masterEvent == null || !IsCurrentRanking(masterEvent)) return;

        var rewards = master.masterEventReward.Where(r => r.event_id == eventId).OrderBy(r => r.point).ToList();
        if (rewards.Count == 0) return;

        var highestReached = rewards.LastOrDefault(r => r.point <= score.score);
        User.Profile.titleId = highestReached?.title_id ?? TitleId.Default;
        Log.Line($"**** {eventId} {score.score} rank={User.Profile.titleId}");
    }

    static bool IsEventStage(MasterStage stage) =>
        stage.IsInUse && stage.category == StageCategory.Event && !string.IsNullOrEmpty(stage.event_id);

    static bool IsCurrentRanking(MasterEvent masterEvent)
    {
        if (masterEvent.active_flag != EventKind.Ranking) return false;
        return HomeEvent.GetEventTimeRange(masterEvent)
            is HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Open or HomeEvent.TimeRangeT.Close;
    }

    void UpdateRankLimits()
    {
        var ranks = WebMasterData.Instance.Master?.masterUserRank;
        if (ranks == null) return;

        var current = ranks.Find(row => row.rank == User.Resource.rank);
        if (current != null)
        {
            User.CardBoxMax = User.Profile.boxSize + current.cost;
            User.StaminaMax = current.stamina;
            User.FriendMax = current.friend;
        }

        var next = ranks.Find(row => row.rank == User.Resource.rank + 1);
        if (next != null)
        {
            User.ExperienceMax = next.exp;
            return;
        }

        // At the highest rank, keep the previous maximum. If it was lost in a restart, use the current rank's value.
        bool isMaxMissing = User.ExperienceMax == 0;
        if (isMaxMissing && current != null) User.ExperienceMax = current.exp;
    }

    static void Replace<T>(List<T> stored, IEnumerable<T>? incoming) where T : vosk.Record, new()
    {
        if (incoming == null) return;
        var copies = incoming.Select(record => record.Copy()).ToList();
        stored.Clear();
        stored.AddRange(copies);
    }

    static void Merge<T>(List<T> stored, List<T>? incoming, Func<T, string> getId) where T : vosk.Record, new()
    {
        foreach (var record in incoming ?? [])
        {
            var existing = stored.Find(s => getId(s) == getId(record));
            if (existing == null) stored.Add(record.Copy());
            else record.CopyTo(existing);
        }
    }
}
