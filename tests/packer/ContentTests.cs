using System.IO.Hashing;
using System.Text.Json;
using Velmira.Packer;

namespace Velmira.Tests;

/// <summary>Checks the content that the build has created.</summary>
public class ContentTests
{
    static readonly SourceFolder Sources = new(Path.Combine(BuiltContent.Root, "content"));

    static readonly GameTables[] Seasons = GameTables.BuildSeasons(Sources);

    static readonly GameTables Tables = Seasons[0];

    static readonly string LicenseFile = Path.Combine(BuiltContent.Folder, "Credits/LICENSES.txt");

    [Fact]
    public void All_referenced_assets_exist()
    {
        var references = new AssetReferences(BuiltContent.Root, Sources);
        string bundleContents = Path.Combine(BuiltContent.Root, "artifacts/delivery");

        NoErrors.In(references.FindMissing(Seasons, BuiltContent.Folder, bundleContents));
    }

    [Fact]
    public void Every_listed_bundle_opens_and_matches_its_checksum()
    {
        Bundle bundleList = Bundle.Open(File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles/BM.data")))!;
        JsonElement[] entries = [.. JsonDocument.Parse(bundleList.Load<TextAsset>("BuildStates").Text).RootElement.EnumerateArray()];

        Assert.Distinct(entries.Select(GetName));
        foreach (JsonElement entry in entries)
        {
            string name = GetName(entry);
            byte[] file = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", name + ".assetBundle"));
            Assert.True(entry.GetProperty("crc").GetUInt32() == Crc32.HashToUInt32(file), $"The checksum of {name} is wrong");
            Assert.True(Bundle.Open(file)!.Names.Any(), $"{name} is empty");
        }

        static string GetName(JsonElement entry) => entry.GetProperty("bundleName").GetString()!;
    }

    [Fact]
    public void Every_card_has_its_images()
    {
        Bundle cards = BuiltContent.Open("Card"), smallCards = BuiltContent.Open("CardSmall"), characters = BuiltContent.Open("Character");
        HashSet<string> icons = GetCardIcons();
        using var host = new TestHost();

        foreach (Row card in Tables["masterCard"])
        {
            Assert.Contains(card["iconimage_path"], icons);
            Assert.Contains(card["cardimage_path"] + "_S", smallCards.Names);
            Assert.Equal((640, 960), GetImageSize(cards, card["cardimage_path"]));
            Assert.Equal((1024, 1024), GetImageSize(characters, card["fullimage_path"]));
        }
    }

    [Fact]
    public void Unknown_cards_have_an_icon() => Assert.Contains(CharacterCardData.UnknownIcon, GetCardIcons());

    static HashSet<string> GetCardIcons()
    {
        IEnumerable<Atlas> atlases = BuiltContent.Open("CardIcon").LoadAll<Atlas>();
        return [.. atlases.SelectMany(static atlas => atlas.Sprites).Select(static sprite => sprite.Name)];
    }

    static (int Width, int Height) GetImageSize(Bundle bundle, string name)
    {
        Texture image = Texture.FromImage(BuiltContent.Decrypt(bundle.Load<TextAsset>(name).Bytes));
        return (image.Width, image.Height);
    }

    [Fact]
    public void Every_stage_drama_has_a_background()
    {
        foreach (Row drama in Tables["masterDorama"])
        {
            // The game calls stage dramas "Making".
            string number = drama["id"]["drm_".Length..], background = Sources.At($"pictures/delivery/Making@1x/mkg_bg_{number}.svg");
            Assert.True(File.Exists(background), $"{background} not found");
        }
    }

    [Fact]
    public void Every_sound_plays()
    {
        using var host = new TestHost();
        string resources = Path.Combine(BuiltContent.Folder, "Resources");
        var source = new SceneObject("Player").Add<AudioSource>();
        foreach (string file in Directory.EnumerateFiles(resources, "*.ogg", SearchOption.AllDirectories))
        {
            string name = Path.ChangeExtension(Path.GetRelativePath(resources, file), null).Replace('\\', '/');
            AssertPlays(name, Resources.Load<AudioClip>(name));
        }

        Bundle voices = BuiltContent.Open("SoundVoice");
        foreach (string name in voices.Names)
            AssertPlays(name, voices.Load<AudioClip>(name));

        void AssertPlays(string name, AudioClip clip)
        {
            source.Clip = clip;
            source.Play();
            host.RunFrames(3);
            Assert.True(source.IsPlaying && source.Time > 0, $"{name} doesn't play");
        }
    }

    /// <summary>The game plays these effects and voice lines at the same time.</summary>
    [Theory]
    [InlineData("SKILL_PLAY", "VO_0001_02")]
    [InlineData("MAKING_PLAY", "VO_PAZ_MAKING")]
    [InlineData("FEVER_START", "VO_PAZ_BONUS_IN")]
    [InlineData("PAZ_TO_RYH", "VO_0001_03")]
    [InlineData("SE_IN_RTM_FINISH", "VO_0001_05")]
    [InlineData("BLOCK_ERASE", "VO_0001_08")]
    [InlineData("COMBO", "VO_0001_08")]
    public void Effects_are_at_most_half_as_loud_as_the_voice_line_they_play_with(string effect, string line)
    {
        double effectLevel = GetSpeechLevel("Se/" + effect), voiceLevel = GetSpeechLevel("Voice/" + line);

        Assert.InRange(effectLevel / voiceLevel, 0, 0.5);
    }

    [Theory]
    [InlineData("PAZ_NORMAL")]
    [InlineData("PAZ_EXT_1")]
    [InlineData("PAZ_EXT_2")]
    [InlineData("PAZ_FEVER")]
    [InlineData("PAZ_FEVER_EXT")]
    public void Puzzle_music_is_at_most_65_percent_as_loud_as_a_voice_line(string music)
    {
        double musicLevel = GetSpeechLevel("Bgm/" + music, seconds: 16), voiceLevel = GetSpeechLevel("Voice/VO_0001_02");

        Assert.InRange(musicLevel / voiceLevel, 0, 0.65);
    }

    /// <summary>
    /// If the loudness varied, players would have to adjust the volume. The puzzle music is quieter, so that voices
    /// stand out.
    /// </summary>
    [Fact]
    public void All_music_has_the_same_loudness()
    {
        const double Loudness = -19, PuzzleLoudness = -23, Tolerance = 2.5;
        string[] files = [.. Sources.Files("sounds/Bgm", "*.ogg"), .. Sources.Files("songs", "*.ogg")];

        NoErrors.In(
            from file in files
            let expected = Path.GetFileName(file).StartsWith("PAZ_") ? PuzzleLoudness : Loudness
            let loudness = GetLoudness(file)
            where Math.Abs(loudness - expected) > Tolerance
            select $"{file}: {loudness:0.0} dB, not {expected}");
    }

    /// <summary>Returns the average level of the first 20 seconds, in decibels. 0 is the maximum.</summary>
    static double GetLoudness(string file)
    {
        string sound = Path.ChangeExtension(Path.GetRelativePath(Sources.At("sounds"), file), null);
        float[] samples = BuiltContent.ReadSamples(sound, seconds: 20);
        return 10 * Math.Log10(samples.Average(static sample => (double)sample * sample));
    }

    /// <summary>
    /// Returns the level between 0.8 and 4.3 kHz, which matters most for understanding speech. Ignores the first 50 ms,
    /// since a short attack doesn't mask any words.
    /// </summary>
    static double GetSpeechLevel(string sound, int seconds = 1)
    {
        // The difference between two low-pass filters is a band-pass filter.
        double below4300Hz = 0, below800Hz = 0, power = 0;
        float[] samples = BuiltContent.ReadSamples(sound, seconds);
        for (int i = 0; i < samples.Length; i++)
        {
            below4300Hz += 0.45 * (samples[i] - below4300Hz);
            below800Hz += 0.11 * (samples[i] - below800Hz);
            double speech = below4300Hz - below800Hz;
            if (i > BuiltContent.SampleRate / 20)
                power += speech * speech;
        }

        return Math.Sqrt(power / seconds);
    }

    [Fact]
    public void Every_gallery_page_opens()
    {
        using var host = new TestHost("ContentGallery");
        var gallery = SceneObject.Find<Gallery>();
        string firstPage = gallery.Caption.Text;

        // Turn the pages until the first one is shown again. An error on any page fails the test.
        do gallery.Turn(1);
        while (gallery.Caption.Text != firstPage);
    }

    /// <summary>
    /// Limits the size of each image, in kilobytes. Large images add up: each event has nine banners, and each costume
    /// has three images.
    /// </summary>
    [Theory]
    [InlineData("delivery/Banner", 120)]
    [InlineData("delivery/Card", 150)]
    [InlineData("delivery/CardSmall", 40)]
    [InlineData("delivery/Character", 130)]
    [InlineData("delivery/LoginBonusBg", 150)]
    [InlineData("delivery/Novel", 120)]
    [InlineData("content/Resources/Picture", 300)]
    public void Images_stay_below_their_size_limit(string folder, int kilobytes)
    {
        string[] images = Directory.GetFiles(Path.Combine(BuiltContent.Root, "artifacts", folder), "*", SearchOption.AllDirectories);
        Assert.NotEmpty(images);

        NoErrors.In(
            from image in images
            let size = new FileInfo(image).Length / 1000
            where size > kilobytes
            select $"{image} has {size} KB, but the limit is {kilobytes} KB");
    }

    /// <summary>The accessibility guidelines for web content (WCAG) require a contrast of at least 4.5 to 1.</summary>
    [Theory]
    [InlineData("ink")]
    [InlineData("emphasis")]
    public void Small_text_has_enough_contrast_on_a_row(string textColor)
    {
        using var host = new TestHost();
        // The bottom of row.svg, where its gradient is darkest.
        var rowColor = new Color(0.973f, 0.933f, 1);

        double contrast = (GetLuminance(rowColor) + 0.05) / (GetLuminance(Color.Named(textColor)) + 0.05);

        Assert.True(contrast >= 4.5, $"The contrast is only {contrast:0.0}");

        static double GetLuminance(Color color) => 0.2126 * ToLinear(color.R) + 0.7152 * ToLinear(color.G) + 0.0722 * ToLinear(color.B);

        static double ToLinear(double channel) => channel <= 0.04045 ? channel / 12.92 : Math.Pow((channel + 0.055) / 1.055, 2.4);
    }

    [Theory]
    [InlineData("OpenAL Soft")]
    [InlineData("SDL")]
    [InlineData("LiteNetLib")]
    [InlineData("SQLite")]
    public void The_copyright_page_and_the_license_file_list_the_packages_in_the_program(string package)
    {
        Assert.Contains(package, File.ReadAllText(Path.Combine(BuiltContent.Folder, Licenses.Page)));
        Assert.Contains(package, File.ReadAllText(LicenseFile));
    }

    [Fact]
    public void The_license_file_includes_the_license_of_OpenAL_Soft() =>
        Assert.Contains("GNU LIBRARY GENERAL PUBLIC LICENSE", File.ReadAllText(LicenseFile));
}
