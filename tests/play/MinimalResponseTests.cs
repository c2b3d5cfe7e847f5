using net;
using Velmira.Tests.Cards;
using Velmira.Tests.Protocol;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

/// <summary>
/// Tests that the game works if responses and master data contain only the required fields. Errors make a test fail.
/// </summary>
public sealed class MinimalResponseTests : IDisposable
{
    const string Past = "2018-01-01 00:00:00", Future = "2100-01-01 00:00:00";

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Fact]
    public void Vote_screen_lists_only_candidates_with_votes()
    {
        using var server = OpenVote(candidateWithVotes: "b", votes: 7);

        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonVote"));

        var entry = Assert.Single(VoteData.EntryList);
        Assert.Equal(("b", 7), (entry.Candidate.name, entry.VoteCount));
    }

    [Fact]
    public void Voting_with_an_empty_response_keeps_the_vote_count()
    {
        using var server = OpenVote(candidateWithVotes: "b", votes: 7);

        TapOneByOne("ButtonVote", "ButtonVote1", "Decide", "ResultRoot/Ok");

        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonVote"));
        Assert.Equal(7, Assert.Single(VoteData.EntryList).VoteCount);
    }

    [Fact]
    public void Tower_shop_purchase_with_an_empty_response_keeps_the_remaining_count()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new() { masterTowerShopItem = [new() { id = "free item", limit_count = 3 }] });
        TowerShopMain.SetList([new() { towerShopItemId = "free item" }]);
        Scenes.Load("TowerShop");

        TapOneByOne("ButtonExchange", "ConfirmRoot/Decide", "ResultRoot/Ok");

        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonExchange"));
        Assert.Equal("残り3個", SceneObject.Find<TowerShopRow>().Rest.Text);
    }

    [Fact]
    public void Login_bonus_works_without_image_and_voice()
    {
        using var server = TestDevice.LogIn(static _ => """{"time":1775000000,"loginBonus":[{"loginBonusId":"lgb_1_0001","loginCount":1}]}""");
        MasterTables.Load(new()
        {
            masterLoginBonus = [new() { id = "lgb_1_0001", bonus_count = 1, open_at = Past, close_at = Future, data_type = DataType.InUse }],
            masterLoginBonusReward = [new() { login_bonus_id = "lgb_1_0001", count = 1 }],
        });

        Scenes.Load("LoginBonus");

        device.Host.RunUntil(static () => StartupGame.CanTap("Button_OK"));
    }

    [Fact]
    public void Friend_screen_without_a_friend_list_shows_a_message()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new());

        Scenes.Load("FriendSelect");

        device.Host.RunUntil(static () => StartupGame.CanTap("Buttons/Ok"));
    }

    [Fact]
    public void Ornament_board_opens_again_without_progress_data()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new() { masterEventCollectionReward = [new() { id = "board", event_id = "event", image_path = "" }] });
        var board = Resources.Load<SceneObject>("Story/OrnamentBoard").Clone();

        OpenBoard();
        OpenBoard();

        // The board becomes active once it has received a response.
        void OpenBoard()
        {
            board.SetActive(false);
            board.Get<OrnamentCollection>().ShowOrnaments("event");
            device.Host.RunUntil(() => board.Active);
        }
    }

    [Fact]
    public void Tower_works_without_names_for_the_actions_of_its_residents()
    {
        using var server = TestDevice.LogIn(static _ => """{"characterStatus":[{"characterId":"chr_0001"},{"characterId":"chr_0002"}]}""");
        MasterTables.Load(new() { masterTowerActionLottery = [new() { action_type = 1, weight = 1 }, new() { action_type = 2, weight = 1 }] });
        // The tower plays the voices of the team, so the player needs a team.
        CardWorld.SetCards(["crd_01_0001"], [1]);

        Scenes.Load("TowerMain");
        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));

        // An action without a name must not cause errors. In 20 seconds, the residents perform several.
        device.Host.RunFrames(20 * 60);
    }

    [Theory]
    [InlineData("Gallery")]
    [InlineData("SoundCollection")]
    public void Picture_or_record_without_a_panel_list_is_hidden(string scene)
    {
        MasterTables.Load(new()
        {
            masterGallery = [new() { id = "gal_1_01", name = "", image_path = "", data_type = DataType.InUse }],
            masterSoundCollection = [new() { id = "snd", name = "", image_path = "", data_type = DataType.InUse, level = 1 }],
        });
        UserPrefs.Instance.WebSetGalleryInfo([new() { galleryId = "gal_1_01" }]);
        UserPrefs.Instance.WebSetSoundCollectionInfo([new() { soundCollectionId = "snd" }]);

        Scenes.Load(scene);
        device.Host.RunUntil(static () => StartupGame.CanTap("ThumbnailBase") && !kx_uo.IsFade());
        device.Host.RunFrames(2);
        device.Host.Tap("ThumbnailBase");

        var album = SceneObject.Find<PanelAlbum>();
        Assert.True(album.ArtBoad.IsShown);
        Assert.Equal("？？？", album.Title_Label.Text);
        Assert.False(album.Art.Get<Collider>().Enabled, "The hidden picture or record can be tapped.");
    }

    /// <summary>Taps each button as soon as it can be tapped.</summary>
    void TapOneByOne(params string[] buttons)
    {
        foreach (string button in buttons)
        {
            device.Host.RunUntil(() => StartupGame.CanTap(button));
            device.Host.Tap(button);
        }
    }

    /// <summary>Opens a vote between the candidates "a" and "b". All other responses are empty.</summary>
    static TestWebServer OpenVote(string candidateWithVotes, int votes)
    {
        var server = TestDevice.LogIn(path => path.EndsWith("vote/status", StringComparison.Ordinal)
            ? $$"""{"candidateStatus":[{"voteId":"vote","candidateId":"{{candidateWithVotes}}","totalCount":{{votes}}}]}""" : "{}");
        MasterTables.Load(new()
        {
            masterVote = [new() { id = "vote", announce_at = Past, open_at = Past, hide_at = Future, close_at = Future, end_at = Future, cost_item_id = "ticket" }],
            masterVoteCandidate = [.. ((string[])["a", "b"]).Select(static id => new MasterVoteCandidate { id = id, vote_id = "vote", name = id })],
        });
        UserPrefs.Instance.User.ItemInfo = [new("ticket", 3)];
        Scenes.Load("Vote");
        return server;
    }
}
