using Velmira.Tests.Shell;

namespace Velmira.Tests;

/// <summary>Downloads the real bundles through the download screen and loads them in the game.</summary>
public sealed class ContentDownloadTests : IDisposable
{
    readonly TestHost host = new("TestSystem");
    readonly ContentServer content = new();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void All_kinds_of_content_load_after_the_download()
    {
        DownloadAllBundles();

        Assert.Equal(640, CommonResourceLoad.LoadTextureCard("CHA_card_0001_a2")?.Width);
        Assert.Equal(1024, CommonResourceLoad.LoadTextureWhole("CHA_full_0014_c")?.Width);
        Assert.NotNull(CommonResourceLoad.LoadTextureCardSmall("CHA_card_note1_S"));
        Assert.NotNull(CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        Assert.NotNull(CommonResourceLoad.LoadTextureHeaderFooter("MAN_header_panel2"));
        Assert.NotNull(CommonResourceLoad.LoadTextureItemIcon("itm_jewel"));
        Assert.NotNull(CommonResourceLoad.LoadTextureIdolRank("Idolrank_00"));
        Assert.NotNull(CommonResourceLoad.LoadTextureBanner("BNR_ep01"));
        Assert.NotNull(CommonResourceLoad.LoadTemplateAsset("CardEffect_0002"));
        Assert.NotNull(CommonResourceLoad.LoadVoiceChara(character: 14, line: 10));
        Assert.NotNull(CommonResourceLoad.LoadEtcAudio("VO_EX_004"));

        const float SongLength = 75;
        Assert.Equal(SongLength, CommonResourceLoad.LoadBgmRhythm(songId: 1)!.Length, tolerance: 5f);

        // The downloaded sound player has replaced the one for the startup.
        Assert.Equal("SoundManager", kx_SystemSound.Instance.Self.Name);
    }

    void DownloadAllBundles()
    {
        foreach (string file in Directory.EnumerateFiles(Path.Combine(BuiltContent.Folder, "Bundles")))
            content.Files[Path.GetFileName(file)] = File.ReadAllBytes(file);
        // Without this setting, the title screen would open even if a bundle were missing.
        MasterTables.LoadJson("\"masterGameConfig\":[{\"name\":\"assetbundle_error_check\",\"value\":\"1\"}]");

        Scenes.Load("BundleLoading");
        host.RunUntil(() => SceneObject.Find<kx_SceneManager>().GetLoadScene() == "Title", 3000);
    }
}
