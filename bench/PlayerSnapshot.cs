using System.Text.Json.Nodes;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Everything that a player owns, as stored by the server.</summary>
sealed class PlayerSnapshot
{
    /// <summary>Number of stones in the pack that the simulated player buys with real money.</summary>
    const int StonesInPack = 6;

    /// <summary>
    /// Number of stone packs that are paid for but not credited yet. The game credits them at the next start.
    /// </summary>
    readonly int pendingPackCount;

    /// <summary>Reads the current state of a save, which a running game may be using.</summary>
    public PlayerSnapshot(string save)
        : this(GetDatabasePath(save), []) { }

    PlayerSnapshot(string file, IReadOnlyList<Purchase> unfinishedPurchases)
    {
        using var store = new PlayerStore(file);
        long player = store.GetLastUserId();
        if (player > Server.World.FirstUserId)
            throw new InvalidOperationException("There is more than one account.");

        if (player != 0)
            State = RecordJson.Read<PlayerState>(store.Find(PlayerKey.UserId, player)!.State);
        pendingPackCount = unfinishedPurchases.Count(purchase => store.TryUseReceipt(purchase.Receipt));
    }

    public PlayerState State { get; } = new();

    public static string GetDatabasePath(string save) => Path.Combine(save, "server", "players.db");

    /// <summary>
    /// Reads the save of a game that was killed. Works on a copy, so that the next start finds the save unchanged.
    /// </summary>
    public static PlayerSnapshot ReadAfterKill(string save)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-left-").FullName;
        try
        {
            string file = GetDatabasePath(save), copy = Path.Combine(folder, "players.db");
            foreach (string suffix in (string[])["", "-wal"])
            {
                if (File.Exists(file + suffix))
                    File.Copy(file + suffix, copy + suffix);
            }

            // Unfinished purchases are in the save's preferences, so switch to its folder to read them.
            Files.UseFolder(save);
            IReadOnlyList<Purchase> unfinishedPurchases = Device.Store.UnfinishedPurchases;
            return new PlayerSnapshot(copy, unfinishedPurchases);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Checks after a restart that nothing was lost or credited twice.</summary>
    public void AssertSameAs(PlayerSnapshot before)
    {
        // Snapshots from different days can't be compared, because the first login of each day adds presents.
        if (State.LoginDay != before.State.LoginDay)
            return;

        PlayerState current = Copy(State);
        UndoExpectedChanges(current, before);
        JsonObject currentParts = GetComparableState(current), previousParts = GetComparableState(before.State);
        string[] changes = [.. GetChangedNames(currentParts, previousParts).Select(name => $"{name} was {previousParts[name]}\nand is {currentParts[name]}")];
        if (changes.Length > 0)
            throw new InvalidOperationException(string.Join('\n', changes));
    }

    /// <summary>Undoes what the game does between the restart and the home screen.</summary>
    static void UndoExpectedChanges(PlayerState current, PlayerSnapshot before)
    {
        int creditedStones = before.pendingPackCount * StonesInPack;
        current.Resource.payJewel -= creditedStones;

        const int PresentsPerMission = 1;
        int newMissions = current.ClaimedMissions.RemoveWhere(mission => !before.State.ClaimedMissions.Contains(mission));
        current.LastPresentId -= newMissions * PresentsPerMission;
        current.Presents.RemoveAll(present => present.presentId > before.State.LastPresentId);

        bool hadBingoCard = before.State.Bingo.Id != "";
        if (!hadBingoCard)
            current.Bingo = new BingoCard();
    }

    public IEnumerable<string> GetChangesSince(PlayerSnapshot before) =>
        GetChangedNames(GetComparableState(State), GetComparableState(before.State));

    static IEnumerable<string> GetChangedNames(JsonObject currentParts, JsonObject previousParts) =>
        currentParts.Select(static part => part.Key).Where(name => !JsonNode.DeepEquals(currentParts[name], previousParts[name]));

    /// <summary>Returns the state without values that change whenever the game starts.</summary>
    static JsonObject GetComparableState(PlayerState player)
    {
        PlayerState state = Copy(player);
        state.Resource.stamina = 0;
        state.Resource.staminaRecoverAt = 0;

        state.LoginAt = 0;
        state.LastSeenCardUid = 0;
        state.NewLoginBonuses = [];
        state.LastSentMissions = [];

        foreach (CardInfo card in state.Cards)
            card.isNew = 0;
        state.Stories.RemoveAll(static story => story.state == StoryState.New);

        // Bots send and accept friend requests at any time. Ignore received ones, and whether sent ones were accepted.
        var friendsAndInvited = state.Friends.Where(static other => other.Value.State is FriendState.Sent or FriendState.Friends);
        state.Friends = friendsAndInvited.ToDictionary(static other => other.Key, static _ => new Friendship());

        return JsonNode.Parse(RecordJson.Write(state))!.AsObject();
    }

    static PlayerState Copy(PlayerState state) => RecordJson.Read<PlayerState>(RecordJson.Write(state));
}
