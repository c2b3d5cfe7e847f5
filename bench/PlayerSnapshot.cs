using System.Text.Json.Nodes;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>All that the player of a save has, as its server keeps it.</summary>
sealed class PlayerSnapshot
{
    /// <summary>What the pack holds that is bought for money.</summary>
    const int StonesInPack = 6;

    /// <summary>Paid for, but not handed over yet: the next start does it.</summary>
    readonly int pendingPacks;

    /// <summary>A running game may use the save.</summary>
    public PlayerSnapshot(string save)
        : this(GetDatabasePath(save), []) { }

    PlayerSnapshot(string file, IReadOnlyList<Purchase> unfinished)
    {
        using var store = new PlayerStore(file);
        long player = store.LastUserId();
        if (player > Server.World.FirstUserId)
            throw new InvalidOperationException("There is a second account.");
        if (player != 0)
            State = RecordJson.Read<PlayerState>(store.Find(PlayerKey.UserId, player)!.State);
        pendingPacks = unfinished.Count(purchase => store.TryUseReceipt(purchase.Receipt));
    }

    public PlayerState State { get; } = new();

    public static string GetDatabasePath(string save) => Path.Combine(save, "server", "players.db");

    /// <summary>What a game that was ended has left. A copy is read, so that the next start finds all as it was.</summary>
    public static PlayerSnapshot Left(string save)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-left-").FullName;
        try
        {
            string file = GetDatabasePath(save), copy = Path.Combine(folder, "players.db");
            foreach (string part in (string[])["", "-wal"])
                if (File.Exists(file + part))
                    File.Copy(file + part, copy + part);
            Files.Use(save);
            return new PlayerSnapshot(copy, Device.Store.Unfinished);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>After a start: nothing may be gone, and nothing there twice.</summary>
    public void AssertSameAs(PlayerSnapshot before)
    {
        // The first login of a day brings its presents.
        if (State.LoginDay != before.State.LoginDay)
            return;
        PlayerState current = Copy(State);
        current.Resource.payJewel -= before.pendingPacks * StonesInPack;
        // On the way home the missions pay, each with a present.
        current.LastPresentId -= current.MissionsReceived.RemoveWhere(mission => !before.State.MissionsReceived.Contains(mission));
        current.Presents.RemoveAll(present => present.presentId > before.State.LastPresentId);
        if (before.State.Bingo.Id == "")
            current.Bingo = new BingoCard();
        JsonObject parts = GetStableParts(current), earlier = GetStableParts(before.State);
        string changes = string.Join('\n', GetChanged(parts, earlier).Select(name => $"{name} was {earlier[name]}\nand is {parts[name]}"));
        if (changes != "")
            throw new InvalidOperationException(changes);
    }

    public IEnumerable<string> GetChangesSince(PlayerSnapshot before) => GetChanged(GetStableParts(State), GetStableParts(before.State));

    static IEnumerable<string> GetChanged(JsonObject parts, JsonObject earlier) =>
        parts.Select(static part => part.Key).Where(name => !JsonNode.DeepEquals(parts[name], earlier[name]));

    /// <summary>Without what moves while a game only starts.</summary>
    static JsonObject GetStableParts(PlayerState player)
    {
        PlayerState state = Copy(player);
        state.Resource.stamina = 0;
        state.Resource.staminaRecoverAt = state.LoginAt = state.LastSeenCardUid = 0;
        state.NewLoginBonuses = [];
        state.MissionsTold = [];
        foreach (CardInfo card in state.Cards)
            card.isNew = 0;
        state.Stories.RemoveAll(static story => story.state == StoryState.New);
        // The others ask and accept when they like.
        state.Friends = state.Friends.Where(static other => other.Value.State is FriendState.Sent or FriendState.Friends)
            .ToDictionary(static other => other.Key, static _ => new Friendship());
        return JsonNode.Parse(RecordJson.Write(state))!.AsObject();
    }

    static PlayerState Copy(PlayerState state) => RecordJson.Read<PlayerState>(RecordJson.Write(state));
}
