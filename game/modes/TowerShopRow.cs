namespace Velmira;

public sealed class TowerShopRow : Component
{
    public Sprite Icon = null!, Bell = null!;
    public Label Name = null!, Price = null!, Rest = null!;
    public Button Exchange = null!;
}
