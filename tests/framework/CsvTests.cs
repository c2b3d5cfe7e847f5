using System.Text;

namespace Velmira.Tests.Framework;

public class CsvTests
{
    [Fact]
    public void Reader_returns_the_fields_of_a_line_in_order()
    {
        var csv = Open("a, b ,,c\r\n");
        Assert.Equal(4, csv.GetItemSize());

        Assert.Equal("a", csv.GetItemString());
        Assert.Equal(" b ", csv.GetItemString());
        Assert.Equal("", csv.GetItemString());
        Assert.Equal("c", csv.GetItemString());

        // There are no more fields.
        Assert.Equal("", csv.GetItemString());
    }

    [Fact]
    public void Reader_parses_numbers_and_returns_0_for_other_text()
    {
        var csv = Open("12,-3.5,9876543210,b\n");
        Assert.Equal(12, csv.GetItemInt());
        Assert.Equal(-3.5f, csv.GetItemFloat());
        Assert.Equal(9876543210, csv.GetItemLong());
        Assert.Equal(0, csv.GetItemInt());
    }

    [Fact]
    public void Reader_moves_between_lines_and_fields()
    {
        var csv = Open("a,b\r\n,c\n");

        Assert.True(csv.NextLine());
        Assert.Equal("", csv.GetItemString());
        Assert.Equal("c", csv.GetItemString());

        csv.MoveTop();
        Assert.True(csv.NextItem());
        Assert.Equal("b", csv.GetItemString());
        Assert.Equal("a,b", csv.GetLine(0));
    }

    [Fact]
    public void Text_after_the_last_line_feed_is_ignored()
    {
        var csv = Open("a\nignored");
        Assert.Equal("", csv.GetLine(1));

        Assert.False(csv.NextLine());
        Assert.True(csv.IsEOF());
        Assert.Equal(-1, csv.GetItemSize());
        Assert.Equal("", csv.GetItemString());

        Assert.True(Open("ignored").IsEOF());
    }

    [Fact]
    public void Table_is_read_by_column_and_row()
    {
        var table = new kx_ParserCsv();
        Assert.True(table.ReadString("1,2,3\r\n4,5\n"));
        Assert.Equal(3, table.GetSizeX());
        Assert.Equal(2, table.GetSizeY());

        Assert.Equal(3, table.GetInt(2, 0));
        Assert.Equal(new(4, 5, 0), table.GetVector3(0, 1));

        Assert.Null(table.GetString(2, 1));
        Assert.Null(table.GetString(0, 2));
    }

    [Fact]
    public void Table_can_have_another_separator()
    {
        var table = new kx_ParserCsv();
        table.ChangeDivideChar('\t');

        table.ReadString("a\tb\nc");

        Assert.Equal("b", table.GetString(1, 0));
        // A last line without a separator isn't a row.
        Assert.Equal(1, table.GetSizeY());
    }

    [Fact]
    public void Missing_text_cannot_be_read()
    {
        Assert.False(new CsvReader().Open((TextAsset?)null));
        Assert.False(new kx_ParserCsv().ReadString(null));
    }

    static CsvReader Open(string text)
    {
        var reader = new CsvReader();
        Assert.True(reader.Open(new TextAsset(Encoding.UTF8.GetBytes(text))));
        return reader;
    }
}
