using Velmira.Server;

namespace Velmira.Tests;

public class TableCheckTests
{
    [Fact]
    public void The_content_can_be_played() =>
        Assert.Empty(TableCheck.Faults(TestServer.Content));

    [Theory]
    [InlineData("Tables/masterStage.tsv", "itm_jewel", "itm_juwel", "\"itm_juwel\" is in no masterItem")]
    [InlineData("Tables/masterStage.tsv", "chr_0009", "chr_0099", "\"chr_0099\" is in no masterCharacter")]
    [InlineData("Tables/masterCard.tsv", "\t1000\t", "\t0\t", "hides the idol")]
    [InlineData("Tables/masterUserRank.tsv", "\t3\t1", "\t4\t1", "gap")]
    [InlineData("Tables/masterGacha.tsv", "\t11\t0", "\t10\t0", "not one draw of 1 and one of 11")]
    [InlineData("Tables/server_gacha_rate.tsv", "8000", "7000", "not 10000 in all")]
    [InlineData("Tables/masterLoginBonus.tsv", "2037-12-31", "2037-13-31", "is no time")]
    [InlineData("Tables/masterCard.tsv", "rarity", "rarety", "no column \"rarety\"")]
    [InlineData("Tables/masterItem.tsv", "9999", "many", "no whole number")]
    [InlineData("Tables/masterMessage.tsv", "{0}", "{2}", "places are")]
    [InlineData("Tables/masterHelp.tsv", "/help/01", "/help/99", "no page help/99.html")]
    [InlineData("Scenario/ep01_01.txt", "ep01_01#retry", "ep01_01#again", "leads nowhere")]
    public void A_slip_in_the_content_is_told(string table, string right, string wrong, string fault)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
        try
        {
            foreach (string part in new[] { "Tables", "Scenario" })
                foreach (string file in Directory.GetFiles(Path.Combine(TestServer.Content, part)))
                    File.Copy(file, Path.Combine(Directory.CreateDirectory(Path.Combine(folder, part)).FullName, Path.GetFileName(file)));
            string changed = Path.Combine(folder, table);
            string text = File.ReadAllText(changed);
            Assert.Contains(right, text);
            File.WriteAllText(changed, text.Replace(right, wrong));
            Assert.Contains(TableCheck.Faults(folder), line => line.Contains(fault));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }
}
