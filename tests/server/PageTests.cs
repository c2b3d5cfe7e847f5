using net;

namespace Velmira.Tests;

public sealed class PageTests : ServerTests
{
    [Fact]
    public void Every_page_used_by_the_game_exists()
    {
        var master = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
        string[] agreements = ["Terms_of_Use", "Privacy_policy", "Copyright", "Act_on_settlement", "Act_on_Specified_Commercial_Transactions"];
        IEnumerable<string> gachas = master.masterGacha.Select(gacha => gacha.id);
        List<NoticeInfo> news = client.Post<ResponseUserHome>(new RequestUserHome()).notices;
        Assert.NotEmpty(news);
        string[] pages =
        [
            .. agreements.Select(name => $"/pages/agreement/{name}.html"),
            .. master.masterHelp.Select(help => "/pages" + help.path),
            .. news.Select(notice => $"/information/detail?id={notice.noticeId}"),
            .. gachas.Select(id => $"/information/gacha_ratio?gachaId={id}"),
            .. gachas.Select(id => $"/information/gacha_detail?gachaId={id}"),
        ];
        Assert.All(pages, page => Assert.Contains("<h1>", client.Get(page)));
        Assert.Contains("17%", client.Get("/information/gacha_ratio?gachaId=gch_0002_01"));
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
