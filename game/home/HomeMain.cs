namespace Velmira;

/// <summary>The home screen. It leads to the menu while the rest is being built.</summary>
public class HomeMain : PlainMain
{
    /// <summary>The navigator has told of the current event since the title was last shown.</summary>
    public static bool InHomeDone;

    public override void PushNext()
    {
        MenuMain.in_Menu = false;
        base.PushNext();
    }
}
