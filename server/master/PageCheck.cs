namespace Velmira.Server;

/// <summary>Tells which pages the tables name in vain.</summary>
static class PageCheck
{
    public static IEnumerable<string> Faults(string contentFolder, MasterData tables)
    {
        string pages = Path.Combine(contentFolder, "Pages");
        string[] named =
            [.. tables.List.masterHelp.Select(help => help.path.TrimStart('/')), .. tables.News.Select(news => $"information/{news.id}.html")];
        return named.Where(page => !File.Exists(Path.Combine(pages, page))).Select(page => $"there is no page {page}");
    }
}
