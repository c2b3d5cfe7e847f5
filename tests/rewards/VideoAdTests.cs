using Velmira.Tests.Shell;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the short films that the game shows as video ads.</summary>
public sealed class VideoAdTests : IDisposable
{
    const int AdCount = 3, AdSeconds = 15, FramesPerSecond = 60;

    readonly TestHost host = new("TestSystem");
    readonly ContentServer content = new();

    public VideoAdTests()
    {
        DownloadAdContent();
        Device.Ads.SetUp(id: "", isTest: true);
    }

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Video_ads_rotate_and_load_all_their_images()
    {
        var shownAds = new HashSet<string>();
        for (int i = 0; i < AdCount; i++)
        {
            int? result = null;
            Device.Ads.Show(adResult => result = adResult);
            RunUntilLastSecond();

            var film = SceneObject.Find<Film>();
            shownAds.Add(film.Self.Name);
            foreach (var picture in film.Self.GetAll<FilmPicture>(includeHidden: true))
                Assert.True(picture.Picture.Texture != null, $"{picture.Source} isn't loaded.");

            host.RunUntil(() => result != null, 90, "the ad has ended");
            Assert.Equal(AdResult.Completed, result);
        }

        Assert.Equal(AdCount, shownAds.Count);
    }

    [Fact]
    public void Background_music_pauses_during_a_video_ad()
    {
        var sound = kx_SystemSound.Instance;
        sound.PlayBgm("MENU", false);
        bool hasEnded = false;

        Device.Ads.Show(_ => hasEnded = true);
        RunUntilLastSecond();
        Assert.False(sound.Bgm.IsPlaying, "The music plays during the ad.");

        host.RunUntil(() => hasEnded, 90, "the ad has ended");
        Assert.True(sound.Bgm.IsPlaying, "The music doesn't resume after the ad.");
    }

    void RunUntilLastSecond() => host.RunFrames((AdSeconds - 1) * FramesPerSecond);

    /// <summary>Downloads the pictures, songs and voices that the ads use.</summary>
    void DownloadAdContent()
    {
        string[] bundles = ["Character", "Making", "RhythmBg", "RhythmBgm1", "SoundVoice"];
        string[] bundleFiles = [.. bundles.Select(static name => name + ".assetBundle")];
        foreach (string file in (string[])["BM.data", "AssetBundleVersion.assetBundle", .. bundleFiles])
            content.Files[file] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", file));
        ContentServer.Download(host, bundles);
    }
}
