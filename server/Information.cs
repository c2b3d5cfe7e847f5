using System.Net;
using System.Text;
using Microsoft.AspNetCore.Http;
using net;

namespace Velmira.Server;

/// <summary>The pages about one piece of news, event, vote or gacha. A gacha's rates are those that its draws use.</summary>
static class Information
{
    public static Task Send(HttpContext http, ContentFiles content, MasterData master)
    {
        string? GetQueryValue(string name) => http.Request.Query[name];
        string page = (string)http.Request.RouteValues["page"]!;
        if (page == "detail")
        {
            News? news = master.News.Find(news => $"{news.id}" == GetQueryValue("id"));
            return Documents.Send(http, news == null ? null : content.Find("Pages", $"information/{news.id}.html"));
        }

        MasterGacha? gacha = master.List.masterGacha.Find(row => row.id == GetQueryValue("gachaId"));
        MasterEvent? gameEvent = master.List.masterEvent.Find(row => row.id == GetQueryValue("eventId"));
        if (gameEvent != null && page is "event_detail" or "event_reward" && content.Find("Pages", $"information/{page}/{gameEvent!.id}.html") is { } pageFile)
            return Documents.Send(http, pageFile);
        MasterVote? vote = master.List.masterVote.Find(row => row.id == GetQueryValue("voteId"));
        string? html = page switch
        {
            "gacha_ratio" when gacha != null => BuildRatesPage(master, gacha),
            "gacha_detail" when gacha != null => BuildPage(gacha.name, BuildGachaDetails(master, gacha)),
            "event_detail" when gameEvent != null => BuildPage(gameEvent.name, BuildParagraph(gameEvent.detail_description)),
            "event_reward" when gameEvent != null => BuildPage($"{gameEvent.name}のごほうび", BuildParagraph(gameEvent.reward_description)),
            "vote_detail" when vote != null => BuildPage(vote.name, string.Concat(master.List.masterVoteCandidate
                .Where(row => row.vote_id == vote.id).Select(row => $"<h2>{ToHtml(row.name)}</h2>{BuildParagraph(row.description)}"))),
            _ => null,
        };
        if (html == null)
            return Documents.Send(http, null);
        http.Response.ContentType = "text/html; charset=utf-8";
        return http.Response.WriteAsync(html);
    }

    static string BuildGachaDetails(MasterData master, MasterGacha gacha)
    {
        string image = gacha.cost_item_id == Currencies.Jewel ? "<img src=\"/pages/pictures/Pages/gacha.png\" width=\"560\" alt=\"\">" : "";
        List<GachaRate> pools = Gacha.GetPools(master, gacha, false);
        double totalRate = pools.Sum(pool => pool.rate);
        return image + BuildParagraph(gacha.detail_description)
            + $"<h2>出るカード</h2><ul>{string.Concat(pools.Select(pool => $"<li>{ToHtml(pool.name)} <b>{pool.rate / totalRate:0.##%}</b></li>"))}</ul>";
    }

    static string BuildRatesPage(MasterData master, MasterGacha gacha)
    {
        MasterGacha? guaranteed = master.List.masterGacha.Find(row => row.group_id == gacha.group_id && row.fixed_count > 0);
        return BuildPage($"{gacha.name}の提供割合", BuildRatesTable(master, gacha, false, "カードの出る割合")
            + (guaranteed == null ? "" : BuildRatesTable(master, guaranteed, true, $"{guaranteed.draw_count}回のうち、おやくそくの{guaranteed.fixed_count}回")));
    }

    static string BuildRatesTable(MasterData master, MasterGacha gacha, bool isGuaranteed, string title)
    {
        var html = new StringBuilder($"<h2>{title}</h2>");
        List<GachaRate> pools = Gacha.GetPools(master, gacha, isGuaranteed);
        double totalRate = pools.Sum(pool => pool.rate);
        foreach (GachaRate pool in pools)
        {
            List<GachaPoolCard> cards = [.. master.GachaPools[(pool.lottery_id, pool.pool)]];
            double totalWeight = cards.Sum(card => card.weight);
            html.Append($"<h3>{ToHtml(pool.name)}　{pool.rate / totalRate:0.##%}</h3><p>");
            html.AppendJoin("<br>", cards.Select(card => $"{ToHtml(master.Card(card.card_id)!.name)}　{pool.rate / totalRate * card.weight / totalWeight:0.###%}"));
            html.Append("</p>");
        }
        return html.ToString();
    }

    static string BuildPage(string title, string body) =>
        $"<!DOCTYPE html><html lang=\"ja\"><head><meta charset=\"utf-8\"><link rel=\"stylesheet\" href=\"/pages/page.css\"><title>{ToHtml(title)}</title></head>"
        + $"<body><h1>{ToHtml(title)}</h1>{body}</body></html>";

    static string BuildParagraph(string text) => $"<p>{ToHtml(text)}</p>";

    static string ToHtml(string text) => WebUtility.HtmlEncode(text).Replace("\n", "<br>");
}
