namespace Velmira.Server;

/// <summary>A news item. Its page is Pages/information/ID.html.</summary>
sealed class News
{
    public int id;
    public string banner_id, title;
    public int display_order;
    public string open_at, close_at;
}
