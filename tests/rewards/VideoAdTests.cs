using Velmira.Tests.Shell;

namespace Velmira.Tests.Rewards;

public sealed class VideoAdTests : IDisposable
{
    readonly TestHost host = new("TestSystem");
    readonly ContentServer content = new();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Video_ads_rotate_and_load_all_their_images()
    {
        string[] bundles = ["Character", "Making", "RhythmBg", "RhythmBgm1", "SoundVoice"];
        foreach (string file in (string[])["BM.data", "AssetBundleVersion.assetBundle", .. bundles.Select(static name => name + ".assetBundle")])
            content.Files[file] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", file));
        ContentServer.Download(host, bundles);
        var sound = kx_SystemSound.Instance;
        sound.PlayBgm("MENU", false);
        Device.Ads.SetUp("", true);

        var shownAds = new HashSet<string>();
        for (int i = 0; i < 3; i++)
        {
            int? result = null;
            Device.Ads.Show(adResult => result = adResult);
            host.RunFrames(14 * 60);
            var film = SceneObject.Find<Film>();
            shownAds.Add(film.Self.Name);
            var pictures = film.Self.GetAll<FilmPicture>(includeHidden: true).Where(static picture => picture.Source != "");
            Assert.All(pictures, static picture => Assert.NotNull(picture.Picture.Texture));
            Assert.False(sound.Bgm.IsPlaying);
            host.RunUntil(() => result != null, 90);
            Assert.Equal(AdResult.Completed, result);
            Assert.True(sound.Bgm.IsPlaying);
        }

        Assert.Equal(3, shownAds.Count);
    }
}
