namespace Velmira;

public class UiSpriteData : UiListData
{
    public Sprite obj;
}
