namespace Velmira;

/// <summary>
/// Base class for the list entries of a <see cref="kx_UiRoot"/>, which code can look up by name or ID.
/// </summary>
public class UiListData
{
    public string name = "no_name";
    public int id;
}
