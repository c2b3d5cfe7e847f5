namespace Velmira;

/// <summary>The root of a widget tree. Its lists give code access to widgets by name or ID.</summary>
public class kx_UiRoot : kx_ScreenAdjust
{
    public bool DontDestroy;
    public UiObjectData[] ObjList = [];
    public UiLabelData[] LabelList = [];
    public UiSpriteData[] SpriteList = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        if (DontDestroy)
            Self.Keep();
    }

    public SceneObject? GetObj(string name) => Find(ObjList, name)?.obj;

    public SceneObject? GetObj(int id) => Find(ObjList, id)?.obj;

    public Label? GetLabel(string name) => Find(LabelList, name)?.obj;

    public Label? GetLabel(int id) => Find(LabelList, id)?.obj;

    public Sprite? GetSprite(string name) => Find(SpriteList, name)?.obj;

    public Sprite? GetSprite(int id) => Find(SpriteList, id)?.obj;

    public void SetLabelText(string name, string text) => SetText(GetLabel(name), text);

    public void SetLabelText(int id, string text) => SetText(GetLabel(id), text);

    static T? Find<T>(T[] list, string name) where T : UiListData => Array.Find(list, entry => entry.name == name);

    static T? Find<T>(T[] list, int id) where T : UiListData => Array.Find(list, entry => entry.id == id);

    static void SetText(Label? label, string text)
    {
        if (label != null)
            label.Text = text;
    }
}
