using Velmira.Packer;

namespace Velmira.Tests;

public sealed class GameTablesTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;

    public GameTablesTests()
    {
        string content = Path.Combine(BuiltContent.Root, "content");
        Directory.CreateSymbolicLink(Path.Combine(folder, "pictures"), Path.Combine(content, "pictures"));
        Directory.CreateDirectory(Path.Combine(folder, "tables"));
        foreach (string file in Directory.GetFiles(Path.Combine(content, "tables"))) File.Copy(file, Path.Combine(folder, "tables", Path.GetFileName(file)));
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void One_row_creates_all_three_steps_of_a_card()
    {
        Append("cards", "crd_z1_0007\tSR\td\tふねの衣装\tskl_01_0101\tdrm_0001\t\t\t");
        var tables = new GameTables(new SourceFolder(folder));
        Row[] steps = [.. tables["masterCard"].Where(static r => r["group_id"] == "grp_z_0007")];
        Assert.Equal(["crd_z1_0007", "crd_z2_0007", "crd_z3_0007"], steps.Select(static r => r["id"]));
        Assert.Equal(["crd_z2_0007", "crd_z3_0007", ""], steps.Select(static r => r["evolution_card_id"]));
        Assert.Equal("[ふねの衣装]ゆきは＋", steps[1]["name"]);
        Assert.Equal(["7", "8", "9"], steps.Select(static r => r["rarity"]));
        Assert.Equal(["CHA_card_0007_d", "CHA_card_0007_d", "CHA_card_0007_d2"], steps.Select(static r => r["cardimage_path"]));
        Assert.All(tables["masterEvolution"].Where(static r => r["card_id"] == "crd_z2_0007"), static r => Assert.Equal("crd_z3_0007", r["evolution_card_id"]));
        Assert.Contains(tables["server_gacha_pool"], static r => r["card_id"] == "crd_z1_0007" && r["pool"] == "SR");
    }

    [Fact]
    public void One_event_title_fills_all_names_and_banners()
    {
        Append("events", "evt_0099\tうみの|まつり\\nだよ\t1\t9\ttoday\ttoday\ttoday+1\ttoday+2\tchr_0001\t\t\t\t\t\tbanner_event_01\tbanner_stage_01\t0001_b 0002_b");
        var tables = new GameTables(new SourceFolder(folder));
        Assert.Equal("うみのまつりだよ", tables["masterEvent"].Single(static r => r["id"] == "evt_0099")["name"]);
        Assert.Equal(["BNR_event_99", "BNR_home_99"], tables["masterBanner"].Where(static r => r["id"] is "bnr_evt_99" or "bnr_home_99").Select(static r => r["image_path"]));
        var titles = tables.Titles.ToDictionary(static r => r["name"]);
        Assert.Equal(9, titles.Keys.Count(static n => n.Contains("_99_")));
        Assert.Equal("まもなく！\\nうみの\\nまつり\\nだよ", titles["BNR_event_99_L_yo"]["text"]);
        Assert.Equal("うみのまつり\\nだよ\\nおしまい", titles["BNR_event_99_S_en"]["text"]);
    }

    [Theory]
    [InlineData("cards", "crd_11_0002\tN", "crd_11_0002\tM", "class M not found")]
    [InlineData("cards", "crd_11_0002", "crd_10_0002", "invalid id")]
    [InlineData("cards", "skill_id", "skil_id", "unknown column skil_id")]
    [InlineData("events", "chr_0004 chr_0006", "chr_0004 chr_0099", "id chr_0099 not found")]
    [InlineData("cards", "crd_21_0002\tR\tb", "crd_21_0002\tR\tz", "pictures/cards/bodies/0002_z.svg not found")]
    [InlineData("gachas", "banner_gacha_01", "banner_gacha_99", "pictures/grounds/banner_gacha_99.svg not found")]
    [InlineData("galleries", "\tgal_02\t", "\tgal_01\t", "duplicate picture gal_01")]
    [InlineData("stages", "stg_01_0001", "stg_one", "invalid id \"stg_one\"")]
    [InlineData("stages", "BNR_stage_01\t1\t", "BNR_stage_01\t99\t", "song 99 needs a record of level 1")]
    [InlineData("phrases", "birthday present", "birthday", "")]
    public void An_error_is_reported_with_its_file_and_line(string table, string original, string modified, string error)
    {
        string file = Path.Combine(folder, $"tables/{table}.tsv");
        string text = File.ReadAllText(file);
        int lineNumber = text.AsSpan(0, text.IndexOf(original, StringComparison.Ordinal)).Count('\n') + 1;
        File.WriteAllText(file, text.Replace(original, modified));
        var errors = Assert.Throws<AggregateException>(() => new GameTables(new SourceFolder(folder)));
        Assert.Contains(errors.InnerExceptions, f => f.Message.Contains($"{table}.tsv({lineNumber}): error CONTENT: {error}"));
    }

    [Theory]
    [InlineData("id\tname\t\t\na\tb\t\t\n", "extra.tsv(1): error CONTENT: duplicate column name")]
    [InlineData("id\tname\na\tb\nc\n", "extra.tsv(3): error CONTENT: expected 2 columns, found 1")]
    [InlineData("id\tname\na\tb\n\t\n\t\nc\n", "extra.tsv(5): error CONTENT: expected 2 columns, found 1")]
    [InlineData("id\tname\na\t\uFFFD\n", "extra.tsv(1): error CONTENT: save this file as UTF-8")]
    public void A_malformed_table_is_reported_with_its_line(string text, string error)
    {
        string file = Path.Combine(folder, "tables/extra.tsv");
        File.WriteAllText(file, text);
        Assert.Contains(error, Assert.Throws<ContentError>(() => Table.Read(file)).Message);
    }

    [Fact]
    public void Duplicate_rewards_are_errors_but_duplicate_idol_lines_are_not()
    {
        foreach (string table in (string[])["masterCharacterSerif", "masterEventReward"])
            Append(table, File.ReadLines(Path.Combine(folder, $"tables/{table}.tsv")).Last());
        var errors = Assert.Throws<AggregateException>(() => new GameTables(new SourceFolder(folder)));
        Assert.EndsWith("error CONTENT: duplicate row", Assert.Single(errors.InnerExceptions).Message);
    }

    void Append(string table, string row) => File.AppendAllText(Path.Combine(folder, $"tables/{table}.tsv"), row + "\n");
}
