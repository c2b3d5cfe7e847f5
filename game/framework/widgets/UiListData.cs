namespace Velmira;

/// <summary>A widget that code can access by name or ID through <see cref="kx_UiRoot"/>.</summary>
public class UiListData
{
    public string name = "no_name";
    public int id;
}
