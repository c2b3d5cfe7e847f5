namespace Velmira;

public class UiLabelData : UiListData
{
    public Label obj;
}
