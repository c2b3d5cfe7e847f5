namespace Velmira;

/// <summary>
/// Base class for the list entries of a <see cref="kx_UiRoot"/>. Code can look up the entries by name or ID.
/// </summary>
public class UiListData
{
    public string name = "no_name";
    public int id;
}
