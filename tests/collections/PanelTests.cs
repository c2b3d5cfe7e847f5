using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Collections;

/// <summary>Tests the pictures and records, which consist of panels that the player wins in stages.</summary>
public sealed class PanelTests : ExistingPlayerTests
{
    const string Stage = "stg_01_0001", Picture = "gal_1_01", Record = "snd_001_1";

    [Fact]
    public void Completed_picture_and_record_give_their_reward_once()
    {
        for (int plays = 0; !IsComplete(FindPanels(Picture)) || !IsComplete(FindPanels(Record)); plays++)
        {
            Assert.InRange(plays, 0, 400);
            ResponseStoryPuzzleResult result = Play();
            // Each record panel comes from a reward box. A stage gives panels for at most one picture.
            Assert.Equal(result.rewards.Count(reward => reward.itemType == 6), result.soundCollections.Count);
            Assert.InRange(result.galleries.Count, plays == 0 ? 1 : 0, 1);
        }
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");

        Open("Gallery");
        CloseRewards();
        TapThumbnail<GalleryMain>(Picture);
        Assert.DoesNotContain(SceneObject.Find<GalleryMain>().ClosePanel, cover => cover.Self.Active);
        game.Tap("HoriButton");
        game.Host.TapAt(Input.Mouse);
        Assert.True(game.Host.Get("HoriRoot").Active, "A double tap closes what it opens.");
        game.Host.Frames(20);
        game.Host.TapAt(new(320, 500));
        Assert.False(game.Host.Get("HoriRoot").Active);
        game.Tap("ButtonBack");
        TapThumbnail<GalleryMain>("gal_1_06");
        Assert.Null(SceneObject.Find<GalleryMain>().Art.Texture);

        Open("SoundCollection");
        CloseRewards();
        player.LogIn();
        Assert.Equal(0, player.PostForStatus(new RequestSoundCollectionReceiveReward { soundCollectionId = Record }));
        Assert.Single(game.Server.GetState(player).Presents, present => present.title == "はじめてのけいこ場");
        Assert.Single(game.Server.GetState(player).Presents, present => present.title == "きらきらカウント");
    }

    [Theory]
    [InlineData(Record, "PlayButton")]
    [InlineData("snd_001_3", "RhythmButton")]
    public void Seek_bar_follows_the_song_and_menu_music_resumes_afterwards(string record, string button)
    {
        game.Server.ChangeState(player, state => state.SoundCollections.Add(CreateCompleteRecord(record)));
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Open("SoundCollection");
        var screen = SceneObject.Find<SoundCollectionMain>();
        var music = kx_uo.GetSound().Bgm;
        var song = screen.Get<AudioSource>();
        TapThumbnail<SoundCollectionMain>(record);
        float left = screen.Slider.Self.Position.X;
        game.Tap(button);
        game.Host.Until(() => song.IsPlaying);
        float before = music.Time;
        game.Host.Frames(300);
        Assert.Equal(5, song.Time, 0.1f);
        Assert.Equal(song.Time / song.Clip.Length * (screen.Bar.Width - screen.Slider.Width), screen.Slider.Self.Position.X - left, 0.5f);
        Assert.Equal(before, music.Time);
        Assert.True(Device.KeepAwake);

        game.Tap("ButtonBack");
        game.Host.Frames(60);
        Assert.False(song.IsPlaying);
        Assert.True(music.IsPlaying);
        Assert.False(Device.KeepAwake);
        Assert.Equal(before + 1, music.Time, 0.2f);

        TapThumbnail<SoundCollectionMain>(record);
        game.Tap(button);
        game.Host.Until(() => song.IsPlaying);
        game.Host.Tap("ButtonBack");
        // Leave while the background music is still fading in.
        game.Host.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
        game.Host.Frames(60);
        Assert.Equal(StartupGame.User.BGMVolume / 5f, kx_uo.GetSound().Bgm.Volume);
    }

    [Fact]
    public void Leaving_a_record_stops_its_song()
    {
        game.Server.ChangeState(player, state => state.SoundCollections.Add(CreateCompleteRecord(Record)));
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(Record);
        var song = SceneObject.Find<SoundCollectionMain>().Get<AudioSource>();
        game.Tap("PlayButton");
        game.Host.Until(() => song.IsPlaying);
        game.Tap("Next");
        Assert.False(song.IsPlaying);
        Assert.False(Device.KeepAwake);
        game.Tap("Pre");
        game.Tap("PlayButton");
        game.Host.Until(() => song.IsPlaying);
        game.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
        Assert.False(Device.KeepAwake);
    }

    [Fact]
    public void Arrows_switch_between_the_levels_of_a_record()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(Record);
        Assert.Equal(["snd_001_2", Record], new[] { "Next", "Pre" }.Select(arrow =>
        {
            game.Tap(arrow);
            string number = SceneObject.Find<SoundCollectionMain>().ID_Label.Text;
            return WebMasterData.Instance.Master.masterSoundCollection.Find(row => ((IPanelArt)row).Number == number)!.id;
        }));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void New_panel_opens_after_the_stage(bool last)
    {
        int panelCount = last ? 8 : 4;
        game.Server.ChangeState(player, state => state.Galleries.Add(new GalleryInfo
        {
            galleryId = Picture, states = [.. Enumerable.Range(0, panelCount + 1)], partsStates = [.. Enumerable.Range(0, 9).Select(i => i < panelCount ? 2 : i == panelCount ? 1 : 0)],
        }));
        game.Start();
        game.TapUntilScene("Title");
        OpenPanelMain.GalleryID = Picture;
        NullScene.MoveNextRootScene("OpenPanel");
        game.WaitForScene("OpenPanel");
        if (last)
        {
            game.Host.Until(() => game.Host.Get("CompleteEffect").Active);
            game.Host.Frames(160);
            game.Host.TapAt(new(320, 500));
            game.Tap("ButtonOk");
        }
        game.Tap("NextButton");
        game.WaitForScene("StorySelect");
        Assert.Equal(last ? 2 : 0, game.Server.GetState(player).Galleries[0].galleryState);
    }

    /// <summary>The screen must not get stuck if there is nothing to open.</summary>
    [Theory]
    [InlineData("OpenPanel", "gal_1_99")]
    [InlineData("OpenSoundPanel", Record)]
    public void Opening_without_a_new_panel_continues_to_the_story(string scene, string id)
    {
        game.Start();
        game.TapUntilScene("Title");
        OpenPanelMain.GalleryID = OpenSoundPanelMain.GalleryID = id;
        NullScene.MoveNextRootScene(scene);
        game.WaitForScene("StorySelect");
    }

    ResponseStoryPuzzleResult Play()
    {
        game.Server.ChangeState(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = Stage, skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = start.gameId, likePoint = 900_000, endState = 1, rewards = [] });
    }

    static SoundCollectionInfo CreateCompleteRecord(string id) => new()
    {
        soundCollectionId = id, soundCollectionState = 2, states = [.. Enumerable.Range(0, 16)], partsStates = [.. Enumerable.Repeat(2, 16)],
    };

    IPanels? FindPanels(string id)
    {
        var state = game.Server.GetState(player);
        return state.Galleries.Concat<IPanels>(state.SoundCollections).FirstOrDefault(panels => panels.Id == id);
    }

    static bool IsComplete(IPanels? panels) => panels is { IsFull: true };

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }

    /// <summary>Closes the dialogs for all rewards.</summary>
    void CloseRewards()
    {
        game.Host.Until(() => game.Host.Get("CompleteRoot").Active);
        while (game.Host.Get("CompleteRoot").Active)
        {
            Assert.Contains("プレゼントボックスに", game.Host.Text("ItemGetMessage"));
            game.Tap("ButtonOk");
            game.Host.Frames(2);
        }
    }

    void TapThumbnail<T>(string id) where T : PanelAlbum
    {
        var list = SceneObject.Find<T>().ThumbnailGrid.Self;
        game.Host.Frames(30);
        game.Host.Tap(list.Children.First(frame => frame.Get<PanelFrame>().ShownArt.Id == id));
    }
}
