using System.Text;

namespace Velmira.Tests.Framework;

public class CsvTests
{
    [Fact]
    public void Reader_returns_the_fields_of_a_line_in_order()
    {
        var csv = CreateReader("a, b ,,c\r\n");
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
        var csv = CreateReader("12,-3.5,9876543210,b\n");
        Assert.Equal(12, csv.GetItemInt());
        Assert.Equal(-3.5f, csv.GetItemFloat());
        Assert.Equal(9876543210, csv.GetItemLong());
        Assert.Equal(0, csv.GetItemInt());
    }

    [Fact]
    public void Reader_can_go_to_the_next_line_and_back_to_the_top()
    {
        var csv = CreateReader("a,b\n1,2\n");

        Assert.True(csv.NextLine());
        Assert.Equal("1", csv.GetItemString());

        csv.MoveTop();
        Assert.Equal("a", csv.GetItemString());
    }

    [Fact]
    public void Reader_can_skip_a_field()
    {
        var csv = CreateReader("a,b\n");

        Assert.True(csv.NextItem());

        Assert.Equal("b", csv.GetItemString());
    }

    [Fact]
    public void Reader_returns_nothing_after_the_last_line()
    {
        var csv = CreateReader("the only line\n");

        Assert.False(csv.NextLine());

        Assert.True(csv.IsEOF());
        Assert.Equal(-1, csv.GetItemSize());
        Assert.Equal("", csv.GetItemString());
    }

    [Fact]
    public void Text_after_the_last_line_feed_is_ignored()
    {
        var csv = CreateReader("a,b\nignored");
        Assert.Equal("a,b", csv.GetLine(0));
        Assert.Equal("", csv.GetLine(1));

        var csvWithoutLineFeed = CreateReader("ignored");
        Assert.True(csvWithoutLineFeed.IsEOF());
    }

    [Fact]
    public void Table_is_read_by_column_and_row()
    {
        var table = new kx_ParserCsv();
        table.ReadString("1,2,3\r\n4,5\n");
        Assert.Equal(3, table.GetSizeX());
        Assert.Equal(2, table.GetSizeY());

        Assert.Equal(3, table.GetInt(cx: 2, cy: 0));
        Assert.Equal("4", table.GetString(cx: 0, cy: 1));
    }

    [Fact]
    public void Missing_cells_are_null_or_0()
    {
        var table = new kx_ParserCsv();
        table.ReadString("1,2,3\n4,5\n");

        Assert.Null(table.GetString(cx: 2, cy: 1));
        Assert.Null(table.GetString(cx: 0, cy: 2));
        // A vector consists of three cells, but the second row has only two.
        Assert.Equal(new(4, 5, 0), table.GetVector3(cx: 0, cy: 1));
    }

    [Fact]
    public void Table_can_have_another_separator()
    {
        var table = new kx_ParserCsv();
        table.ChangeDivideChar('\t');

        table.ReadString("a\tb\n");

        Assert.Equal("b", table.GetString(cx: 1, cy: 0));
    }

    /// <summary>It is usually the empty text after the last line feed.</summary>
    [Fact]
    public void Last_line_without_a_comma_is_not_a_row()
    {
        var table = new kx_ParserCsv();
        table.ReadString("a,b\nc");
        Assert.Equal(1, table.GetSizeY());
    }

    [Fact]
    public void Reading_fails_if_the_text_is_null_but_not_if_it_is_empty()
    {
        Assert.True(new CsvReader().Open(new TextAsset([])));
        Assert.False(new CsvReader().Open((TextAsset?)null));

        Assert.True(new kx_ParserCsv().ReadString(""));
        Assert.False(new kx_ParserCsv().ReadString(null));
    }

    static CsvReader CreateReader(string text)
    {
        var reader = new CsvReader();
        reader.Open(new TextAsset(Encoding.UTF8.GetBytes(text)));
        return reader;
    }
}
