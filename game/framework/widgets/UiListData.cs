namespace Velmira;

/// <summary>An entry by which code reaches a widget of <see cref="kx_UiRoot"/>.</summary>
public class UiListData
{
    public string name = "no_name";
    public int id;
}
