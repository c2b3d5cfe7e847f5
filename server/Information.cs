using System.Net;
using System.Text;
using Microsoft.AspNetCore.Http;
using net;

namespace Velmira.Server;

/// <summary>The pages about one piece of news or one gacha. A gacha's rates are those that its draws use.</summary>
static class Information
{
    public static Task Send(HttpContext http, ContentFiles content, MasterData master)
    {
        IQueryCollection query = http.Request.Query;
        string page = (string)http.Request.RouteValues["page"]!;
        MasterGacha? gacha = master.List.masterGacha.Find(row => row.id == query["gachaId"]);
        string? html = page switch
        {
            "gacha_ratio" when gacha != null => Ratio(master, gacha),
            "gacha_detail" when gacha != null => Detail(gacha),
            _ => null,
        };
        if (html == null)
        {
            News? news = page == "detail" ? master.News.Find(news => $"{news.id}" == query["id"]) : null;
            return Documents.Send(http, news == null ? null : content.Find("Pages", $"information/{news.id}.html"));
        }
        http.Response.ContentType = "text/html; charset=utf-8";
        return http.Response.WriteAsync(html);
    }

    static string Detail(MasterGacha gacha) => Page(gacha.name, $"<p>{Text(gacha.detail_description)}</p>");

    static string Ratio(MasterData master, MasterGacha gacha)
    {
        var body = new StringBuilder();
        MasterGacha? many = master.List.masterGacha.Find(row => row.group_id == gacha.group_id && row.fixed_count > 0);
        Draw(body, master, gacha, false, "でる割合");
        if (many != null)
            Draw(body, master, many, true, $"{many.draw_count}回のうち{many.fixed_count}回の割合");
        return Page($"{gacha.name}の提供割合", body.ToString());
    }

    static void Draw(StringBuilder body, MasterData master, MasterGacha gacha, bool promised, string title)
    {
        List<GachaRate> pools = Gacha.Pools(master, gacha, promised);
        double all = pools.Sum(pool => pool.rate);
        body.Append($"<h2>{title}</h2>");
        foreach (GachaRate pool in pools)
        {
            List<GachaPoolCard> cards = [.. master.GachaPools[(pool.lottery_id, pool.pool)]];
            double weight = cards.Sum(card => card.weight);
            body.Append($"<h3>{Text(pool.pool)}　{pool.rate / all:0.##%}</h3><ul>");
            foreach (GachaPoolCard card in cards)
                body.Append($"<li>{Text(master.Card(card.card_id)!.name)}　{pool.rate / all * card.weight / weight:0.###%}</li>");
            body.Append("</ul>");
        }
    }

    static string Page(string title, string body) =>
        $"<!DOCTYPE html><html lang=\"ja\"><head><meta charset=\"utf-8\"><title>{Text(title)}</title></head><body><h1>{Text(title)}</h1>{body}</body></html>";

    static string Text(string text) => WebUtility.HtmlEncode(text).Replace("\n", "<br>");
}
