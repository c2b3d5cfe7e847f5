using System.Text;

namespace Velmira.Tests.Framework;

public class CsvTests
{
    [Fact]
    public void Reader_returns_the_fields_in_order()
    {
        var csv = Open("a, b ,,c\r\n,12,-3.5,9876543210\nlost");

        Assert.Equal(4, csv.GetItemSize());
        Assert.Equal(["a", " b ", "", "c", ""], Enumerable.Range(0, 5).Select(_ => csv.GetItemString()));
        Assert.True(csv.NextLine());
        Assert.Equal("", csv.GetItemString());
        Assert.Equal(12, csv.GetItemInt());
        Assert.Equal(-3.5f, csv.GetItemFloat());
        Assert.Equal(9876543210, csv.GetItemLong());
        Assert.False(csv.NextLine());
        Assert.True(csv.IsEOF());
        Assert.Equal(-1, csv.GetItemSize());
        Assert.Equal("", csv.GetItemString());

        csv.MoveTop();
        Assert.True(csv.NextItem());
        Assert.Equal(0, csv.GetItemInt());
        Assert.Equal("a, b ,,c", csv.GetLine(0));
        Assert.Equal("", csv.GetLine(2));
    }

    [Fact]
    public void Text_without_a_line_feed_has_no_lines()
    {
        Assert.True(Open("12").IsEOF());
        Assert.False(new CsvReader().Open((TextAsset)null!));
    }

    [Fact]
    public void Table_is_read_by_column_and_row()
    {
        var table = new kx_ParserCsv();
        Assert.True(table.ReadString("1,2,3\r\n4,5\n"));
        Assert.Equal((3, 2), (table.GetSizeX(), table.GetSizeY()));
        Assert.Equal(3, table.GetInt(2, 0));
        Assert.Equal(new(4, 5, 0), table.GetVector3(0, 1));
        Assert.Null(table.GetString(2, 1));
        Assert.Null(table.GetString(0, 2));

        table.ChangeDivideChar('\t');
        table.ReadString("a\tb\nc");
        Assert.Equal(("b", 1), (table.GetString(1, 0), table.GetSizeY()));
        Assert.False(table.ReadString(null));
    }

    static CsvReader Open(string text)
    {
        var reader = new CsvReader();
        Assert.True(reader.Open(new TextAsset(Encoding.UTF8.GetBytes(text))));
        return reader;
    }
}
