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
        string? Asked(string name) => http.Request.Query[name];
        string page = (string)http.Request.RouteValues["page"]!;
        if (page == "detail")
        {
            News? news = master.News.Find(news => $"{news.id}" == Asked("id"));
            return Documents.Send(http, news == null ? null : content.Find("Pages", $"information/{news.id}.html"));
        }

        MasterGacha? gacha = master.List.masterGacha.Find(row => row.id == Asked("gachaId"));
        MasterEvent? played = master.List.masterEvent.Find(row => row.id == Asked("eventId"));
        if (played != null && page is "event_detail" or "event_reward" && content.Find("Pages", $"information/{page}/{played!.id}.html") is { } written)
            return Documents.Send(http, written);
        MasterVote? vote = master.List.masterVote.Find(row => row.id == Asked("voteId"));
        string? html = page switch
        {
            "gacha_ratio" when gacha != null => Ratio(master, gacha),
            "gacha_detail" when gacha != null => Page(gacha.name, Detail(master, gacha)),
            "event_detail" when played != null => Page(played.name, Paragraph(played.detail_description)),
            "event_reward" when played != null => Page($"{played.name}のごほうび", Paragraph(played.reward_description)),
            "vote_detail" when vote != null => Page(vote.name, string.Concat(master.List.masterVoteCandidate
                .Where(row => row.vote_id == vote.id).Select(row => $"<h2>{Text(row.name)}</h2>{Paragraph(row.description)}"))),
            _ => null,
        };
        if (html == null)
            return Documents.Send(http, null);
        http.Response.ContentType = "text/html; charset=utf-8";
        return http.Response.WriteAsync(html);
    }

    static string Detail(MasterData master, MasterGacha gacha)
    {
        string picture = gacha.cost_item_id == Currencies.Jewel ? "<img src=\"/pages/pictures/Pages/gacha.png\" width=\"560\" alt=\"\">" : "";
        List<GachaRate> pools = Gacha.Pools(master, gacha, false);
        double rates = pools.Sum(pool => pool.rate);
        return picture + Paragraph(gacha.detail_description)
            + $"<h2>出るカード</h2><ul>{string.Concat(pools.Select(pool => $"<li>{Text(pool.name)} <b>{pool.rate / rates:0.##%}</b></li>"))}</ul>";
    }

    static string Ratio(MasterData master, MasterGacha gacha)
    {
        MasterGacha? promising = master.List.masterGacha.Find(row => row.group_id == gacha.group_id && row.fixed_count > 0);
        return Page($"{gacha.name}の提供割合", Draw(master, gacha, false, "カードの出る割合")
            + (promising == null ? "" : Draw(master, promising, true, $"{promising.draw_count}回のうち、おやくそくの{promising.fixed_count}回")));
    }

    static string Draw(MasterData master, MasterGacha gacha, bool promised, string title)
    {
        var html = new StringBuilder($"<h2>{title}</h2>");
        List<GachaRate> pools = Gacha.Pools(master, gacha, promised);
        double rates = pools.Sum(pool => pool.rate);
        foreach (GachaRate pool in pools)
        {
            List<GachaPoolCard> cards = [.. master.GachaPools[(pool.lottery_id, pool.pool)]];
            double weights = cards.Sum(card => card.weight);
            html.Append($"<h3>{Text(pool.name)}　{pool.rate / rates:0.##%}</h3><p>");
            html.AppendJoin("<br>", cards.Select(card => $"{Text(master.Card(card.card_id)!.name)}　{pool.rate / rates * card.weight / weights:0.###%}"));
            html.Append("</p>");
        }
        return html.ToString();
    }

    static string Page(string title, string body) =>
        $"<!DOCTYPE html><html lang=\"ja\"><head><meta charset=\"utf-8\"><link rel=\"stylesheet\" href=\"/pages/page.css\"><title>{Text(title)}</title></head>"
        + $"<body><h1>{Text(title)}</h1>{body}</body></html>";

    static string Paragraph(string text) => $"<p>{Text(text)}</p>";

    static string Text(string text) => WebUtility.HtmlEncode(text).Replace("\n", "<br>");
}
