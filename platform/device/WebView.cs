using System.Numerics;

namespace Platform;

/// <summary>Shows a web page above all widgets, inside margins in pixels from the edges of the screen.</summary>
public sealed class WebView : Component
{
    const int Side = 22;
    const int Gap = 18;
    const int SmallGap = 4;
    const int LinkPadding = 56;

    static readonly TextLayout Ruler = new();

    readonly List<(PageBlock Block, SceneObject Item)> items = [];
    (int Left, int Top, int Right, int Bottom) margins;
    bool visible;
    SceneObject? page;
    Transfer? loading;
    Uri? address;

    public bool Visible
    {
        get => visible;
        set
        {
            visible = value;
            ShowPage();
        }
    }

    /// <summary>Called with every message of the page; "ready" once it is laid out.</summary>
    public Action<string> Message { get; set; }

    public void Load(string url)
    {
        loading?.Dispose();
        Device.ShowActivity(true);
        loading = Http.Get(url);
        loading.Then(answer =>
        {
            Device.ShowActivity(false);
            if (answer.Error != null)
            {
                Log.Line($"{url} cannot be shown: {answer.Error}");
                return;
            }
            address = new Uri(url);
            Fill(PageText.Read(answer.Text));
            Message?.Invoke("ready");
        });
    }

    public void SetMargins(int left, int top, int right, int bottom)
    {
        margins = (left, top, right, bottom);
        Arrange();
    }

    protected override void OnEnable() => ShowPage();

    protected override void OnDisable() => ShowPage();

    protected override void OnEnd()
    {
        loading?.Dispose();
        Device.ShowActivity(false);
        page?.End();
    }

    void ShowPage() => page?.SetActive(visible && Enabled && Self.Shown);

    void Fill(List<PageBlock> blocks)
    {
        page?.End();
        items.Clear();
        var template = Resources.Load<SceneObject>("Device/Page");
        if (template == null)
        {
            Log.Line("There is no template Device/Page to show pages with.");
            return;
        }
        page = template.Clone();
        ShowPage();
        var content = page.FindChild("content");
        foreach (var block in blocks)
        {
            var item = page.FindChild("parts").FindChild(block.Part).Clone();
            item.SetParent(content);
            items.Add((block, item));
            Fill(block, item);
        }
        Arrange();
    }

    void Fill(PageBlock block, SceneObject item)
    {
        var label = item.GetInChildren<Label>(hidden: true);
        if (label != null)
            label.Text = block.Text;
        if (block.Address.Length == 0 || !Uri.TryCreate(address, block.Address, out var target))
            return;
        if (block.Part == "link")
        {
            item.Get<Button>().Click.Add(() => Follow(target));
            return;
        }
        Http.Get(target.AbsoluteUri).Then(answer =>
        {
            if (item != null && answer.Error == null)
            {
                item.Get<Picture>().Texture = Texture.FromImage(answer.Bytes);
                Arrange();
            }
        });
    }

    void Follow(Uri target)
    {
        if (target.Authority == address!.Authority)
            Load(target.AbsoluteUri);
        else
            Device.OpenUrl(target.AbsoluteUri);
    }

    /// <summary>Puts the blocks below each other, as wide as the margins leave room.</summary>
    void Arrange()
    {
        if (page == null)
            return;
        int width = Math.Max(Screen.Width - margins.Left - margins.Right, 0);
        int height = Math.Max(Screen.Height - margins.Top - margins.Bottom, 0);
        float left = margins.Left - (Screen.Width / 2f);
        float top = (Screen.Height / 2f) - margins.Top;
        page.FindChild("topLeft").Position = new Vector3(left, top, 0);
        page.FindChild("bottomRight").Position = new Vector3(left + width, top - height, 0);
        float y = -Side;
        string above = "";
        foreach (var (block, item) in items)
        {
            bool belongs = above == "heading" || (above == "item" && block.Part == "item");
            y -= above.Length == 0 ? 0 : belongs ? SmallGap : Gap;
            item.Position = new Vector3(Side - (width / 2f), y, 0);
            y -= Fit(block, item, width - (2 * Side));
            above = block.Part;
        }
        y -= Side;
        var content = page.FindChild("content").Get<Picture>();
        (content.Width, content.Height) = (width, (int)-y);
        var view = page.FindChild("view");
        view.Position = new Vector3(0, -height / 2f, 0);
        view.Get<Collider>().Size = new Vector2(width, height);
    }

    /// <summary>Gives a block its size; returns its height.</summary>
    static int Fit(PageBlock block, SceneObject item, int width)
    {
        var widget = item.Get<Widget>();
        switch (widget)
        {
            case Label label:
                (label.Width, label.Height) = (width, 0);
                Ruler.Arrange(label, label.Text, markup: false, caret: -1);
                label.Height = (int)MathF.Ceiling(Ruler.Height);
                break;
            case Picture { Texture: { } texture } picture:
                picture.Width = Math.Min(texture.Width, width);
                picture.Height = texture.Height * picture.Width / texture.Width;
                break;
            case Sprite when block.Part == "link":
                var caption = item.GetInChildren<Label>(hidden: true);
                int room = width - LinkPadding;
                Ruler.Arrange(caption, caption.Text, markup: false, caret: -1);
                caption.Width = Math.Min((int)MathF.Ceiling(Ruler.Width), room);
                widget.Width = caption.Width + LinkPadding;
                caption.Self.Position = new Vector3(widget.Middle + new Vector2(0, 4), 0);
                break;
            default:
                widget.Width = width;
                break;
        }
        return widget.Height;
    }
}
