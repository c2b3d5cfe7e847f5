namespace Velmira.Tests;

/// <summary>Shows everything that the content build creates, page by page: controls, idols, cards and icons.</summary>
public sealed class Gallery : Component
{
    public SceneObject Kit, Dialog;
    public Grid Pictures;
    public Label Caption;

    int page;

    public void Turn(int by)
    {
        page = (page + by + Pages.Length) % Pages.Length;
        Show();
    }

    (string Title, Action Fill)[] Pages =>
    [
        ("キット", () => Kit.SetActive(true)),
        ("まど", () => Dialog.SetActive(true)),
        ("アイドル", () => Fill("Character", 7, 88, 88, true, n => n.StartsWith("CHA_") && n.Count(c => c == '_') == 3)),
        ("カード N", () => FillCards('a')),
        ("カード R", () => FillCards('b')),
        ("カード SR", () => FillCards('c')),
        ("カード PR", () => FillCards('d')),
        ("素材", () => Fill("Card", 7, 88, 132, true, n => !IsIdol(n))),
        ("バナー", () => Fill("Banner", 3, 200, 78, false)),
        ("アイコン", FillIcons),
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

    void FillCards(char costume) => Fill("Card", 7, 88, 132, true, n => IsIdol(n) && n.TrimEnd('2').EndsWith(costume));

    static bool IsIdol(string card) => char.IsDigit(card["CHA_card_".Length]);

    void Fill(string bundle, int columns, int width, int height, bool encrypted, Func<string, bool>? filter = null)
    {
        Bundle open = BuiltContent.Open(bundle);
        Arrange(columns, width, height);
        foreach (string name in open.Names.Where(n => filter?.Invoke(n) ?? true))
        {
            var image = Cell(name).Add<Picture>();
            byte[] bytes = open.Load<TextAsset>(name).Bytes;
            image.Texture = Texture.FromImage(encrypted ? BuiltContent.Decrypt(bytes) : bytes);
            (image.Width, image.Height) = (width - 4, height - 4);
        }
    }

    void FillIcons()
    {
        Arrange(13, 48, 48);
        Bundle open = BuiltContent.Open("CardIcon");
        foreach (Atlas atlas in open.LoadAll<Atlas>())
            foreach (SpriteInfo info in atlas.Sprites)
            {
                var sprite = Cell(info.Name).Add<Sprite>();
                (sprite.Atlas, sprite.SpriteName, sprite.Width, sprite.Height) = (atlas, info.Name, 46, 46);
            }
    }

    void Arrange(int columns, int width, int height) => (Pictures.PerRow, Pictures.CellWidth, Pictures.CellHeight) = (columns, width, height);

    SceneObject Cell(string name)
    {
        var cell = new SceneObject(name);
        cell.SetParent(Pictures.Self);
        return cell;
    }
}
