using Velmira.Packer;

namespace Velmira.Tests;

public sealed class GameTablesTests : IDisposable
{
    /// <summary>The new cards of ゆきは, the idol with number 7. Evolving a card turns it into the next step.</summary>
    const string Step1 = "crd_z1_0007", Step2 = "crd_z2_0007", Step3 = "crd_z3_0007";

    const string CostumeName = "ふねの衣装";

    /// <summary>First cell of the row that contains the column names.</summary>
    const string ColumnNames = "id";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;

    public GameTablesTests()
    {
        string content = Path.Combine(BuiltContent.Root, "content");
        Directory.CreateSymbolicLink(Path.Combine(folder, "pictures"), Path.Combine(content, "pictures"));
        Directory.CreateDirectory(Path.Combine(folder, "tables"));
        foreach (string file in Directory.GetFiles(Path.Combine(content, "tables")))
            File.Copy(file, Path.Combine(folder, "tables", Path.GetFileName(file)));
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void A_costume_creates_three_cards_that_evolve_into_each_other()
    {
        GameTables tables = AddCostume();

        Row[] steps = GetSteps(tables);
        Assert.Equal([Step1, Step2, Step3], steps.Select(static card => card["id"]));
        Assert.Equal([Step2, Step3, ""], steps.Select(static card => card["evolution_card_id"]));
        Assert.Equal(Step3, tables["masterEvolution"].Single(static evolution => evolution["card_id"] == Step2)["evolution_card_id"]);
    }

    [Fact]
    public void Evolving_a_card_changes_its_name_and_rarity_and_finally_its_frame()
    {
        GameTables tables = AddCostume(cardClass: "SR", costume: "d");

        Row[] steps = GetSteps(tables);
        var rarityNames = tables["masterRarity"].ToDictionary(static rarity => rarity["rarity"], static rarity => rarity["name"]);
        Assert.Equal([$"[{CostumeName}]ゆきは", $"[{CostumeName}]ゆきは＋", $"[{CostumeName}]ゆきは＋＋"], steps.Select(static card => card["name"]));
        Assert.Equal(["SR", "SR+", "SR++"], steps.Select(card => rarityNames[card["rarity"]]));

        const string Image = "CHA_card_0007_d", ImageWithBestFrame = Image + GameTables.BestFrameSuffix;
        Assert.Equal([Image, Image, ImageWithBestFrame], steps.Select(static card => card["cardimage_path"]));
    }

    [Fact]
    public void A_new_card_is_in_the_gacha_pool_of_its_class()
    {
        GameTables tables = AddCostume(cardClass: "SR");

        Assert.Contains(tables["server_gacha_pool"], static row => row["card_id"] == Step1 && row["pool"] == "SR");
    }

    /// <summary>よるね and よつは are in the same unit as ゆきは, but すみか isn't.</summary>
    [Fact]
    public void Friends_from_the_same_unit_give_a_card_the_larger_bonus()
    {
        const string Yorune = "chr_0002", Sumika = "chr_0005", Yotsuha = "chr_0012";

        GameTables tables = AddCostume(cardClass: "SR");

        Row card = GetSteps(tables)[0];
        var bonuses = Enumerable.Range(1, 3).ToDictionary(i => card[$"strong{i}_character_id"], i => int.Parse(card[$"strong{i}_value_max"]));
        Assert.Equal(bonuses[Yorune], bonuses[Yotsuha]);
        Assert.True(bonuses[Yorune] > bonuses[Sumika]);
    }

    [Fact]
    public void An_event_has_three_banners_for_each_of_its_three_phases()
    {
        GameTables tables = AddEvent(99, "まつり");

        Assert.Equal(3 * 3, tables.Titles.Count(static banner => banner["name"].Contains("_99_")));
    }

    [Fact]
    public void An_event_has_a_banner_for_the_event_list_and_one_for_the_home_screen()
    {
        GameTables tables = AddEvent(99, "まつり");

        Assert.Equal("BNR_event_99", GetRow(tables, "masterBanner", "bnr_evt_99")["image_path"]);
        Assert.Equal("BNR_home_99", GetRow(tables, "masterBanner", "bnr_home_99")["image_path"]);
    }

    /// <summary>
    /// In a title, "\n" is a line break on all banners. "|" is one only on the large event banner, where the idols
    /// leave less space for the text.
    /// </summary>
    [Fact]
    public void Line_breaks_in_an_event_title_depend_on_where_it_is_shown()
    {
        const string LargeBanner = "BNR_event_99_L_", SmallBanner = "BNR_event_99_S_";

        GameTables tables = AddEvent(99, "うみの|まつり\\nだよ");

        // The defaults row of events.tsv adds a line above the title before the event, and one below it afterwards.
        Assert.Equal("まもなく！\\nうみの\\nまつり\\nだよ", GetBannerText(LargeBanner + GameTables.PreviewPhase));
        Assert.Equal("うみのまつり\\nだよ\\nおしまい", GetBannerText(SmallBanner + GameTables.EndPhase));
        Assert.Equal("うみのまつりだよ", GetRow(tables, "masterEvent", "evt_0099")["name"]);

        string GetBannerText(string name) => tables.Titles.Single(banner => banner["name"] == name)["text"];
    }

    [Theory]
    [InlineData("cards", "crd_11_0002", "class", "M", "class M not found")]
    [InlineData("cards", "crd_11_0002", "id", "crd_10_0002", "invalid id")]
    [InlineData("cards", ColumnNames, "skill_id", "skil_id", "unknown column skil_id")]
    [InlineData("events", "evt_0001", "special_idols", "chr_0004 chr_0099", "id chr_0099 not found")]
    [InlineData("cards", "crd_21_0002", "costume", "z", "pictures/cards/bodies/0002_z.svg not found")]
    [InlineData("gachas", "gch_0001", "background", "banner_gacha_99", "pictures/grounds/banner_gacha_99.svg not found")]
    [InlineData("galleries", "gal_1_02", "image_path", "gal_01", "duplicate picture gal_01")]
    [InlineData("characters", "chr_0014", "brand", "ルナリア", "ルナリア already has 3 idols")]
    [InlineData("stages", "stg_01_0001", "id", "stg_one", "invalid id \"stg_one\"")]
    [InlineData("stages", "stg_01_0001", "bgm_path", "99", "song 99 needs a record of level 1")]
    [InlineData("phrases", "birthday present", "name", "birthday", "An item with the same key has already been added")]
    public void An_invalid_cell_is_reported_with_its_file_and_line(string table, string row, string column, string invalidCell, string error)
    {
        int line = SetCell(table, row, column, invalidCell);

        var errors = Assert.Throws<AggregateException>(LoadTables);
        Assert.Contains($"{table}.tsv({line}): error CONTENT: {error}", errors.Message);
    }

    [Fact]
    public void Successive_seasons_use_the_values_of_a_cell_one_after_the_other()
    {
        const string Stage = "stg_01_0001";
        string[] names = ["はるの歌", "なつの歌", "あきの歌", "ふゆの歌"];
        SetCell("stages", Stage, "name", string.Join("; ", names));

        GameTables[] seasons = GameTables.BuildSeasons(new SourceFolder(folder));

        Assert.Equal(names, seasons.Select(static tables => GetRow(tables, "masterStage", Stage)["name"]));
    }

    /// <summary>Players only know the numbers of main stages.</summary>
    [Theory]
    [InlineData("stg_01_0003", "ステージ3を\\nクリア")]
    [InlineData("stg_33_0001", "「やさしい・やたい通り」を\\nクリア")]
    public void A_locked_chapter_says_which_stage_unlocks_it(string stage, string condition)
    {
        SetCell("chapters", "scc_01_0002", "condition1_value", stage);

        Row chapter = GetRow(LoadTables(), "masterScenarioChapter", "scc_01_0002");
        Assert.Contains(condition, chapter["description"]);
    }

    [Theory]
    [InlineData("id\tname\t\t\na\tb\t\t\n", 1, "duplicate column name")]
    [InlineData("id\tname\na\tb\nc\n", 3, "expected 2 columns, found 1")]
    [InlineData("id\tname\na\tb\n\t\n\t\nc\n", 5, "expected 2 columns, found 1")]
    [InlineData("id\tname\na\t\uFFFD\n", 1, "save this file as UTF-8")]
    [InlineData("id\tname\na\tb; c; d\n", 2, "\"b; c; d\" must have one value or 4")]
    [InlineData("id\tname\na; b; c; d\te\n", 2, "the id must be the same in all seasons")]
    public void A_malformed_table_is_reported_with_its_line(string text, int line, string error)
    {
        File.WriteAllText(GetFile("extra"), text);

        var exception = Assert.Throws<ContentError>(() => Table.Read(GetFile("extra")));
        Assert.Contains($"extra.tsv({line}): error CONTENT: {error}", exception.Message);
    }

    /// <summary>Players would get the reward twice.</summary>
    [Fact]
    public void A_duplicate_reward_is_reported()
    {
        RepeatLastRow("masterEventReward");

        var errors = Assert.Throws<AggregateException>(LoadTables);
        Assert.EndsWith("error CONTENT: duplicate row", Assert.Single(errors.InnerExceptions).Message);
    }

    /// <summary>Idols say a repeated line more often.</summary>
    [Fact]
    public void An_idol_line_may_be_repeated()
    {
        RepeatLastRow("masterCharacterSerif");

        Assert.Null(Record.Exception(LoadTables));
    }

    GameTables LoadTables() => new(new SourceFolder(folder));

    string GetFile(string table) => Path.Combine(folder, $"tables/{table}.tsv");

    /// <summary>Adds a costume for ゆきは.</summary>
    GameTables AddCostume(string cardClass = "SR", string costume = "d")
    {
        AddRow("cards",
            ("id", Step1), ("class", cardClass), ("costume", costume), ("coordinate", CostumeName),
            ("skill_id", "skl_01_0101"), ("dorama_id", "drm_0001"));
        return LoadTables();
    }

    /// <summary>Returns the cards that were created for the new costume.</summary>
    static Row[] GetSteps(GameTables tables) => [.. tables["masterCard"].Where(static card => card["group_id"] == "grp_z_0007")];

    GameTables AddEvent(int number, string title)
    {
        AddRow("events",
            ("id", $"evt_{number:0000}"), ("title", title), ("active_flag", "1"), ("display_order", "9"),
            ("announce_at", "today"), ("open_at", "today"), ("close_at", "today+1"), ("end_at", "today+2"), ("special_idols", "chr_0001"),
            ("background", "banner_event_01"), ("home_background", "banner_stage_01"), ("idols", "0001_b 0002_b"));
        return LoadTables();
    }

    static Row GetRow(GameTables tables, string table, string id) => tables[table].Single(row => row["id"] == id);

    void AddRow(string table, params (string Column, string Cell)[] cells)
    {
        string[] columns = File.ReadLines(GetFile(table)).First().Split('\t');
        var cellsByColumn = cells.ToDictionary(static cell => cell.Column, static cell => cell.Cell);
        File.AppendAllText(GetFile(table), string.Join('\t', columns.Select(column => cellsByColumn.GetValueOrDefault(column, ""))) + "\n");
    }

    void RepeatLastRow(string table) => File.AppendAllText(GetFile(table), File.ReadLines(GetFile(table)).Last() + "\n");

    /// <summary>Changes a cell of the row that starts with the given text. Returns the row's line number.</summary>
    int SetCell(string table, string rowStart, string column, string cell)
    {
        string[] lines = File.ReadAllLines(GetFile(table));
        int index = Array.FindIndex(lines, line => line.StartsWith(rowStart + '\t'));
        string[] cells = lines[index].Split('\t');
        cells[Array.IndexOf(lines[0].Split('\t'), column)] = cell;
        lines[index] = string.Join('\t', cells);
        File.WriteAllLines(GetFile(table), lines);
        return index + 1;
    }
}
