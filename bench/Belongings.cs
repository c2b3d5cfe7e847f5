using System.Text.Json.Nodes;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>All that the player of a save has, as its server keeps it.</summary>
sealed class Belongings
{
    /// <summary>What the pack holds that is bought for money.</summary>
    const int JewelsInPack = 6;

    /// <summary>Paid for, but not handed over yet: the next start does it.</summary>
    readonly int packsOwed;

    /// <summary>A running game may use the save.</summary>
    public Belongings(string save)
        : this(FileOf(save), []) { }

    Belongings(string file, IReadOnlyList<Purchase> unfinished)
    {
        using var store = new PlayerStore(file);
        long player = store.LastUserId();
        if (player > Server.World.FirstUserId)
            throw new InvalidOperationException("There is a second account.");
        if (player != 0)
            State = RecordJson.Read<PlayerState>(store.Find(PlayerKey.UserId, player)!.State);
        packsOwed = unfinished.Count(purchase => store.TryUseReceipt(purchase.Receipt));
    }

    public PlayerState State { get; } = new();

    public static string FileOf(string save) => Path.Combine(save, "server", "players.db");

    /// <summary>What a game that was ended has left. A copy is read, so that the next start finds all as it was.</summary>
    public static Belongings Left(string save)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-left-").FullName;
        try
        {
            string file = FileOf(save), copy = Path.Combine(folder, "players.db");
            foreach (string part in (string[])["", "-wal"])
                if (File.Exists(file + part))
                    File.Copy(file + part, copy + part);
            Files.Use(save);
            return new Belongings(copy, Device.Store.Unfinished);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>After a start: nothing may be gone, and nothing there twice.</summary>
    public void CheckAgainst(Belongings before)
    {
        // The first login of a day brings its presents.
        if (State.LoginDay != before.State.LoginDay)
            return;
        PlayerState now = Copy(State);
        now.Resource.payJewel -= before.packsOwed * JewelsInPack;
        // On the way home the missions pay, each with a present.
        now.LastPresentId -= now.MissionsReceived.RemoveWhere(mission => !before.State.MissionsReceived.Contains(mission));
        now.Presents.RemoveAll(present => present.presentId > before.State.LastPresentId);
        if (before.State.Bingo.Id == "")
            now.Bingo = new BingoCard();
        JsonObject parts = Parts(now), earlier = Parts(before.State);
        string changes = string.Join('\n', Changed(parts, earlier).Select(name => $"{name} was {earlier[name]}\nand is {parts[name]}"));
        if (changes != "")
            throw new InvalidOperationException(changes);
    }

    public IEnumerable<string> ChangesSince(Belongings before) => Changed(Parts(State), Parts(before.State));

    static IEnumerable<string> Changed(JsonObject parts, JsonObject earlier) =>
        parts.Select(static part => part.Key).Where(name => !JsonNode.DeepEquals(parts[name], earlier[name]));

    /// <summary>Without what moves while a game only starts.</summary>
    static JsonObject Parts(PlayerState player)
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
