using net;
using Velmira.Tests.Cards;
using Velmira.Tests.Protocol;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

/// <summary>Tests that the game works if responses contain only the required fields.</summary>
public sealed class MinimalResponseTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Fact]
    public void Only_candidates_with_a_count_are_listed_and_votes_need_confirmation()
    {
        using var server = TestDevice.LogIn(static path => path.EndsWith("vote/status", StringComparison.Ordinal)
            ? """{"candidateStatus":[{"voteId":"vote","candidateId":"b","totalCount":7}]}""" : "{}");
        const string Past = "2018-01-01 00:00:00", Future = "2100-01-01 00:00:00";
        MasterTables.Load(new()
        {
            masterVote = [new() { id = "vote", announce_at = Past, open_at = Past, hide_at = Future, close_at = Future, end_at = Future, cost_item_id = "ticket" }],
            masterVoteCandidate = [.. ((string[])["a", "b"]).Select(static id => new MasterVoteCandidate { id = id, vote_id = "vote", name = id })],
        });
        UserPrefs.Instance.User.ItemInfo = [new("ticket", 3)];
        Scenes.Load("Vote");
        foreach (string button in (string[])["ButtonVote", "ButtonVote1", "Decide", "ResultRoot/Ok"])
        {
            device.Host.RunUntil(() => StartupGame.CanTap(button));
            device.Host.Tap(button);
        }

        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonVote"));
        var entry = Assert.Single(VoteData.EntryList);
        Assert.Equal(("b", 7), (entry.Candidate.name, entry.VoteCount));
    }

    [Fact]
    public void A_login_bonus_works_without_image_and_voice()
    {
        using var server = TestDevice.LogIn(static _ => """{"time":1775000000,"loginBonus":[{"loginBonusId":"lgb_1_0001","loginCount":1}]}""");
        MasterTables.Load(new()
        {
            masterLoginBonus =
            [
                new() { id = "lgb_1_0001", bonus_count = 1, open_at = "2018-01-01 00:00:00", close_at = "2100-01-01 00:00:00", data_type = DataType.InUse },
            ],
            masterLoginBonusReward = [new() { login_bonus_id = "lgb_1_0001", count = 1 }],
        });
        Scenes.Load("LoginBonus");
        device.Host.RunUntil(static () => StartupGame.CanTap("Button_OK"));
    }

    [Fact]
    public void The_friend_screen_works_without_a_friend_list()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new());
        Scenes.Load("FriendSelect");
        device.Host.RunUntil(static () => StartupGame.CanTap("Buttons/Ok"));
    }

    [Fact]
    public void The_ornament_board_works_without_progress_data()
    {
        using var server = TestDevice.LogIn(static _ => "{}");
        MasterTables.Load(new() { masterEventCollectionReward = [new() { id = "board", event_id = "event", image_path = "" }] });
        var board = Resources.Load<SceneObject>("Story/OrnamentBoard").Clone();
        for (int visit = 0; visit < 2; visit++)
        {
            board.SetActive(false);
            board.Get<OrnamentCollection>().ShowOrnaments("event");
            device.Host.RunUntil(() => board.Active);
        }
    }

    [Fact]
    public void The_tower_works_without_action_names()
    {
        using var server = TestDevice.LogIn(static _ => """{"characterStatus":[{"characterId":"chr_0001"},{"characterId":"chr_0002"}]}""");
        MasterTables.Load(new() { masterTowerActionLottery = [new() { action_type = 1, weight = 1 }, new() { action_type = 2, weight = 1 }] });
        CardWorld.SetCards(["crd_01_0001"], [1]);
        Scenes.Load("TowerMain");
        device.Host.RunUntil(static () => StartupGame.CanTap("ButtonYagiShop"));
        device.Host.RunFrames(20 * 60);
    }

    [Theory]
    [InlineData("Gallery")]
    [InlineData("SoundCollection")]
    public void Panel_screens_work_without_panel_lists(string scene)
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
        Assert.False(album.Art.Get<Collider>().Enabled);
    }
}
