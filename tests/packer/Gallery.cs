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
        ("アイドル", () => Fill("Character", 7, 88, 88, isEncrypted: true, name => name.StartsWith("CHA_") && name.Count(character => character == '_') == 3)),
        ("カード N", () => AddCards('a')),
        ("カード R", () => AddCards('b')),
        ("カード SR", () => AddCards('c')),
        ("カード PR", () => AddCards('d')),
        ("素材", () => Fill("Card", 7, 88, 132, isEncrypted: true, name => !IsIdol(name))),
        ("バナー", () => Fill("Banner", 3, 200, 78, isEncrypted: false)),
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

    void AddCards(char costume) => Fill("Card", 7, 88, 132, isEncrypted: true, name => IsIdol(name) && name.TrimEnd('2').EndsWith(costume));

    static bool IsIdol(string card) => char.IsDigit(card["CHA_card_".Length]);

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
