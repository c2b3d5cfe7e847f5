namespace Velmira;

/// <summary>An item in the list of the tower shop.</summary>
public sealed class TowerShopRow : Component
{
    public Sprite Icon = null!, Bell = null!;
    public Label Name = null!, Price = null!, Rest = null!;
    public Button Exchange = null!;
}
