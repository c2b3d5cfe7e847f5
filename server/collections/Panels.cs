using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Gallery pictures with nine panels and music records with sixteen. Players win panels in stages and get a reward for
/// each complete picture or record.
/// </summary>
static class Panels
{
    /// <summary>Gives the player the panels won by clearing a stage and adds them to the response.</summary>
    /// <param name="rewards">
    /// The other rewards of the stage. If they don't contain a music record panel, this method may add one.
    /// </param>
    public static void AddStageRewards(Player player, MasterStage stage, bool isFirstClear, List<RewardInfo> rewards, ResponseStoryPuzzleResult response)
    {
        if (player.Master.StageParts.GetValueOrDefault(stage.id) is not { } parts)
            return;

        // A single roll for both, because one new panel is enough for a play. Some events promise a record panel each time.
        int roll = player.World.Random.Next(100);
        bool isRecordCertain = parts.sound_rate == 100;
        bool winsPicturePanel = isFirstClear || roll < parts.gallery_rate;
        bool winsRecordPanel = isRecordCertain || (!winsPicturePanel && roll < parts.gallery_rate + parts.sound_rate);

        if (winsPicturePanel)
            response.galleries = OpenGalleryPanel(player, stage.clear_gift_id);

        bool hasRecordPanel = rewards.Exists(reward => reward.itemType == ItemKind.SoundPart);
        if (winsRecordPanel && !hasRecordPanel && FindNextPart(player, parts.sound_collection_id) is { } part)
            rewards.Add(new RewardInfo { itemType = ItemKind.SoundPart, itemId = part.id, count = 1, rarity = 1 });

        // The result screen shows only one music record, so the response contains only the last one.
        foreach (RewardInfo reward in rewards.Where(reward => reward.itemType == ItemKind.SoundPart))
            if (OpenRecordPart(player, reward.itemId) is { } record)
                response.soundCollections = [record];
    }

    /// <summary>
    /// Returns the next music record panel to win, or null if the player has them all. Prefers the given record, then
    /// its higher levels, then all other records.
    /// </summary>
    public static MasterSoundCollectionParts? FindNextPart(Player player, string recordId)
    {
        ResponseMasterGetList master = player.Master.List;
        MasterSoundCollection? preferred = master.masterSoundCollection.Find(row => row.id == recordId);
        if (preferred == null)
            return null;

        var records = master.masterSoundCollection.Where(row => row.IsInUse)
            .OrderByDescending(IsPreferred).ThenBy(row => row.level).ThenBy(row => row.id, StringComparer.Ordinal);
        var parts = records.SelectMany(row => master.masterSoundCollectionParts.Where(part => part.sound_collection_id == row.id));
        return parts.FirstOrDefault(part => !HasPart(player, part));

        bool IsPreferred(MasterSoundCollection row) => row.group_id == preferred.group_id && row.level >= preferred.level;
    }

    public static ResponseGalleryReceive MarkAsSeen(Player player, RequestGalleryReceive request)
    {
        Find(player.State.Galleries, request.galleryId).Confirm();
        return new ResponseGalleryReceive { galleryId = request.galleryId };
    }

    public static ResponseSoundCollectionReceive MarkAsSeen(Player player, RequestSoundCollectionReceive request)
    {
        Find(player.State.SoundCollections, request.soundCollectionId).Confirm();
        return new ResponseSoundCollectionReceive { soundCollectionId = request.soundCollectionId };
    }

    public static ResponseGalleryReceiveReward ReceiveReward(Player player, RequestGalleryReceiveReward request)
    {
        MasterGallery row = player.Master.List.masterGallery.Find(row => row.id == request.galleryId)
            ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        GiveReward(player, Find(player.State.Galleries, row.id), row);
        return new ResponseGalleryReceiveReward { galleryId = row.id, presentCount = player.State.Presents.Count, missions = Missions.GetChanged(player) };
    }

    public static ResponseSoundCollectionReceiveReward ReceiveReward(Player player, RequestSoundCollectionReceiveReward request)
    {
        MasterSoundCollection row = player.Master.List.masterSoundCollection.Find(row => row.id == request.soundCollectionId)
            ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        GiveReward(player, Find(player.State.SoundCollections, row.id), row);
        return new ResponseSoundCollectionReceiveReward { soundCollectionId = row.id, presentCount = player.State.Presents.Count };
    }

    /// <summary>
    /// Gives the reward for a complete collection. Does nothing if the player already has the reward, because the game
    /// may repeat the request.
    /// </summary>
    static void GiveReward(Player player, IPanels panels, IPanelArt artwork)
    {
        if (panels.State == PanelsState.Collecting)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        if (panels.State == PanelsState.Got)
            return;

        panels.State = PanelsState.Got;
        player.AddPresent(artwork.Reward, artwork.Name.Replace("\n", ""), "コンプリートのごほうびです！");
    }

    static IPanels Find(IEnumerable<IPanels> collections, string id) =>
        collections.FirstOrDefault(panels => panels.Id == id) ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

    /// <summary>
    /// Opens a gallery panel. Prefers the given picture, then the first incomplete one. A new picture starts with two
    /// open panels, so that there's something to see.
    /// </summary>
    static List<GalleryInfo> OpenGalleryPanel(Player player, string preferredId)
    {
        var pictures = player.Master.List.masterGallery.Where(row => row.IsInUse)
            .OrderByDescending(row => row.id == preferredId).ThenBy(row => row.id, StringComparer.Ordinal);
        MasterGallery? row = pictures.FirstOrDefault(row => FindPicture(row) is not IPanels { IsFull: true });
        if (row == null)
            return [];

        GalleryInfo? picture = FindPicture(row);
        if (picture == null)
        {
            picture = new GalleryInfo { galleryId = row.id, states = [], partsStates = [.. new int[IPanels.PanelsPerPicture]] };
            player.State.Galleries.Add(picture);
            int initialPanel = row.open_index - 1;
            OpenPanel(picture, initialPanel);
        }

        int[] closedPanels = [.. Enumerable.Range(0, IPanels.PanelsPerPicture).Where(panel => !picture.states.Contains(panel))];
        OpenPanel(picture, closedPanels[player.World.Random.Next(closedPanels.Length)]);
        return [picture];

        GalleryInfo? FindPicture(MasterGallery row) => player.State.Galleries.Find(picture => picture.galleryId == row.id);
    }

    /// <returns>The music record with the new panel, or null if the player already had it.</returns>
    static SoundCollectionInfo? OpenRecordPart(Player player, string partId)
    {
        MasterSoundCollectionParts? part = player.Master.List.masterSoundCollectionParts.Find(row => row.id == partId);
        if (part == null || HasPart(player, part))
            return null;

        SoundCollectionInfo? record = player.State.SoundCollections.Find(record => record.soundCollectionId == part.sound_collection_id);
        if (record == null)
        {
            record = new SoundCollectionInfo { soundCollectionId = part.sound_collection_id, states = [], partsStates = [.. new int[IPanels.PanelsPerRecord]] };
            player.State.SoundCollections.Add(record);
        }

        OpenPanel(record, part.index);
        return record;
    }

    static bool HasPart(Player player, MasterSoundCollectionParts part) =>
        player.State.SoundCollections.Exists(record => record.soundCollectionId == part.sound_collection_id && record.states.Contains(part.index));

    static void OpenPanel(IPanels panels, int panel)
    {
        panels.Panels[panel] = (int)PanelState.New;
        panels.Held.Add(panel);
    }
}
