using Velmira.Server;

namespace Velmira.Tests;

public class TableCheckTests
{
    const string Story = "Scenario/ep01_01.txt";

    [Fact]
    public void Content_has_no_errors() =>
        NoErrors.In(TableCheck.FindErrors(BuiltContent.Folder));

    /// <param name="row">The id of the changed row. In tables without ids, the text in its first column.</param>
    [Theory]
    [InlineData("masterStage", "stg_01_0001", "first_gift_id", "itm_juwel", "\"itm_juwel\" not found in masterItem")]
    [InlineData("masterStage", "stg_01_0001", "panel4_character_id", "chr_0099", "\"chr_0099\" not found in masterCharacter")]
    [InlineData("masterStage", "stg_02_0001", "episode_id", "1", "the position among the main stages")]
    [InlineData("masterStage", "stg_01_0001", "clear_gift_id", "gal_1_99", "clear_gift_id: \"gal_1_99\" not found in masterGallery")]
    [InlineData("masterStage", "stg_34_0001", "gift1_type", "4", "can't be a reward here")]
    [InlineData("masterTowerShopItem", "tsi_0003", "item_type", "6", "can't be a reward here")]
    [InlineData("masterLoginBonusReward", "lgb_2_0001", "item_count", "-1", "item_count must be above 0")]
    [InlineData("masterLoginBonus", "lgb_1_0001", "close_at", "2037-13-31 23:59:59", "invalid date")]
    // The row "id" contains the column names.
    [InlineData("masterCard", "id", "rarity", "rarety", "unknown column \"rarety\"")]
    [InlineData("masterCard", "crd_11_0002", "unique_scaling", "0", "the idol is invisible")]
    [InlineData("masterUserRank", "22", "rank", "4", "without a gap")]
    [InlineData("masterRarity", "rar_01", "max_level", "2000000000", "max_level must be from 2 to")]
    [InlineData("masterEvolution", "crd_11_0001", "evolution_card_id", "crd_13_0001", "differs from masterEvolution")]
    [InlineData("masterGacha", "gch_0002_11", "draw_count", "10", "one row for 1 card and one for 11")]
    [InlineData("masterGacha", "gch_0006_01", "close_at", "today+30 15:00:00", "is too late")]
    [InlineData("masterGacha", "gch_0006_01", "close_at", "today-1", "closes before it opens")]
    [InlineData("server_gacha_rate", "1", "rate", "7000", "must add up to 10000")]
    [InlineData("server_gacha_pool", "1", "card_id", "crd_41_9999", "card_id: \"crd_41_9999\"")]
    [InlineData("server_stage_parts", "stg_01_0002", "sound_collection_id", "snd_004_9", "not found in masterSoundCollection")]
    [InlineData("server_news", "1", "banner_id", "bnr_news_99", "not found in masterBanner")]
    [InlineData("masterGallery", "gal_1_01", "open_index", "10", "open_index must be")]
    [InlineData("masterSoundCollectionParts", "snd_001_1_15", "index", "16", "must contain the panels")]
    [InlineData("masterTowerConfig", "50", "item2_id", "", "item1_id and item2_id is required")]
    [InlineData("masterAdvertisement", "adv_0002", "condition_value", "gch_0002_12", "not found in masterGacha")]
    [InlineData("masterEventReward", "evt_0005", "title_id", "", "title_id is required")]
    [InlineData("masterPurchaseSetItem", "pst_0001", "pay_num", "31", "pay_num 31 not found")]
    [InlineData("masterPurchaseBonus", "pbn_0001", "open_at", "", "pbn_0001: open_at and close_at are required")]
    [InlineData("masterMission", "mis_0_0003", "condition_value", "999", "condition_value can't be above")]
    [InlineData("masterItem", "itm_jewel", "max_num", "many", "is not an integer")]
    [InlineData("masterMessage", "msg_lb_0015", "message", "{2}", "the placeholders must be")]
    [InlineData("masterTowerSerif", "chr_0014", "character_id", "chr_0001", "chr_0014 needs a line")]
    [InlineData("masterMessage", "msg_bh_0014", "id", "msg_bh_9014", "chr_0014 needs the message msg_bh_0014")]
    [InlineData("masterTowerShopItem", "tsi_0030", "item_id", "crd_81_0013", "chr_0014 needs a friend ticket")]
    // Rows of a later season are in a file of their own.
    [InlineData("masterStage.3", "stg_32_0003", "panel2_character_id", "chr_0099", "\"chr_0099\" not found in masterCharacter")]
    [InlineData("masterHelp", "hlp_0001", "path", "/help/99.html", "page help/99.html not found")]
    public void Errors_in_tables_are_reported(string table, string row, string column, string value, string expectedError)
    {
        IReadOnlyList<string> errors = FindErrorsAfter(new CellChange(table, row, column, value));

        Assert.Contains(errors, error => error.Contains(expectedError));
    }

    [Theory]
    [InlineData("masterLoginBonusReward", "lgb_1_0001", "item_id", "evt_tiket", "item_id: \"evt_tiket\"")]
    [InlineData("masterLoginBonus", "lgb_1_0001", "bonus_count", "-7", "lgb_1_0001: bonus_count must be from 1 to 7")]
    [InlineData("server_start", "items", "value", "pit_9002:3", "invalid entry \"pit_9002:3\" in items")]
    [InlineData("masterPurchaseSetItem", "pst_0003", "close_at", "", "pst_0003: set both open_at and close_at")]
    public void Errors_in_tables_start_with_the_file_and_line(string table, string row, string column, string value, string expectedError)
    {
        int line = FindLineNumber(row, Path.Combine(BuiltContent.Folder, $"Tables/{table}.tsv"));

        IReadOnlyList<string> errors = FindErrorsAfter(new CellChange(table, row, column, value));

        Assert.Contains(errors, error => error.StartsWith($"tables/{table}.tsv({line}): error CONTENT: {expectedError}"));
    }

    [Theory]
    [InlineData("ep01_01#retry", "ep01_01#again", "invalid label \"ep01_01#again\"")]
    [InlineData("stg_01_0001", "stg_01_9999", "invalid stage")]
    [InlineData("@shake", "@shakes", "unknown command @shakes")]
    [InlineData("@bgm TOWER", "@bgm TOWERS", "invalid music")]
    [InlineData("@voice VO_0001_10", "@voice VO_0001_99", "invalid voice")]
    [InlineData("@bg hill", "@bg hall", "invalid place")]
    [InlineData("mofu.01 ", "moff.01 ", "unknown character \"moff\"")]
    [InlineData("mofu.01 ", "mofu.09 ", "mofu has no face \"09\"")]
    [InlineData("@jump #goat", "@jump #goad", "invalid mark")]
    [InlineData("- すぽん。", "- すぽん。|すぽん。|すぽん。|すぽん。", "too long")]
    public void Errors_in_stories_are_reported_with_their_line(string original, string modified, string expectedError)
    {
        int line = FindLineNumber(original, Path.Combine(BuiltContent.Folder, Story));

        IReadOnlyList<string> errors = FindErrorsAfter(Story, text => text.Replace(original, modified));

        Assert.Contains(errors, error => error.Contains($"ep01_01.txt({line}): error CONTENT: ") && error.Contains(expectedError));
    }

    [Fact]
    public void Endless_loops_in_stories_are_reported()
    {
        const string Mark = "#goat\n", JumpToMark = "@jump #goat\n";

        IReadOnlyList<string> errors = FindErrorsAfter(Story, static text => text.Replace(Mark, Mark + JumpToMark));

        Assert.Contains(errors, error => error.Contains("never ends"));
    }

    /// <summary>The check reads tables that the build has generated, but designers edit other files.</summary>
    [Fact]
    public void Errors_in_generated_tables_refer_to_the_files_that_designers_edit()
    {
        // Designers add only the first card. The build generates its evolutions.
        const string FirstCard = "crd_41_0001", Evolution = "crd_43_0001", OtherIdol = "chr_0002";
        int line = FindLineNumber(FirstCard, Path.Combine(BuiltContent.Root, "content/tables/cards.tsv"));

        IReadOnlyList<string> errors =
            FindErrorsAfter(new CellChange("masterCard", Evolution, "character_id", OtherIdol));

        Assert.StartsWith($"tables/cards.tsv({line}): error CONTENT: {Evolution}: ", Assert.Single(errors));
    }

    [Theory]
    [InlineData("masterBingo")]
    [InlineData("masterUserRank")]
    [InlineData("masterTowerConfig")]
    public void Required_tables_must_not_be_empty(string table)
    {
        IReadOnlyList<string> errors = FindErrorsAfter($"Tables/{table}.tsv", KeepOnlyColumnNames);

        Assert.Contains(errors, error => error.Contains(table + ".tsv(1): error CONTENT: "));

        static string KeepOnlyColumnNames(string text) => text[..text.IndexOf('\n')];
    }

    /// <summary>The build must not fail just because a closing date has passed.</summary>
    [Theory]
    [InlineData("masterPurchaseSetItem", "pst_0003")]
    [InlineData("masterEvent", "evt_0001")]
    [InlineData("server_news", "1")]
    public void Rows_with_a_relative_opening_may_close_on_a_past_date(string table, string row) =>
        Assert.Empty(FindErrorsAfter(new CellChange(table, row, "close_at", "2020-01-31 23:59:59")));

    [Fact]
    public void Tables_saved_by_a_spreadsheet_can_be_read()
    {
        const string Cell = "crd_31_0001,crd_31_0002,crd_31_0003", InQuotes = $"\"{Cell}\"";
        Assert.Empty(FindErrorsAfter("Tables/masterGameConfig.tsv", SaveLikeSpreadsheet));

        // Spreadsheets add a byte order mark, put cells that contain commas in quotes, and use Windows line endings.
        static string SaveLikeSpreadsheet(string text) => "\uFEFF" + text.Replace(Cell, InQuotes).Replace("\n", "\r\n");
    }

    static int FindLineNumber(string text, string file) => File.ReadLines(file).TakeWhile(line => !line.Contains(text)).Count() + 1;

    static IReadOnlyList<string> FindErrorsAfter(CellChange change) => FindErrorsAfter($"Tables/{change.Table}.tsv", change.ApplyTo);

    /// <summary>Returns the errors in a copy of the content in which one file is changed.</summary>
    static IReadOnlyList<string> FindErrorsAfter(string file, Func<string, string> change)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
        try
        {
            // Copy only the folder with the changed file, and link to all others.
            string changedFolder = Path.GetDirectoryName(file)!;
            foreach (string name in Directory.GetDirectories(BuiltContent.Folder).Select(Path.GetFileName)!)
            {
                if (name != changedFolder)
                    Directory.CreateSymbolicLink(Path.Combine(folder, name), Path.Combine(BuiltContent.Folder, name));
            }

            Directory.CreateDirectory(Path.Combine(folder, changedFolder));
            foreach (string source in Directory.GetFiles(Path.Combine(BuiltContent.Folder, changedFolder)))
                File.Copy(source, Path.Combine(folder, changedFolder, Path.GetFileName(source)));

            string text = File.ReadAllText(Path.Combine(BuiltContent.Folder, file));
            string changedText = change(text);
            Assert.NotEqual(text, changedText);
            File.WriteAllText(Path.Combine(folder, file), changedText);
            return TableCheck.FindErrors(folder, placesFile: Path.Combine(BuiltContent.Folder, "../places.tsv"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
