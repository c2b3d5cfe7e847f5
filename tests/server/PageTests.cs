using net;

namespace Velmira.Tests;

public sealed class PageTests : ServerTests
{
    [Fact]
    public void Every_page_used_by_the_game_exists()
    {
        List<NoticeInfo> news = client.Post<ResponseUserHome>(new RequestUserHome()).notices;
        string[] agreements = ["Terms_of_Use", "Privacy_policy", "Copyright", "Act_on_settlement", "Act_on_Specified_Commercial_Transactions"];
        string[] pages =
        [
            .. agreements.Select(name => $"/pages/agreement/{name}.html"),
            .. Tables.masterHelp.Select(help => "/pages" + help.path),
            .. news.Select(notice => $"/information/detail?id={notice.noticeId}"),
            .. Tables.masterGacha.Select(gacha => $"/information/gacha_ratio?gachaId={gacha.id}"),
            .. Tables.masterGacha.Select(gacha => $"/information/gacha_detail?gachaId={gacha.id}"),
        ];

        Assert.NotEmpty(news);
        Assert.All(pages, page => Assert.Contains("<h1>", client.Get(page)));
    }

    [Fact]
    public void Help_lists_every_unit_with_its_bonus()
    {
        string page = client.Get("/pages/help/11.html");
        Assert.All(Tables.masterCombo, unit => Assert.Contains($"<h3>{unit.name}　♥{unit.point:N0}</h3>", page));
    }

    [Fact]
    public void Weekly_news_shows_the_dates_of_events_and_votes()
    {
        const int FirstWeek = 3, SecondWeek = 9, ThirdWeek = 10, FourthWeek = 11, LastDays = 13;
        string[] pages = [.. new[] { FirstWeek, SecondWeek, ThirdWeek, FourthWeek, LastDays }.Select(id => client.Get($"/information/detail?id={id}"))];

        string recordHunt = Tables.masterEvent.Find(row => row.id == "evt_0004")!.open_at;
        Assert.Contains($"レコードさがしの夜 <b>{ParseTime(recordHunt):M月d日}から", pages[1]);
        Assert.All(pages, page => Assert.DoesNotContain("{", page));
    }

    [Fact]
    public void Vote_page_says_when_the_next_vote_starts()
    {
        MasterVote first = Tables.masterVote[0], last = Tables.masterVote[^1];

        // The votes repeat every season.
        Assert.Contains($"{first.name}」は、{ParseTime(first.open_at) + OneSeason:M月d日}から", client.Get($"/information/vote_detail?voteId={last.id}"));
        Assert.Contains($"{last.name}」は、{ParseTime(last.open_at):M月d日}から", client.Get($"/information/vote_detail?voteId={first.id}"));
    }

    [Fact]
    public void Gacha_page_shows_the_chance_of_each_rarity()
    {
        string page = client.Get("/information/gacha_ratio?gachaId=gch_0002_01");

        // The rates from server_gacha_rate.tsv.
        Assert.Contains("PR　3%", page);
        Assert.Contains("SR　17%", page);
        Assert.Contains("R　80%", page);
    }

    [Theory]
    [InlineData("/pages/..%2fTables/masterCard.tsv")]
    [InlineData("/pages/%2fetc/passwd")]
    [InlineData("/bundles/1/Android/..%2F..%2Fdata%2Fplayers.db")]
    [InlineData("/information/detail?id=../../Tables/masterCard")]
    public void Paths_cannot_leave_the_content_folder(string path)
    {
        using var http = new HttpClient();

        using HttpResponseMessage response = http.Send(new HttpRequestMessage(HttpMethod.Get, server.Address + path));

        Assert.Equal(404, (int)response.StatusCode);
    }
}
