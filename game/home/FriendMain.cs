namespace Velmira;

/// <summary>The list of friends. Whoever opens it says which list it is.</summary>
public class FriendMain : Component
{
    public enum ExecModeT
    {
        None = -1,
        Hello,
        Welcome,
        Goodbye,
        Search,
        SearchResult,
        Request,
        Petition,
    }

    public static ExecModeT ExecMode = ExecModeT.Hello;
}
