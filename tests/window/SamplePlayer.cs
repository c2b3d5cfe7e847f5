using net;
using Velmira.Server;

namespace Velmira.Tests.Window;

/// <summary>
/// A player for trying things, who has finished the tutorial and nearly all main stages, and owns every card and item.
/// With other <see cref="Boxes"/>, the player can't hold any more, or owns nothing but the first team.
/// </summary>
sealed class SamplePlayer : IDisposable
{
    const string FirstIdols = "tutorial_card_set_1";

    /// <summary>Number of each material card. An evolution needs up to five.</summary>
    const int MaterialCount = 5;

    const int ItemCount = 300, Coins = 1_000_000, Stones = 3000;

    /// <summary>Number of bots that are friends. Some of the others send friend requests by themselves.</summary>
    const int FriendCount = 5;

    readonly PlayerStore store;
    readonly Calendar calendar;
    readonly Server.World world;
    readonly Player player;

    /// <summary>Loads the player from a save folder, or creates the player if the folder is new.</summary>
    /// <param name="boxes">What a new player owns.</param>
    public SamplePlayer(string saveFolder, Boxes boxes)
    {
        var settings = new ServerSettings { DataFolder = Path.Combine(saveFolder, "server"), ContentFolder = ContentFolder.Root };
        long now = settings.Clock.GetUtcNow().ToUnixTimeSeconds();
        Directory.CreateDirectory(settings.DataFolder);
        store = PlayerStore.Open(Path.Combine(settings.DataFolder, "players.db"), now, settings.Log);

        calendar = new Calendar(Path.Combine(settings.ContentFolder, "Tables"), store.GetOrSetFirstDay(JapanTime.GetDayNumber(now)));

        // Use the same day as the game. Otherwise, the daily missions would restart each time.
        settings = settings with { Clock = new OffsetClock(Velmira.Program.DaysAhead) };
        world = new Server.World(calendar, new ContentFiles(settings.ContentFolder), store, settings);
        player = store.GetLastPlayer() is { } existing ? world.Find(PlayerKey.UserId, existing.UserId)! : Create(boxes);
        player.Resource.stamina = Math.Max(player.Resource.stamina, player.Rank.stamina);
        Purse.Money = boxes == Boxes.Empty ? 0 : Purse.Limit;
    }

    /// <summary>Returns whether the player can play this stage. Tutorial stages are over.</summary>
    public bool HasStage(string id) => player.Master.FindStage(id) is { category: not StageCategory.Tutorial };

    /// <summary>
    /// Returns the number of days until a stage's event is open, or 0 if it is open now or the stage has no event.
    /// </summary>
    public int GetDaysUntilOpen(string stageId)
    {
        string eventId = player.Master.FindStage(stageId)!.event_id;
        for (int days = 0; days <= Calendar.DaysPerSeason; days++)
        {
            long time = world.Now + days * (long)TimeSpan.FromDays(1).TotalSeconds;
            MasterEvent? stageEvent = calendar.GetTables(time).List.masterEvent.Find(row => row.id == eventId);
            if (stageEvent == null || JapanTime.IsBetween(time, stageEvent.open_at, stageEvent.close_at))
                return days;
        }

        // The event doesn't open within a season, so skipping days wouldn't help.
        return 0;
    }

    /// <summary>Makes the next login count as the first one of the day, so that the player gets a login bonus.</summary>
    public void AllowLoginBonus() => player.State.LoginDay = world.Today - 1;

    /// <summary>
    /// Makes a card the center idol of the main team. Adds the card if the player doesn't own it. Returns false if it
    /// isn't an idol's card.
    /// </summary>
    public bool TrySetCenterIdol(string cardId)
    {
        if (player.Master.FindCard(cardId) is not { IsIdol: true } center)
            return false;

        CardInfo card = player.State.Cards.Find(card => card.cardId == cardId) ?? player.AddCard(cardId);
        // A team can't contain two cards of the same idol.
        var otherIdols = player.State.Cards.Where(other => player.GetMasterCard(other) is { IsIdol: true } idol && idol.character_id != center.character_id)
            .DistinctBy(other => player.GetMasterCard(other).character_id);

        TeamInfo mainTeam = player.State.Teams[player.Profile.teamId - 1];
        mainTeam.memberUids = [card.uid, .. otherIdols.Take(TeamRules.MemberCount - 1).Select(other => other.uid)];
        player.UpdateLeader();
        return true;
    }

    /// <summary>Saves the player and closes the save, so that the game can open it.</summary>
    public void Dispose()
    {
        world.Save();
        store.Dispose();
    }

    Player Create(Boxes boxes)
    {
        Player newPlayer = world.Add(Guid.NewGuid().ToString(), "ゆめ");
        NewPlayer.GiveStarterCards(newPlayer, FirstIdols);
        newPlayer.Profile.stepId = Tutorial.StepCount;

        if (boxes == Boxes.Empty)
        {
            RemoveBelongings(newPlayer);
            return newPlayer;
        }

        AddBelongings(newPlayer);
        AddFriends(newPlayer);
        PlayMainStages(newPlayer);
        AddCollections(newPlayer);
        newPlayer.AddPresent(new(ItemKind.Item, ItemIds.Coins, Coins), "ためしのプレゼント", "ためしてみてね！");
        if (boxes == Boxes.Full)
            FillBoxes(newPlayer);
        return newPlayer;
    }

    /// <summary>Removes everything except the first team.</summary>
    static void RemoveBelongings(Player player)
    {
        player.State.Cards.RemoveAll(card => !player.IsInTeam(card));
        player.State.Items.Clear();
        player.Resource.ageageCoin = player.Resource.freeJewel = player.Resource.payJewel = 0;

        // Otherwise, the first login would add today's bonus to the presents.
        player.State.LoginDay = player.World.Today;
    }

    /// <summary>Adds cards and items until there is no space for more.</summary>
    static void FillBoxes(Player player)
    {
        foreach (MasterItem item in player.Master.List.masterItem.Where(item => item.IsInUse && item.max_num > 0))
            player.AddUpToLimit(item.id, item.max_num);

        // Idols and materials have separate boxes of the same size.
        string idol = player.State.Cards.Find(player.IsInTeam)!.cardId;
        string material = player.State.Cards.Find(card => !player.GetMasterCard(card).IsIdol)!.cardId;
        foreach (string card in new[] { idol, material })
        {
            while (player.GetFreeSpace(ItemKind.Card, card) > 0)
                player.AddCard(card);
        }
    }

    static void AddBelongings(Player player)
    {
        MasterCard[] cards = [.. player.Master.List.masterCard.Where(card => card.IsInUse)];
        player.Profile.boxSize = cards.Length * MaterialCount;
        foreach ((int i, MasterCard card) in cards.Index())
        {
            int copies = card.IsIdol ? 1 : MaterialCount;
            for (int copy = 0; copy < copies; copy++)
                player.AddCard(card.id);

            // Train every second idol, so that she can evolve.
            if (card.IsIdol && i % 2 == 0)
                player.State.Cards[^1].level = player.Master.GetRarity(card).max_level;
        }

        foreach (MasterItem item in player.Master.List.masterItem.Where(item => item.IsInUse))
            player.AddUpToLimit(item.id, ItemCount);
        player.Resource.ageageCoin = Coins;
        player.Resource.freeJewel = player.Resource.payJewel = Stones;
    }

    /// <summary>Completes all pictures and music records, except that the last one of each lacks a single panel.</summary>
    static void AddCollections(Player player)
    {
        var pictures = player.Master.List.masterGallery.Where(row => row.IsInUse).Select(row => new GalleryInfo { galleryId = row.id });
        player.State.Galleries = OpenNearlyAll(pictures);

        var musicRecords = player.Master.List.masterSoundCollection.Where(row => row.IsInUse).Select(row => new SoundCollectionInfo { soundCollectionId = row.id });
        player.State.SoundCollections = OpenNearlyAll(musicRecords);
    }

    static List<T> OpenNearlyAll<T>(IEnumerable<T> collections) where T : IPanels
    {
        List<T> all = [.. collections];
        foreach (T complete in all[..^1])
        {
            OpenPanels(complete, complete.Size);
            complete.State = PanelsState.Got;
        }

        OpenPanels(all[^1], all[^1].Size - 1);
        return all;
    }

    static void OpenPanels(IPanels collection, int count)
    {
        for (int panel = 0; panel < collection.Size; panel++)
            collection.Panels.Add((int)(panel < count ? PanelState.Opened : PanelState.Close));
        collection.Held.AddRange(Enumerable.Range(0, count));
    }

    static void AddFriends(Player player)
    {
        foreach (Bot bot in player.Master.Bots.Where(bot => bot.sends_request == 0).Take(FriendCount))
            player.State.Friends[bot.user_id] = new Friendship { State = FriendState.Friends, StateChangedAt = player.World.Now };
    }

    /// <summary>
    /// Clears all main stages except the last one. The player also gets missions, titles and high scores this way.
    /// </summary>
    static void PlayMainStages(Player player)
    {
        MasterStage[] stages = [.. player.Master.Stages.Where(stage => stage.category == StageCategory.Main).OrderBy(stage => stage.stage_index)];
        foreach (MasterStage stage in stages[..^1])
        {
            player.Resource.stamina = stage.stamina;
            string gameId = StagePlay.Start(player, new RequestStoryPuzzleStart { storyId = stage.id, teamId = player.Profile.teamId }).gameId;
            StagePlay.End(player, new RequestStoryPuzzleResult { gameId = gameId, endState = EndState.Finished, likePoint = stage.rank_a_like_point });
        }
    }
}
