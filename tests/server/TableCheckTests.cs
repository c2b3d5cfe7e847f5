using Velmira.Server;

namespace Velmira.Tests;

public class TableCheckTests
{
    [Fact]
    public void The_tables_can_be_played() =>
        Assert.Empty(TableCheck.Faults(Path.Combine(TestServer.Content, "Tables")));

    [Theory]
    [InlineData("masterStage", "itm_jewel", "itm_juwel", "\"itm_juwel\" is in no masterItem")]
    [InlineData("masterStage", "chr_0009", "chr_0099", "\"chr_0099\" is in no masterCharacter")]
    [InlineData("masterCard", "\t1000\t", "\t0\t", "hides the idol")]
    [InlineData("masterUserRank", "\t3\t1", "\t4\t1", "gap")]
    [InlineData("masterGacha", "\t11\t0", "\t10\t0", "not one draw of 1 and one of 11")]
    [InlineData("server_gacha_rate", "8000", "7000", "not 10000 in all")]
    [InlineData("masterLoginBonus", "2037-12-31", "2037-13-31", "is no time")]
    [InlineData("masterCard", "rarity", "rarety", "no column \"rarety\"")]
    [InlineData("masterItem", "9999", "many", "no whole number")]
    public void A_slip_in_a_table_is_told(string table, string right, string wrong, string fault)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
        try
        {
            foreach (string file in Directory.GetFiles(Path.Combine(TestServer.Content, "Tables")))
                File.Copy(file, Path.Combine(folder, Path.GetFileName(file)));
            string changed = Path.Combine(folder, table + ".tsv");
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
