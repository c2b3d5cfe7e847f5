/*
 * Answers requests for information pages with HTML from one of two sources. Send first asks
 * FindFile for a prepared file and fills in its placeholders with InsertValues. Without a file,
 * Build creates the page from the master data row that the query names. If that gives null too,
 * the response is a 404. All the methods work only on the MasterData passed to them and keep no
 * state, so a page always matches the tables of its request.
 */
using System.Net;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;
using net;

namespace Velmira.Server;

/// <summary>
/// Serves pages about a news item, event, vote or gacha. Gacha draws use the same rates that these pages show.
/// </summary>
static partial class Information
{
    public static Task Send(HttpContext http, ContentFiles content, MasterData master)
    {
        string page = (string)http.Request.RouteValues["page"]!;
        string? file = FindFile(http.Request.Query, content, master, page);
        // A prepared file takes precedence over a built page. Events without a file fall back to
        // the descriptions in their row, but Build has no case for "detail", so a news item
        // without a file gives a 404. Placeholders are replaced only in files.
        string? html = file == null ? Build(http.Request.Query, master, page) : InsertValues(File.ReadAllText(file), master);
        if (html == null)
            return Documents.SendNotFound(http);
        http.Response.ContentType = "text/html; charset=utf-8";
        return http.Response.WriteAsync(html);
    }

    /// <summary>Returns the HTML file for a news item or an event, or null if it has none.</summary>
    static string? FindFile(IQueryCollection query, ContentFiles content, MasterData master, string page)
    {
        if (page == "detail")
        {
            // Compares the id as text, so a malformed one needs no parsing and just finds nothing.
            // The file name below uses the id of the row that was found, not the text from the
            // query.
            News? news = master.News.Find(news => $"{news.id}" == query["id"]);
            return news == null ? null : content.Find("Pages", $"information/{news.id}.html");
        }

        if (page is not ("event_detail" or "event_reward"))
            return null;

        MasterEvent? gameEvent = FindEvent(query, master);
        return gameEvent == null ? null : content.Find("Pages", $"information/{page}/{gameEvent.id}.html");
    }

    /// <summary>
    /// Seasonal values go in first, so date placeholders inside them are replaced as well.
    /// </summary>
    static string InsertValues(string html, MasterData master) =>
        InsertDates(SeasonalContent.InsertValues(html, SeasonalContent.GetIndex(master.Season)), master);

    /// <summary>Replaces placeholders such as {evt_0004.open_at} with the date of the event or vote.</summary>
    static string InsertDates(string html, MasterData master) => DatePlaceholder().Replace(html, placeholder =>
    {
        string id = placeholder.Groups["id"].Value;
        MasterEvent? gameEvent = master.List.masterEvent.Find(row => row.id == id);
        MasterVote? vote = master.List.masterVote.Find(row => row.id == id);

        // If an event and a vote share an id, the event's date wins.
        string? date = placeholder.Groups["column"].Value == "open_at"
            ? gameEvent?.open_at ?? vote?.open_at
            : gameEvent?.close_at ?? vote?.close_at;
        // A placeholder with an unknown id stays in the page as it is. A date that can't be parsed
        // becomes the default value and shows as 1月1日.
        return date == null ? placeholder.Value : FormatDay(JapanTime.ParseDate(date));
    });

    [GeneratedRegex(@"\{(?<id>\w+)\.(?<column>open_at|close_at)\}")]
    private static partial Regex DatePlaceholder();

    static string FormatDay(DateTime date) => date.ToString("M月d日");

    /// <summary>Builds a page from the master data. Returns null if there is no such page.</summary>
    static string? Build(IQueryCollection query, MasterData master, string page)
    {
        // The query normally names only one of these. The others stay null, and the guards in the
        // switch turn a page without its row into null.
        MasterGacha? gacha = master.List.masterGacha.Find(row => row.id == query["gachaId"]);
        MasterEvent? gameEvent = FindEvent(query, master);
        MasterVote? vote = master.List.masterVote.Find(row => row.id == query["voteId"]);

        return page switch
        {
            "gacha_ratio" when gacha != null => BuildRatesPage(master, gacha),
            "gacha_detail" when gacha != null => BuildPage(gacha.name, BuildGachaDetails(master, gacha)),
            "event_detail" when gameEvent != null => BuildPage(gameEvent.name, BuildParagraph(gameEvent.detail_description)),
            "event_reward" when gameEvent != null => BuildPage($"{gameEvent.name}のごほうび", BuildParagraph(gameEvent.reward_description)),
            "vote_detail" when vote != null => BuildPage(vote.name, BuildVoteDates(master, vote) + BuildCandidates(master, vote)),
            _ => null,
        };
    }

    static MasterEvent? FindEvent(IQueryCollection query, MasterData master) =>
        master.List.masterEvent.Find(row => row.id == query["eventId"]);

    /// <summary>Says when the vote ends and when the next one starts.</summary>
    static string BuildVoteDates(MasterData master, MasterVote vote)
    {
        DateTime end = JapanTime.ParseDate(vote.close_at);
        (string Name, DateTime Start) next = master.List.masterVote.SelectMany(other => GetStarts(master, other))
            .Where(other => other.Start > end).OrderBy(other => other.Start).FirstOrDefault();

        string dates = BuildParagraph($"投票は、{FormatDay(end)}まで。ほしふり港の人たちも、さんかします。");
        if (next.Name != null)
            dates += BuildParagraph($"つぎの投票「{next.Name}」は、{FormatDay(next.Start)}からです。");
        return dates;
    }

    /// <summary>Returns when a vote starts in this season and, if it repeats, in the next one.</summary>
    static IEnumerable<(string Name, DateTime Start)> GetStarts(MasterData master, MasterVote vote)
    {
        DateTime start = JapanTime.ParseDate(vote.open_at);
        yield return (vote.name, start);
        // The tables contain only this season's dates. Without the shifted start, the last vote of
        // a season would have no successor.
        if (!master.HasFixedDates(vote.id))
            yield return (vote.name, start.AddDays(Calendar.DaysPerSeason));
    }

    static string BuildCandidates(MasterData master, MasterVote vote) =>
        string.Concat(from candidate in master.List.masterVoteCandidate
                      where candidate.vote_id == vote.id
                      select $"<h2>{ToHtml(candidate.name)}</h2>{BuildParagraph(candidate.description)}");

    static string BuildGachaDetails(MasterData master, MasterGacha gacha)
    {
        MasterBanner? banner = master.List.masterBanner.Find(row => row.id == gacha.image_path);
        string image = banner == null ? "" : $"<img src=\"/pages/pictures/Banner/{banner.image_path}_L_st.png\" width=\"560\" alt=\"\">";

        List<GachaRate> pools = Gacha.GetPools(master, gacha, isGuaranteed: false);
        // Rates are relative and needn't add up to 100. A pool with rate 3 next to one with 17
        // gets 3 / 20, shown as 15%.
        double totalRate = pools.Sum(pool => pool.rate);
        IEnumerable<string> items = pools.Select(pool => $"<li>{ToHtml(pool.name)} <b>{pool.rate / totalRate:0.##%}</b></li>");
        return $"{image}{BuildParagraph(gacha.detail_description)}<h2>出るカード</h2><ul>{string.Concat(items)}</ul>";
    }

    static string BuildRatesPage(MasterData master, MasterGacha gacha)
    {
        // Looks for a gacha in the same group that guarantees cards, which may be this one. Its
        // table is added below the normal one, because guaranteed draws have their own pools.
        MasterGacha? guaranteed = master.List.masterGacha.Find(row => row.group_id == gacha.group_id && row.fixed_count > 0);
        string rates = BuildRatesTable(master, gacha, isGuaranteed: false, "カードの出る割合");
        if (guaranteed != null)
        {
            string? rarity = master.List.masterRarity.Find(row => row.rarity == guaranteed.fixed_rarity)?.name;
            rates += BuildRatesTable(master, guaranteed, isGuaranteed: true, $"{guaranteed.draw_count}回のうち、かならず{rarity}以上が出る{guaranteed.fixed_count}回");
        }

        return BuildPage($"{gacha.name}の提供割合", rates);
    }

    static string BuildRatesTable(MasterData master, MasterGacha gacha, bool isGuaranteed, string title)
    {
        var html = new StringBuilder($"<h2>{title}</h2>");
        List<GachaRate> pools = Gacha.GetPools(master, gacha, isGuaranteed);
        double totalRate = pools.Sum(pool => pool.rate);

        foreach (GachaRate pool in pools)
        {
            // Copied to a list because the cards are read twice, for the total weight and for the
            // output.
            List<GachaPoolCard> cards = [.. master.GachaPools[(pool.lottery_id, pool.pool)]];
            double totalWeight = cards.Sum(card => card.weight);
            double poolChance = pool.rate / totalRate;

            html.Append($"<h3>{ToHtml(pool.name)}　{poolChance:0.##%}</h3><p>");
            // A card's chance is its pool's chance times its share of the weight. In a pool with
            // 15%, cards with weights 1 and 4 get 3% and 12%. Each card in a pool must exist in
            // the master data, or the page fails.
            html.AppendJoin("<br>", cards.Select(card => $"{ToHtml(master.FindCard(card.card_id)!.name)}　{poolChance * card.weight / totalWeight:0.###%}"));
            html.Append("</p>");
        }

        return html.ToString();
    }

    /// <summary>
    /// Encodes the title but inserts the body unchanged, so callers must pass finished HTML with
    /// its texts already encoded.
    /// </summary>
    static string BuildPage(string title, string body) =>
        $"<!DOCTYPE html><html lang=\"ja\"><head><meta charset=\"utf-8\"><link rel=\"stylesheet\" href=\"/pages/page.css\"><title>{ToHtml(title)}</title></head>"
        + $"<body><h1>{ToHtml(title)}</h1>{body}</body></html>";

    static string BuildParagraph(string text) => $"<p>{ToHtml(text)}</p>";

    /// <summary>
    /// Encode before adding the line breaks. The other way round, the br tags would be encoded too
    /// and appear as text.
    /// </summary>
    static string ToHtml(string text) => WebUtility.HtmlEncode(text).Replace("\n", "<br>");
}
