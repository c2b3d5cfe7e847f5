using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Collections;

/// <summary>Tests the pictures and music records, which consist of panels that the player wins in stages.</summary>
public sealed class PanelTests : ExistingPlayerTests
{
    const string Stage = "stg_01_0001", Picture = "gal_1_01", Record = "snd_001_1";

    [Fact]
    public void Completed_picture_and_record_give_their_reward_once()
    {
        for (int plays = 0; !IsComplete(Picture) || !IsComplete(Record); plays++)
        {
            Assert.InRange(plays, 0, 400);
            ResponseStoryPuzzleResult result = Play();
            // If the player wins a panel of a music record, the result also contains that music record.
            Assert.Equal(result.rewards.Count(reward => reward.itemType == ItemKind.SoundPart), result.soundCollections.Count);
            int minPictures = plays == 0 ? 1 : 0;
            Assert.InRange(result.galleries.Count, minPictures, 1);
        }

        StartAtHome();

        Open("Gallery");
        CloseRewards();
        TapThumbnail<GalleryMain>(Picture);
        Assert.DoesNotContain(SceneObject.Find<GalleryMain>().ClosePanel, cover => cover.Self.Active);

        // A double tap opens the enlarged picture without closing it again.
        game.Tap("HoriButton");
        game.Host.TapAt(Input.MousePosition);
        Assert.True(game.Host.Get("HoriRoot").Active);
        game.Host.RunFrames(20);
        game.Host.TapAt(new(320, 500));
        Assert.False(game.Host.Get("HoriRoot").Active);

        // A picture stays hidden until the player has won one of its panels.
        game.Tap("ButtonBack");
        TapThumbnail<GalleryMain>("gal_1_06");
        Assert.Null(SceneObject.Find<GalleryMain>().Art.Texture);

        Open("SoundCollection");
        CloseRewards();

        // Requesting the reward again succeeds, but gives no second present.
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
        StartAtHome();
        Open("SoundCollection");
        var screen = SceneObject.Find<SoundCollectionMain>();
        var music = kx_uo.GetSound().Bgm;
        var song = screen.Get<AudioSource>();
        TapThumbnail<SoundCollectionMain>(record);
        float startX = screen.Slider.Self.Position.X;
        game.Tap(button);
        game.Host.RunUntil(() => song.IsPlaying);
        float pauseTime = music.Time;
        game.Host.RunFrames(300);
        Assert.Equal(5, song.Time, 0.1f);
        float playedFraction = song.Time / song.Clip.Length;
        float sliderRange = screen.Bar.Width - screen.Slider.Width;
        Assert.Equal(playedFraction * sliderRange, screen.Slider.Self.Position.X - startX, 0.5f);
        Assert.Equal(pauseTime, music.Time);
        Assert.True(Device.KeepAwake);

        game.Tap("ButtonBack");
        game.Host.RunFrames(60);
        Assert.False(song.IsPlaying);
        Assert.True(music.IsPlaying);
        Assert.False(Device.KeepAwake);
        Assert.Equal(pauseTime + 1, music.Time, 0.2f);

        TapThumbnail<SoundCollectionMain>(record);
        game.Tap(button);
        game.Host.RunUntil(() => song.IsPlaying);
        game.Host.Tap("ButtonBack");
        // Leave while the background music is still fading in.
        game.Host.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
        game.Host.RunFrames(60);
        Assert.Equal(StartupGame.User.BGMVolume / 5f, kx_uo.GetSound().Bgm.Volume);
    }

    [Fact]
    public void Leaving_a_record_stops_its_song()
    {
        game.Server.ChangeState(player, state => state.SoundCollections.Add(CreateCompleteRecord(Record)));
        StartAtHome();
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(Record);
        var song = SceneObject.Find<SoundCollectionMain>().Get<AudioSource>();
        game.Tap("PlayButton");
        game.Host.RunUntil(() => song.IsPlaying);
        game.Tap("Next");
        Assert.False(song.IsPlaying);
        Assert.False(Device.KeepAwake);
        game.Tap("Pre");
        game.Tap("PlayButton");
        game.Host.RunUntil(() => song.IsPlaying);
        game.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
        Assert.False(Device.KeepAwake);
    }

    [Fact]
    public void Arrows_switch_between_the_levels_of_a_record()
    {
        StartAtHome();
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(Record);
        game.Tap("Next");
        Assert.Equal("snd_001_2", GetShownRecord());
        game.Tap("Pre");
        Assert.Equal(Record, GetShownRecord());

        static string GetShownRecord()
        {
            string number = SceneObject.Find<SoundCollectionMain>().ID_Label.Text;
            return WebMasterData.Instance.Master.masterSoundCollection.Find(row => ((IPanelArt)row).Number == number)!.id;
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void New_panel_opens_after_the_stage(bool isLast)
    {
        int openedPanels = isLast ? IPanels.PanelsPerPicture - 1 : 4;
        int[] panelStates = new int[IPanels.PanelsPerPicture];
        Array.Fill(panelStates, (int)PanelState.Opened, 0, openedPanels);
        panelStates[openedPanels] = (int)PanelState.New;
        game.Server.ChangeState(player, state => state.Galleries.Add(new GalleryInfo
        {
            galleryId = Picture, states = [.. Enumerable.Range(0, openedPanels + 1)], partsStates = [.. panelStates],
        }));
        game.Start();
        game.TapUntilScene("Title");
        OpenPanelMain.GalleryID = Picture;
        NullScene.MoveNextRootScene("OpenPanel");
        game.WaitForScene("OpenPanel");
        if (isLast)
        {
            game.Host.RunUntil(() => game.Host.Get("CompleteEffect").Active);
            game.Host.RunFrames(160);
            game.Host.TapAt(new(320, 500));
            game.Tap("ButtonOk");
        }

        game.Tap("NextButton");
        game.WaitForScene("StorySelect");
        var expectedState = isLast ? PanelsState.Got : PanelsState.Collecting;
        Assert.Equal(expectedState, (PanelsState)game.Server.GetState(player).Galleries[0].galleryState);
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
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = 900_000, endState = EndState.Finished, rewards = [],
        });
    }

    static SoundCollectionInfo CreateCompleteRecord(string id) => new()
    {
        soundCollectionId = id, soundCollectionState = (int)PanelsState.Got, states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)],
        partsStates = [.. Enumerable.Repeat((int)PanelState.Opened, IPanels.PanelsPerRecord)],
    };

    /// <summary>Whether the player has all panels of a picture or music record.</summary>
    bool IsComplete(string id)
    {
        var state = game.Server.GetState(player);
        return state.Galleries.Concat<IPanels>(state.SoundCollections).Any(panels => panels.Id == id && panels.IsFull);
    }

    void StartAtHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }

    /// <summary>Closes the dialogs for all rewards.</summary>
    void CloseRewards()
    {
        game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active);
        while (game.Host.Get("CompleteRoot").Active)
        {
            Assert.Contains("プレゼントボックスに", game.Host.Text("ItemGetMessage"));
            game.Tap("ButtonOk");
            game.Host.RunFrames(2);
        }
    }

    void TapThumbnail<T>(string id) where T : PanelAlbum
    {
        var thumbnails = SceneObject.Find<T>().ThumbnailGrid.Self;
        game.Host.RunFrames(30);
        game.Host.Tap(thumbnails.Children.First(frame => frame.Get<PanelFrame>().ShownArt.Id == id));
    }
}
