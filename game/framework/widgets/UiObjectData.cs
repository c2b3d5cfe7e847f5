namespace Velmira;

public class UiObjectData : UiListData
{
    public SceneObject obj;
}
