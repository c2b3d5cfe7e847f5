namespace Velmira;

/// <summary>An event whose stages hold pieces of records.</summary>
public class StoryEventSndCollection : StoryEventPanel
{
    public SceneObject EventObj;

    public override void MakeHud()
    {
        base.MakeHud();
        SetBanner(EventObj.Child(0));
        EventObj.Child(1).SetActive(IsOpen);
        EventObj.Child(2).SetActive(!IsOver);
        SetStamina(EventObj.Child(4), IsOpen);
        SetTimes(EventObj.Child(5), EventObj.Child(6), EventObj.Child(7));
        SetItemCount(EventObj.Child(8));
    }
}
