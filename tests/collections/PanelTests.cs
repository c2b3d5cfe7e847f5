using System.Numerics;
using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Collections;

/// <summary>Tests the pictures and music records, which consist of panels that the player wins in stages.</summary>
public sealed class PanelTests : ExistingPlayerTests
{
    const string Picture = "gal_1_01", PictureName = "はじめてのけいこ場";

    /// <summary>The first level of a song. The player can listen to it.</summary>
    const string Record = "snd_001_1", RecordName = "きらきらカウント", PlayButton = "PlayButton";

    /// <summary>The last level of the same song. The player can also tap to its rhythm.</summary>
    const string RhythmRecord = "snd_001_3", RhythmButton = "RhythmButton";

    /// <summary>More than enough plays to win every panel, although the panels are random.</summary>
    const int MaxPlays = 400;

    const int OneSecond = 60;

    static Vector2 ScreenMiddle => new(Screen.Width / 2f, Screen.Height / 2f);

    [Fact]
    public void First_clear_always_gives_a_panel_of_a_picture()
    {
        ResponseStoryPuzzleResult result = ClearStage();

        Assert.Single(result.galleries);
    }

    [Fact]
    public void Clearing_a_stage_repeatedly_completes_its_picture_and_record_panel_by_panel()
    {
        for (int plays = 0; !IsComplete(Picture) || !IsComplete(Record); plays++)
        {
            Assert.True(plays < MaxPlays, $"The picture or record is still incomplete after {MaxPlays} plays.");
            ResponseStoryPuzzleResult result = ClearStage();
            Assert.InRange(result.galleries.Count + result.soundCollections.Count, 0, 1);
        }
    }

    [Fact]
    public void Won_panel_of_a_record_is_also_listed_in_the_rewards()
    {
        ResponseStoryPuzzleResult result = ClearStage();
        for (int plays = 1; result.soundCollections.Count == 0; plays++)
        {
            Assert.True(plays < MaxPlays, $"The player hasn't won a panel in {MaxPlays} plays.");
            Assert.DoesNotContain(result.rewards, IsRecordPanel);
            result = ClearStage();
        }

        Assert.Equal(result.soundCollections.Count, result.rewards.Count(IsRecordPanel));

        static bool IsRecordPanel(RewardInfo reward) => reward.itemType == ItemKind.SoundPart;
    }

    [Fact]
    public void Complete_picture_and_record_give_their_reward_once()
    {
        AddPicture(IPanels.PanelsPerPicture);
        AddRecord(Record, PanelsState.Complete);
        GoHome();

        Open("Gallery");
        CloseRewards();
        Open("SoundCollection");
        CloseRewards();
        // The reward has already been claimed. Give the screen time to request it again.
        Open("Gallery");
        game.Host.RunFrames(30);

        Assert.Single(game.Proxy.RequestedPaths, "gallery/receive_reward");
        Assert.Single(game.Server.GetState(player).Presents, present => present.title == PictureName);
        Assert.Single(game.Server.GetState(player).Presents, present => present.title == RecordName);
    }

    [Fact]
    public void Repeated_request_for_a_reward_succeeds_without_giving_it_again()
    {
        AddRecord(Record, PanelsState.Complete);
        player.LogIn();
        var request = new RequestSoundCollectionReceiveReward { soundCollectionId = Record };

        // The game repeats the request if the first response gets lost.
        player.Post<ResponseSoundCollectionReceiveReward>(request);
        player.Post<ResponseSoundCollectionReceiveReward>(request);

        Assert.Single(game.Server.GetState(player).Presents, present => present.title == RecordName);
    }

    [Fact]
    public void Double_tap_enlarges_a_complete_picture_without_closing_it_again()
    {
        OpenCompletePicture();
        SceneObject enlargedPicture = game.Host.Get("HoriRoot");

        game.Tap("HoriButton");
        game.Host.TapAt(Input.MousePosition);
        Assert.True(enlargedPicture.Active);

        // A later tap closes it.
        game.Host.RunFrames(OneSecond);
        game.Host.TapAt(ScreenMiddle);
        Assert.False(enlargedPicture.Active);
    }

    [Fact]
    public void Complete_picture_has_no_covered_panels()
    {
        OpenCompletePicture();

        Assert.DoesNotContain(SceneObject.Find<GalleryMain>().ClosePanel, cover => cover.Self.Active);
    }

    [Fact]
    public void Picture_stays_hidden_until_the_player_has_one_of_its_panels()
    {
        GoHome();
        Open("Gallery");

        TapThumbnail<GalleryMain>(Picture);

        Assert.Null(SceneObject.Find<GalleryMain>().Art.Texture);
    }

    [Theory]
    [InlineData(Record, PlayButton)]
    [InlineData(RhythmRecord, RhythmButton)]
    public void Seek_bar_follows_the_song(string record, string button)
    {
        const int Seconds = 5;
        var screen = OpenRecord(record);
        float startX = screen.Slider.Self.Position.X;

        var song = StartSong(button);
        game.Host.RunFrames(OneSecond * Seconds);

        Assert.Equal(Seconds, song.Time, 0.1f);
        float playedFraction = song.Time / song.Clip.Length;
        float sliderRange = screen.Bar.Width - screen.Slider.Width;
        Assert.Equal(playedFraction * sliderRange, screen.Slider.Self.Position.X - startX, 0.5f);
    }

    [Theory]
    [InlineData(Record, PlayButton)]
    [InlineData(RhythmRecord, RhythmButton)]
    public void Menu_music_pauses_during_a_song_and_resumes_afterwards(string record, string button)
    {
        OpenRecord(record);
        var music = kx_uo.GetSound().Bgm;

        var song = StartSong(button);
        float pauseTime = music.Time;
        game.Host.RunFrames(OneSecond);
        Assert.Equal(pauseTime, music.Time);

        game.Tap("ButtonBack");
        game.Host.RunFrames(OneSecond);
        Assert.False(song.IsPlaying);
        Assert.True(music.IsPlaying);
        Assert.Equal(pauseTime + 1, music.Time, 0.2f);
    }

    [Theory]
    [InlineData(Record, PlayButton)]
    [InlineData(RhythmRecord, RhythmButton)]
    public void Menu_music_gets_its_full_volume_even_if_the_player_leaves_while_it_fades_in(string record, string button)
    {
        OpenRecord(record);
        StartSong(button);

        // The music starts to fade in when the song is closed.
        game.Host.Tap("ButtonBack");
        game.Host.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
        game.Host.RunFrames(OneSecond);

        float fullVolume = StartupGame.User.BGMVolume / (float)UserData.MaxVolume;
        Assert.Equal(fullVolume, kx_uo.GetSound().Bgm.Volume);
    }

    /// <param name="exitButton">Opens the next record, the list of records or another screen.</param>
    [Theory]
    [InlineData(Record, PlayButton, "Next")]
    [InlineData(Record, PlayButton, "ButtonBack")]
    [InlineData(RhythmRecord, RhythmButton, "ButtonBack")]
    [InlineData(Record, PlayButton, "Frame/Buttons/Gacha")]
    public void Device_stays_awake_until_the_player_leaves_the_song(string record, string playButton, string exitButton)
    {
        OpenRecord(record);
        StartSong(playButton);
        Assert.True(Device.KeepAwake);

        game.Tap(exitButton);
        game.Host.RunFrames(OneSecond);

        Assert.False(Device.KeepAwake);
    }

    [Fact]
    public void Opening_another_record_stops_the_song_until_the_player_starts_it_again()
    {
        OpenRecord(Record);
        var song = StartSong(PlayButton);

        game.Tap("Next");
        Assert.False(song.IsPlaying);

        game.Tap("Pre");
        StartSong(PlayButton);
        Assert.True(song.IsPlaying);
    }

    [Fact]
    public void Arrows_switch_between_the_levels_of_a_record()
    {
        const string SecondLevel = "snd_001_2";
        GoHome();
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(Record);

        game.Tap("Next");
        Assert.Equal(SecondLevel, GetShownRecord());

        game.Tap("Pre");
        Assert.Equal(Record, GetShownRecord());

        static string GetShownRecord()
        {
            string number = SceneObject.Find<SoundCollectionMain>().ID_Label.Text;
            return WebMasterData.Instance.Master.masterSoundCollection.Find(row => ((IPanelArt)row).Number == number)!.id;
        }
    }

    [Fact]
    public void New_panel_opens_after_the_stage()
    {
        AddPicture(panelCount: 5);
        OpenAfterStage("OpenPanel", Picture);
        game.WaitForScene("OpenPanel");

        game.Tap("NextButton");
        game.WaitForScene("StorySelect");

        GalleryInfo picture = game.Server.GetState(player).Galleries[0];
        Assert.Equal(PanelsState.Collecting, (PanelsState)picture.galleryState);
        Assert.DoesNotContain((int)PanelState.New, picture.partsStates);
    }

    [Fact]
    public void Last_panel_of_a_picture_gives_its_reward_after_the_stage()
    {
        AddPicture(IPanels.PanelsPerPicture);
        OpenAfterStage("OpenPanel", Picture);
        game.WaitForScene("OpenPanel");

        game.Host.RunUntil(() => game.Host.Get("CompleteEffect").Active);
        // The effect ignores touches until it has played a voice line after two and a half seconds.
        game.Host.RunFrames(3 * OneSecond);
        game.Host.TapAt(ScreenMiddle);
        game.Tap("ButtonOk");
        game.Tap("NextButton");
        game.WaitForScene("StorySelect");

        GalleryInfo picture = game.Server.GetState(player).Galleries[0];
        Assert.Equal(PanelsState.Got, (PanelsState)picture.galleryState);
    }

    /// <summary>The picture doesn't exist, and the player has no panel of the record.</summary>
    [Theory]
    [InlineData("OpenPanel", "unknown")]
    [InlineData("OpenSoundPanel", Record)]
    public void Opening_without_a_new_panel_continues_to_the_story(string scene, string id)
    {
        OpenAfterStage(scene, id);
        game.WaitForScene("StorySelect");
    }

    /// <summary>Clears the first stage on the server.</summary>
    ResponseStoryPuzzleResult ClearStage()
    {
        game.Server.ChangeState(player, static state => state.Resource.stamina = 99);
        var start = player.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0001", skillItems = [] });
        return player.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = start.gameId, likePoint = 900_000, endState = EndState.Finished, rewards = [],
        });
    }

    /// <summary>Gives the player the first panels of <see cref="Picture"/>. The game hasn't shown the last one yet.</summary>
    void AddPicture(int panelCount)
    {
        int[] panelStates = new int[IPanels.PanelsPerPicture];
        Array.Fill(panelStates, (int)PanelState.Opened, 0, panelCount);
        panelStates[panelCount - 1] = (int)PanelState.New;
        var panels = Enumerable.Range(0, panelCount);
        var picture = new GalleryInfo { galleryId = Picture, states = [.. panels], partsStates = [.. panelStates] };

        game.Server.ChangeState(player, state => state.Galleries.Add(picture));
    }

    /// <summary>Gives the player all panels of a record.</summary>
    void AddRecord(string id, PanelsState rewardState)
    {
        var panels = Enumerable.Range(0, IPanels.PanelsPerRecord);
        var record = new SoundCollectionInfo
        {
            soundCollectionId = id,
            soundCollectionState = (int)rewardState,
            states = [.. panels],
            partsStates = [.. panels.Select(static _ => (int)PanelState.Opened)],
        };

        game.Server.ChangeState(player, state => state.SoundCollections.Add(record));
    }

    /// <summary>Whether the player has all panels of a picture or music record.</summary>
    bool IsComplete(string id)
    {
        var state = game.Server.GetState(player);
        return state.Galleries.Concat<IPanels>(state.SoundCollections).Any(panels => panels.Id == id && panels.IsFull);
    }

    void GoHome()
    {
        game.Start();
        game.TapUntilScene("Home");
    }

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }

    void OpenCompletePicture()
    {
        AddPicture(IPanels.PanelsPerPicture);
        GoHome();
        Open("Gallery");
        CloseRewards();
        TapThumbnail<GalleryMain>(Picture);
    }

    /// <summary>Opens a record that the player has completed.</summary>
    SoundCollectionMain OpenRecord(string id)
    {
        AddRecord(id, PanelsState.Got);
        GoHome();
        Open("SoundCollection");
        TapThumbnail<SoundCollectionMain>(id);
        return SceneObject.Find<SoundCollectionMain>();
    }

    /// <summary>Taps the button that plays the song of the open record, and waits until the song starts.</summary>
    AudioSource StartSong(string button)
    {
        var song = SceneObject.Find<SoundCollectionMain>().Get<AudioSource>();
        game.Tap(button);
        game.Host.RunUntil(() => song.IsPlaying);
        return song;
    }

    /// <summary>Opens the screen that shows new panels after a stage.</summary>
    void OpenAfterStage(string scene, string id)
    {
        game.Start();
        game.TapUntilScene("Title");
        OpenPanelMain.GalleryID = OpenSoundPanelMain.GalleryID = id;
        NullScene.MoveNextRootScene(scene);
    }

    /// <summary>Waits for the first dialog about a reward, then closes all of them.</summary>
    void CloseRewards()
    {
        const string IntoPresentBox = "プレゼントボックスに";
        game.Host.RunUntil(() => game.Host.Get("CompleteRoot").Active);
        while (game.Host.Get("CompleteRoot").Active)
        {
            Assert.Contains(IntoPresentBox, game.Host.Text("ItemGetMessage"));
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
