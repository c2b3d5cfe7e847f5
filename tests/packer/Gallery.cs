namespace Velmira.Tests;

/// <summary>Shows everything that the content build creates, page by page: controls, idols, cards and icons.</summary>
public sealed class Gallery : Component
{
    public SceneObject Kit, Dialog;
    public Grid Pictures;
    public Label Caption;

    int page;

    public void Turn(int pageCount)
    {
        page = (page + pageCount + Pages.Length) % Pages.Length;
        Show();
    }

    (string Title, Action Fill)[] Pages =>
    [
        ("キット", () => Kit.SetActive(true)),
        ("まど", () => Dialog.SetActive(true)),
        ("アイドル", () => Fill("Character", columns: 7, width: 88, height: 88, isEncrypted: true, IsCostume)),
        ("カード N", () => AddIdolCards('a')),
        ("カード R", () => AddIdolCards('b')),
        ("カード SR", () => AddIdolCards('c')),
        ("カード PR", () => AddIdolCards('d')),
        ("素材", () => AddCards(name => !IsIdol(name))),
        ("バナー", () => Fill("Banner", columns: 3, width: 200, height: 78, isEncrypted: false)),
        ("アイコン", AddIcons),
    ];

    protected override void OnStart() => Show();

    void Show()
    {
        foreach (SceneObject old in Pictures.Self.Children) old.End();
        Kit.SetActive(false);
        Dialog.SetActive(false);
        Caption.Text = Pages[page].Title;
        Pages[page].Fill();
        Pictures.Reposition();
    }

    void AddIdolCards(char costume) => AddCards(name => IsIdol(name) && name.TrimEnd('2').EndsWith(costume));

    void AddCards(Func<string, bool> filter) => Fill("Card", columns: 7, width: 88, height: 132, isEncrypted: true, filter);

    /// <summary>Returns whether a card shows an idol, like CHA_card_0001_a. Others show a material.</summary>
    static bool IsIdol(string card) => char.IsDigit(card["CHA_card_".Length]);

    /// <summary>Returns whether an image shows a costume, like CHA_full_0001_a.</summary>
    static bool IsCostume(string image) => image.StartsWith("CHA_") && image.Count(character => character == '_') == 3;

    void Fill(string bundle, int columns, int width, int height, bool isEncrypted, Func<string, bool>? filter = null)
    {
        Bundle content = BuiltContent.Open(bundle);
        Arrange(columns, width, height);
        foreach (string name in content.Names.Where(n => filter?.Invoke(n) ?? true))
        {
            var image = AddCell(name).Add<Picture>();
            byte[] bytes = content.Load<TextAsset>(name).Bytes;
            image.Texture = Texture.FromImage(isEncrypted ? BuiltContent.Decrypt(bytes) : bytes);
            image.Width = width - 4;
            image.Height = height - 4;
        }
    }

    void AddIcons()
    {
        Arrange(columns: 13, width: 48, height: 48);
        Bundle content = BuiltContent.Open("CardIcon");
        foreach (Atlas atlas in content.LoadAll<Atlas>())
            foreach (SpriteInfo info in atlas.Sprites)
            {
                var sprite = AddCell(info.Name).Add<Sprite>();
                sprite.Atlas = atlas;
                sprite.SpriteName = info.Name;
                sprite.Width = sprite.Height = 46;
            }
    }

    void Arrange(int columns, int width, int height)
    {
        Pictures.PerRow = columns;
        Pictures.CellWidth = width;
        Pictures.CellHeight = height;
    }

    SceneObject AddCell(string name)
    {
        var cell = new SceneObject(name);
        cell.SetParent(Pictures.Self);
        return cell;
    }
}
