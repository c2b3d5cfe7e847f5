using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Collections;

/// <summary>Pictures and records, from the stage that gives a panel to the reward for the last one.</summary>
public sealed class PanelTests : KnownPlayerTests
{
    const string Stage = "stg_01_0001", Picture = "gal_1_01", Record = "snd_001_1";

    [Fact]
    public void A_picture_and_a_record_are_won_by_playing_and_bring_their_reward_once()
    {
        for (int plays = 0; !IsFull(Held(Picture)) || !IsFull(Held(Record)); plays++)
        {
            Assert.InRange(plays, 0, 400);
            ResponseStoryPuzzleResult result = Play();
            // The game opens the panels of a record that lay in a box, and of one picture.
            Assert.Equal(result.rewards.Count(reward => reward.itemType == 6), result.soundCollections.Count);
            Assert.InRange(result.galleries.Count, plays == 0 ? 1 : 0, 1);
        }
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");

        Open("Gallery");
        CloseRewards();
        TapFrame<GalleryMain>(Picture);
        Assert.DoesNotContain(SceneObject.Find<GalleryMain>().ClosePanel, cover => cover.Self.Active);
        world.Tap("HoriButton");
        world.Host.TapAt(Input.Mouse);
        Assert.True(world.Host.Get("HoriRoot").Active, "A double tap closes what it opens.");
        world.Host.Frames(20);
        world.Host.TapAt(new(320, 500));
        Assert.False(world.Host.Get("HoriRoot").Active);
        world.Tap("ButtonBack");
        TapFrame<GalleryMain>("gal_1_06");
        Assert.Null(SceneObject.Find<GalleryMain>().Art.Texture);

        Open("SoundCollection");
        CloseRewards();
        player.Login();
        Assert.Equal(0, player.Refused(new RequestSoundCollectionReceiveReward { soundCollectionId = Record }));
        Assert.Single(world.Server.GetState(player).Presents, present => present.title == "はじめてのけいこ場");
        Assert.Single(world.Server.GetState(player).Presents, present => present.title == "きらきらカウント");
    }

    [Theory]
    [InlineData(Record, "PlayButton")]
    [InlineData("snd_001_3", "RhythmButton")]
    public void The_knob_stands_where_the_song_is_and_the_games_music_goes_on_where_it_was(string record, string button)
    {
        world.Server.Change(player, state => state.SoundCollections.Add(FullRecord(record)));
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        Open("SoundCollection");
        var screen = SceneObject.Find<SoundCollectionMain>();
        var music = kx_uo.GetSound().Bgm;
        var song = screen.Get<AudioSource>();
        TapFrame<SoundCollectionMain>(record);
        float left = screen.Slider.Self.Position.X;
        world.Tap(button);
        world.Host.Until(() => song.IsPlaying);
        float before = music.Time;
        world.Host.Frames(300);
        Assert.Equal(5, song.Time, 0.1f);
        Assert.Equal(song.Time / song.Clip.Length * (screen.Bar.Width - screen.Slider.Width), screen.Slider.Self.Position.X - left, 0.5f);
        Assert.Equal((before, true), (music.Time, Device.KeepAwake));

        world.Tap("ButtonBack");
        world.Host.Frames(60);
        Assert.Equal((false, true, false), (song.IsPlaying, music.IsPlaying, Device.KeepAwake));
        Assert.Equal(before + 1, music.Time, 0.2f);

        TapFrame<SoundCollectionMain>(record);
        world.Tap(button);
        world.Host.Until(() => song.IsPlaying);
        world.Host.Tap("ButtonBack");
        // The music is only just coming back.
        world.Host.Tap("Frame/Buttons/Gacha");
        world.See("GachaMenu");
        world.Host.Frames(60);
        Assert.Equal(StartWorld.User.BGMVolume / 5f, kx_uo.GetSound().Bgm.Volume);
    }

    [Fact]
    public void A_song_ends_when_the_player_goes_on_to_another_record_or_screen()
    {
        world.Server.Change(player, state => state.SoundCollections.Add(FullRecord(Record)));
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        Open("SoundCollection");
        TapFrame<SoundCollectionMain>(Record);
        var song = SceneObject.Find<SoundCollectionMain>().Get<AudioSource>();
        world.Tap("PlayButton");
        world.Host.Until(() => song.IsPlaying);
        world.Tap("Next");
        Assert.Equal((false, false), (song.IsPlaying, Device.KeepAwake));
        world.Tap("Pre");
        world.Tap("PlayButton");
        world.Host.Until(() => song.IsPlaying);
        world.Tap("Frame/Buttons/Gacha");
        world.See("GachaMenu");
        Assert.False(Device.KeepAwake);
    }

    [Fact]
    public void Arrows_lead_to_the_next_level_of_a_record_and_back()
    {
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        Open("SoundCollection");
        TapFrame<SoundCollectionMain>(Record);
        Assert.Equal(["snd_001_2", Record], new[] { "Next", "Pre" }.Select(arrow =>
        {
            world.Tap(arrow);
            string number = SceneObject.Find<SoundCollectionMain>().ID_Label.Text;
            return WebMasterData.Instance.Master.masterSoundCollection.Find(row => ((IPanelArt)row).Number == number)!.id;
        }));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_was_won_opens_after_the_stage(bool last)
    {
        int held = last ? 8 : 4;
        world.Server.Change(player, state => state.Galleries.Add(new GalleryInfo
        {
            galleryId = Picture, states = [.. Enumerable.Range(0, held + 1)], partsStates = [.. Enumerable.Range(0, 9).Select(i => i < held ? 2 : i == held ? 1 : 0)],
        }));
        world.Start();
        world.TouchTo("Title");
        OpenPanelMain.GalleryID = Picture;
        NullScene.MoveNextRootScene("OpenPanel");
        world.See("OpenPanel");
        if (last)
        {
            world.Host.Until(() => world.Host.Get("CompleteEffect").Active);
            world.Host.Frames(160);
            world.Host.TapAt(new(320, 500));
            world.Tap("ButtonOk");
        }
        world.Tap("NextButton");
        world.See("StorySelect");
        Assert.Equal(last ? 2 : 0, world.Server.GetState(player).Galleries[0].galleryState);
    }

    /// <summary>Nothing won, an unknown record, or a picture whose only new panel was never covered: no dead end.</summary>
    [Theory]
    [InlineData("OpenPanel", "gal_1_99")]
    [InlineData("OpenSoundPanel", Record)]
    public void Without_a_panel_the_way_goes_on(string scene, string id)
    {
        world.Start();
        world.TouchTo("Title");
        OpenPanelMain.GalleryID = OpenSoundPanelMain.GalleryID = id;
        NullScene.MoveNextRootScene(scene);
        world.See("StorySelect");
    }

    ResponseStoryPuzzleResult Play()
    {
        world.Server.Change(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = Stage, skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId, likePoint = 900_000, endState = 1, rewards = [] });
    }

    static SoundCollectionInfo FullRecord(string id) => new()
    {
        soundCollectionId = id, soundCollectionState = 2, states = [.. Enumerable.Range(0, 16)], partsStates = [.. Enumerable.Repeat(2, 16)],
    };

    IPanels? Held(string id)
    {
        var state = world.Server.GetState(player);
        return state.Galleries.Concat<IPanels>(state.SoundCollections).FirstOrDefault(panels => panels.Id == id);
    }

    static bool IsFull(IPanels? panels) => panels is { IsFull: true };

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        world.See(scene);
    }

    /// <summary>Reads the words about all rewards.</summary>
    void CloseRewards()
    {
        world.Host.Until(() => world.Host.Get("CompleteRoot").Active);
        while (world.Host.Get("CompleteRoot").Active)
        {
            Assert.Contains("プレゼントボックスに", world.Host.Text("ItemGetMessage"));
            world.Tap("ButtonOk");
            world.Host.Frames(2);
        }
    }

    void TapFrame<T>(string id) where T : PanelAlbum
    {
        var list = SceneObject.Find<T>().ThumbnailGrid.Self;
        world.Host.Frames(30);
        world.Host.Tap(list.Children.First(frame => frame.Get<PanelFrame>().Shown.Id == id));
    }
}
