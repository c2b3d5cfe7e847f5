using Velmira.Tests.Shell;

namespace Velmira.Tests.Rewards;

public sealed class FilmTests : IDisposable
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
        var menu = kx_SystemSound.Instance;
        menu.PlayBgm("MENU", false);
        Device.Ads.SetUp("", true);

        var seen = new HashSet<string>();
        for (int i = 0; i < 3; i++)
        {
            int result = 0;
            Device.Ads.Show(answer => result = answer);
            host.Frames(14 * 60);
            var film = SceneObject.Find<Film>();
            seen.Add(film.Self.Name);
            Assert.DoesNotContain(film.Self.GetAll<FilmPicture>(includeHidden: true), static part => part.Source != "" && part.Picture.Texture == null);
            Assert.False(menu.Bgm.IsPlaying);
            host.Until(() => result != 0, 90);
            Assert.Equal(2, result);
            Assert.True(menu.Bgm.IsPlaying);
        }
        Assert.Equal(3, seen.Count);
    }
}
