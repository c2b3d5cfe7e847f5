using Velmira.Server;

namespace Velmira.Tests;

public class TableCheckTests
{
    [Fact]
    public void Content_has_no_errors() =>
        NoErrors.In(TableCheck.FindErrors(BuiltContent.Folder));

    [Theory]
    [InlineData("Tables/masterStage.tsv", "itm_jewel", "itm_juwel", "\"itm_juwel\" not found in masterItem")]
    [InlineData("Tables/masterStage.tsv", "chr_0009", "chr_0099", "\"chr_0099\" not found in masterCharacter")]
    [InlineData("Tables/masterStage.tsv", "stg_02_0001\t2\t1\t", "stg_02_0001\t1\t1\t", "the position among the main stages")]
    [InlineData("Tables/masterLoginBonusReward.tsv", "evt_ticket", "evt_tiket", "masterLoginBonusReward.tsv(#): error CONTENT: item_id: \"evt_tiket\"")]
    [InlineData("Tables/masterCard.tsv", "\t1000\t", "\t0\t", "the idol is invisible")]
    [InlineData("Tables/masterUserRank.tsv", "\t3\t1", "\t4\t1", "without a gap")]
    [InlineData("Tables/masterGacha.tsv", "\t11\t0", "\t10\t0", "one row for 1 card and one for 11")]
    [InlineData("Tables/server_gacha_rate.tsv", "8000", "7000", "must add up to 10000")]
    [InlineData("Tables/server_gacha_pool.tsv", "crd_41_0001", "crd_41_9999", "error CONTENT: card_id: \"crd_41_9999\"")]
    [InlineData("Tables/server_stage_parts.tsv", "snd_004_1", "snd_004_9", "not found in masterSoundCollection")]
    [InlineData("Tables/server_news.tsv", "bnr_news_01", "bnr_news_99", "not found in masterBanner")]
    [InlineData("Tables/masterGallery.tsv", "gal_01\t5", "gal_01\t10", "open_index must be")]
    [InlineData("Tables/masterSoundCollectionParts.tsv", "\t15\t", "\t16\t", "must contain the panels")]
    [InlineData("Tables/masterTowerConfig.tsv", "itm_silver_point", "", "item1_id and item2_id is required")]
    [InlineData("Tables/masterLoginBonus.tsv", "\t1\t7\t", "\t1\t-7\t", "masterLoginBonus.tsv(#): error CONTENT: lgb_1_0001: bonus_count must be from 1 to 7")]
    [InlineData("Tables/masterLoginBonusReward.tsv", "\t10\t", "\t-1\t", "item_count must be above 0")]
    [InlineData("Tables/masterRarity.tsv", "\tN\t20\t", "\tN\t2000000000\t", "max_level must be from 2 to")]
    [InlineData("Tables/masterStage.tsv", "6\tsnd_002_1_00", "4\tgap_1_01_0", "can't be a reward here")]
    [InlineData("Tables/masterTowerShopItem.tsv", "\t2\tpit_0002", "\t6\tsnd_002_1_00", "can't be a reward here")]
    [InlineData("Tables/server_start.tsv", "pit_0002:3", "pit_9002:3", "server_start.tsv(#): error CONTENT: invalid entry \"pit_9002:3\" in items")]
    [InlineData("Tables/masterAdvertisement.tsv", "gch_0002_11", "gch_0002_12", "not found in masterGacha")]
    [InlineData("Tables/masterPurchaseSetItem.tsv", "pst_0001\t30", "pst_0001\t31", "pay_num 31 not found")]
    [InlineData("Tables/masterStage.tsv", "gal_1_01", "gal_1_99", "clear_gift_id: \"gal_1_99\" not found in masterGallery")]
    [InlineData("Tables/masterEvolution.tsv", "crd_11_0001\tcrd_12_0001", "crd_11_0001\tcrd_13_0001", "differs from masterEvolution")]
    [InlineData("Tables/masterLoginBonus.tsv", "2037-12-31", "2037-13-31", "invalid date")]
    [InlineData("Tables/masterGacha.tsv", "today+29 23:59:59", "today+30 15:00:00", "is too late")]
    [InlineData("Tables/masterGacha.tsv", "today+29 23:59:59", "today-1", "closes before it opens")]
    [InlineData("Tables/masterPurchaseSetItem.tsv", "today+20 23:59:59", "", "masterPurchaseSetItem.tsv(#): error CONTENT: pst_0003: set both open_at and close_at")]
    [InlineData("Tables/masterPurchaseBonus.tsv", "today\ttoday+6 23:59:59", "\t", "pbn_0001: open_at and close_at are required")]
    [InlineData("Tables/masterMission.tsv", "\t2\t1\t", "\t2\t999\t", "condition_value can't be above")]
    [InlineData("Tables/masterCard.tsv", "rarity", "rarety", "unknown column \"rarety\"")]
    [InlineData("Tables/masterItem.tsv", "9999", "many", "is not an integer")]
    [InlineData("Tables/masterMessage.tsv", "{0}", "{2}", "the placeholders must be")]
    [InlineData("Tables/masterHelp.tsv", "/help/01", "/help/99", "page help/99.html not found")]
    [InlineData("Scenario/ep01_01.txt", "ep01_01#retry", "ep01_01#again", "ep01_01.txt(#): error CONTENT: invalid label \"ep01_01#again\"")]
    [InlineData("Scenario/ep01_01.txt", "stg_01_0001", "stg_01_9999", "ep01_01.txt(#): error CONTENT: invalid stage")]
    [InlineData("Scenario/ep01_01.txt", "@shake", "@shakes", "ep01_01.txt(#): error CONTENT: unknown command @shakes")]
    [InlineData("Scenario/ep01_01.txt", "@bgm TOWER", "@bgm TOWERS", "ep01_01.txt(#): error CONTENT: invalid music")]
    [InlineData("Scenario/ep01_01.txt", "@voice VO_0001_10", "@voice VO_0001_99", "invalid voice")]
    [InlineData("Scenario/ep01_01.txt", "@bg hill", "@bg hall", "ep01_01.txt(#): error CONTENT: invalid place")]
    [InlineData("Scenario/ep01_01.txt", "mofu.01 こほん", "moff.01 こほん", "unknown character \"moff\"")]
    [InlineData("Scenario/ep01_01.txt", "mofu.01 こほん", "mofu.09 こほん", "mofu has no face \"09\"")]
    [InlineData("Scenario/ep01_01.txt", "@jump #goat", "@jump #goad", "invalid mark")]
    [InlineData("Scenario/ep01_01.txt", "- すぽん。", "- すぽん。|すぽん。|すぽん。|すぽん。", "too long")]
    [InlineData("Scenario/ep01_01.txt", "#goat\n", "#goat\n@jump #goat\n", "never ends")]
    public void Errors_in_the_content_are_reported(string file, string original, string modified, string error)
    {
        int lineNumber = FindLineNumber(original, Path.Combine(BuiltContent.Folder, file));
        string expected = error.Replace("(#)", $"({lineNumber})");
        Assert.Contains(FindErrorsAfter(file, text => text.Replace(original, modified)), message => message.Contains(expected));
    }

    /// <summary>The checked tables are generated, so errors must refer to the files that designers edit.</summary>
    [Fact]
    public void Errors_refer_to_the_files_that_designers_edit()
    {
        string error = Assert.Single(FindErrorsAfter("Tables/masterCard.tsv", text => text.Replace("crd_43_0001\tchr_0001", "crd_43_0001\tchr_0002")));
        int lineNumber = FindLineNumber("crd_41_0001", Path.Combine(BuiltContent.Root, "content/tables/cards.tsv"));
        Assert.StartsWith($"tables/cards.tsv({lineNumber}): error CONTENT: crd_43_0001: ", error);
    }

    [Theory]
    [InlineData("masterBingo")]
    [InlineData("masterUserRank")]
    [InlineData("masterTowerConfig")]
    public void Required_tables_must_not_be_empty(string table)
    {
        var errors = FindErrorsAfter($"Tables/{table}.tsv", static text => text[..text.IndexOf('\n')]);
        Assert.Contains(errors, error => error.Contains(table + ".tsv(1): error CONTENT: "));
    }

    /// <summary>The build must not fail just because a closing date has passed.</summary>
    [Theory]
    [InlineData("masterPurchaseSetItem", "today+20 23:59:59")]
    [InlineData("masterEvent", "today+10 15:00:00")]
    public void Rows_with_a_relative_opening_may_close_on_a_past_date(string table, string closing) =>
        Assert.Empty(FindErrorsAfter($"Tables/{table}.tsv", text => text.Replace(closing, "2020-01-31 23:59:59")));

    [Fact]
    public void Tables_saved_by_a_spreadsheet_can_be_read()
    {
        const string Idols = "crd_31_0001,crd_31_0002,crd_31_0003";
        Assert.Empty(FindErrorsAfter("Tables/masterGameConfig.tsv", SaveLikeSpreadsheet));

        // Spreadsheets add a byte order mark, put cells that contain commas in quotes, and use Windows line endings.
        static string SaveLikeSpreadsheet(string text) => "\uFEFF" + text.Replace(Idols, $"\"{Idols}\"").Replace("\n", "\r\n");
    }

    static int FindLineNumber(string text, string file) => File.ReadLines(file).TakeWhile(line => !line.Contains(text)).Count() + 1;

    /// <summary>Checks a copy of the content in which one file is changed.</summary>
    static IReadOnlyList<string> FindErrorsAfter(string file, Func<string, string> change)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
        try
        {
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
            return TableCheck.FindErrors(folder, Path.Combine(BuiltContent.Folder, "../places.tsv"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
