using net;
using vosk;

namespace Velmira.Server;

/// <summary>A player during a single request: the saved state and the rules for changing it.</summary>
sealed class Player
{
    readonly PlayerRow savedRow;
    readonly HashSet<string> changedItems = [];

    public Player(World world, PlayerRow row)
    {
        World = world;
        savedRow = row;
        Uuid = row.Uuid;
        SessionId = row.Session;
        InheritCode = row.InheritCode;
        State = RecordJson.Read<PlayerState>(row.State);

        Seasons.EnterCurrentSeason(this);
        StartNewDayIfDue();
        Stamina.Regenerate(this);
    }

    public World World { get; }
    public MasterData Master => World.Master;
    public PlayerState State { get; }
    public ResourceInfo Resource => State.Resource;
    public ProfileInfo Profile => State.Profile;

    public long UserId => savedRow.UserId;
    public string UserCode => savedRow.UserCode;
    public string Uuid { get; set; }
    public string? SessionId { get; set; }
    public string? InheritCode { get; set; }

    // Cards and presents that the player received during this request.
    public List<CardInfo> NewCards { get; } = [];
    public List<PresentInfo> NewPresents { get; } = [];

    /// <summary>Returns the row to save, or null if the request changed nothing.</summary>
    public PlayerRow? GetChangedRow()
    {
        var row = new PlayerRow(UserId, Uuid, UserCode, SessionId, InheritCode, RecordJson.Write(State));
        // Records compare arrays by reference, so compare the state's bytes separately.
        bool isSameState = row.State.AsSpan().SequenceEqual(savedRow.State);
        bool areOtherColumnsSame = row with { State = savedRow.State } == savedRow;
        return isSameState && areOtherColumnsSame ? null : row;
    }

    /// <summary>Returns the new counts of all items that this request changed.</summary>
    public List<ItemInfo> GetChangedItems() =>
        [.. changedItems.Select(id => new ItemInfo { itemId = id, count = State.Items.GetValueOrDefault(id) })];

    /// <summary>The table row for the player's rank, or the last row if the table doesn't go that far.</summary>
    public MasterUserRank Rank => Master.FindUserRank(Resource.rank) ?? Master.List.masterUserRank[^1];

    public int GetItemCount(string itemId) => Currencies.GetCurrency(itemId) switch
    {
        Currency.Stones => Resource.freeJewel + Resource.payJewel,
        Currency.PaidStones => Resource.payJewel,
        Currency.Coins => Resource.ageageCoin,
        _ => State.Items.GetValueOrDefault(itemId),
    };

    /// <summary>
    /// Deducts a price, using free stones before paid ones. Throws if the tables have changed since the game loaded
    /// them, because players must never pay a price they haven't seen.
    /// </summary>
    /// <param name="errorStatus">The status code to return if the player can't afford the price.</param>
    public void Pay(string itemId, int count, int errorStatus)
    {
        RequireCurrentPrices();

        if (count < 0 || GetItemCount(itemId) < count)
            throw new RequestException(errorStatus);

        switch (Currencies.GetCurrency(itemId))
        {
            case Currency.Stones:
                int free = Math.Min(Resource.freeJewel, count);
                Resource.freeJewel -= free;
                Resource.payJewel -= count - free;
                break;
            case Currency.PaidStones:
                Resource.payJewel -= count;
                break;
            case Currency.Coins:
                Resource.ageageCoin -= count;
                break;
            default:
                State.Items[itemId] = GetItemCount(itemId) - count;
                changedItems.Add(itemId);
                break;
        }
    }

    /// <summary>Throws if the game has outdated tables, which may contain different prices.</summary>
    void RequireCurrentPrices()
    {
        bool hasOutdatedTables = World.ClientTablesVersion != 0 && World.ClientTablesVersion != Master.Version;
        // If the day has changed since the login, a new season may have started. Then the tables are outdated, too, but
        // only their dates differ, so the player has seen the right price.
        bool hasDayChanged = State.LoginDay != World.Today;
        if (hasOutdatedTables && !hasDayChanged)
            throw new RequestException(SystemErrorCode.INVALID_MASTER_VERSION);
    }

    /// <returns>False if there isn't enough room. In that case, nothing is added.</returns>
    public bool AddItem(string itemId, int count)
    {
        if (count > GetFreeSpace(ItemKind.Item, itemId))
            return false;

        switch (Currencies.GetCurrency(itemId))
        {
            case Currency.Stones:
                Resource.freeJewel += count;
                break;
            case Currency.PaidStones:
                Resource.payJewel += count;
                break;
            case Currency.Coins:
                Resource.ageageCoin += count;
                break;
            default:
                State.Items[itemId] = GetItemCount(itemId) + count;
                changedItems.Add(itemId);
                break;
        }

        return true;
    }

    /// <summary>Adds as many of the items as there's room for and discards the rest.</summary>
    public void AddUpToLimit(string itemId, int count)
    {
        int freeSpace = Math.Max(0, GetFreeSpace(ItemKind.Item, itemId));
        AddItem(itemId, Math.Clamp(count, 0, freeSpace));
    }

    /// <summary>Gives the player a reward, or puts it into the present box if there's no room for it.</summary>
    public void GiveReward(int itemType, string itemId, int count, string title, string message) =>
        GiveReward(new RewardSlot(itemType, itemId, count), title, message);

    /// <inheritdoc cref="GiveReward(int, string, int, string, string)"/>
    public void GiveReward(RewardSlot reward, string title, string message)
    {
        if (reward.Id == "" || reward.Count <= 0)
            return;
        if (TryReceive(reward.Type, reward.Id, reward.Count, reward.ConditionId))
            return;

        // Merge it, so that a player with a full card box can't fill the present box without limit.
        MergePresent(reward, title, message);
    }

    /// <summary>Adds a present. If there's already one with the same title and content, increases its count instead.</summary>
    public void MergePresent(RewardSlot reward, string title, string message)
    {
        PresentInfo? samePresent = State.Presents.Find(IsSame);
        if (samePresent == null)
        {
            AddPresent(reward, title, message);
            return;
        }

        samePresent.count += reward.Count;
        samePresent.receiveTime = World.Now;
        NewPresents.Add(samePresent);

        bool IsSame(PresentInfo present) => present.title == title && present.itemType == reward.Type
            && present.itemId == reward.Id && present.conditionId == reward.ConditionId;
    }

    /// <returns>False if there isn't enough room. In that case, nothing is added.</returns>
    /// <param name="conditionId">
    /// Id of the <see cref="MasterPresentCondition"/> with the level and luck of a card, or "" for an untrained card.
    /// </param>
    public bool TryReceive(int itemType, string itemId, int count, string conditionId = "")
    {
        // The Panels class adds music record panels when the stage is cleared.
        bool isAddedElsewhere = itemType == ItemKind.SoundPart;
        if (isAddedElsewhere)
            return true;
        if (itemType != ItemKind.Card)
            return AddItem(itemId, count);
        if (count > GetFreeSpace(itemType, itemId))
            return false;

        MasterPresentCondition? trained = Master.List.masterPresentCondition.Find(row => row.id == conditionId);
        for (int i = 0; i < count; i++)
        {
            CardInfo card = AddCard(itemId);
            card.level = trained?.card_level ?? 1;
            card.luckPoint = trained?.card_luck_point ?? 1;
        }

        return true;
    }

    public void AddPresent(RewardSlot reward, string title, string message)
    {
        var present = new PresentInfo
        {
            presentId = ++State.LastPresentId, itemType = reward.Type, itemId = reward.Id, count = reward.Count,
            title = title, message = message, conditionId = reward.ConditionId, receiveTime = World.Now,
        };
        State.Presents.Add(present);
        NewPresents.Add(present);
    }

    public CardInfo AddCard(string cardId)
    {
        var card = new CardInfo
        {
            uid = ++State.LastCardUid, cardId = cardId, level = 1, luckPoint = 1, attachedCardId = "",
            isNew = State.CardHistory.Contains(cardId) ? 0 : 1,
        };
        State.Cards.Add(card);
        NewCards.Add(card);
        AddToCardHistory(cardId);
        return card;
    }

    public void AddToCardHistory(string cardId)
    {
        if (!State.CardHistory.Contains(cardId))
            State.CardHistory.Add(cardId);
    }

    public CardInfo GetCard(long uid) =>
        State.Cards.Find(card => card.uid == uid) ?? throw new RequestException(SystemErrorCode.CARD_NOT_FOUND);

    /// <summary>Returns the table row of a card. Throws if the card is no longer in the tables.</summary>
    public MasterCard GetMasterCard(CardInfo card) => Master.FindCard(card.cardId) ?? throw new RequestException(SystemErrorCode.CARD_NOT_FOUND);

    public MasterRarity GetRarity(CardInfo card) => Master.GetRarity(GetMasterCard(card));

    /// <summary>
    /// Returns the player's cards with the given uids. Throws if the list is empty, too long or contains duplicates.
    /// </summary>
    public List<CardInfo> GetCards(List<long>? uids, int maxCount)
    {
        if (uids == null || uids.Count == 0 || uids.Count > maxCount || uids.Distinct().Count() != uids.Count)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        return [.. uids.Select(GetCard)];
    }

    /// <summary>Removes cards from the player and from all teams.</summary>
    public void RemoveCards(List<CardInfo> cards)
    {
        State.Cards.RemoveAll(cards.Contains);
        foreach (TeamInfo team in State.Teams)
            for (int i = 0; i < team.memberUids.Count; i++)
                if (cards.Exists(card => card.uid == team.memberUids[i]))
                    team.memberUids[i] = 0;
        UpdateLeader();
    }

    public bool IsInTeam(CardInfo card) => State.Teams.Exists(team => team.memberUids.Contains(card.uid));

    /// <summary>Updates the card that other players see, which is the leader of the main team.</summary>
    public void UpdateLeader() => Profile.leaderCardUid = State.Teams[Profile.teamId - 1].memberUids[0];

    /// <summary>Returns the cards of a team. Throws if the team isn't complete.</summary>
    public List<CardInfo> GetCompleteTeam(int teamId)
    {
        TeamInfo? team = State.Teams.Find(team => team.teamId == teamId);
        if (team == null || team.memberUids.Count != TeamRules.MemberCount || team.memberUids.Contains(0))
            throw new RequestException(SystemErrorCode.TEAM_MEMBER_EMPTY);
        return [.. team.memberUids.Select(GetCard)];
    }

    /// <summary>
    /// Returns how many more of an item or card the player has room for. Idols and material cards have separate boxes
    /// of the same size.
    /// </summary>
    public int GetFreeSpace(int itemType, string itemId) => itemType switch
    {
        ItemKind.Card => Master.FindCard(itemId) is { } card ? BoxSize - CountCards(card.IsIdol) : 0,
        ItemKind.SoundPart => int.MaxValue,
        _ => GetMaxItemCount(itemId) - GetItemCount(itemId),
    };

    int GetMaxItemCount(string itemId) => Master.FindItem(itemId) is { max_num: > 0 } item ? item.max_num : int.MaxValue;

    public bool IsBoxOverLimit => CountCards(areIdols: true) > BoxSize || CountCards(areIdols: false) > BoxSize;

    public int BoxSize => Profile.boxSize + Rank.cost;

    public void CountForMissions(MissionCondition condition, long amount = 1)
    {
        State.MissionCounters[condition] = State.MissionCounters.GetValueOrDefault(condition) + amount;
        State.DailyMissionCounters[condition] = State.DailyMissionCounters.GetValueOrDefault(condition) + amount;
    }

    int CountCards(bool areIdols) => State.Cards.Count(card => Master.FindCard(card.cardId) is { } master && master.IsIdol == areIdols);

    void StartNewDayIfDue()
    {
        if (!JapanTime.IsNewDay(State.LastUpdateDay, World.Today))
            return;

        State.LastUpdateDay = World.Today;
        State.DailyMissionCounters.Clear();
        State.GachaDrawsToday.Clear();
        State.VideoAdsToday = 0;
        State.Tower.LikedToday.Clear();
        State.ClaimedMissions.RemoveWhere(id => Master.FindMission(id) is { mission_type: MissionType.Daily });
    }
}
