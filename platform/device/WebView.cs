using System.Numerics;

namespace Platform;

/// <summary>Shows a web page above the widgets of its screen and below dialogs, inside margins in pixels from the edges of the screen.</summary>
public sealed class WebView : Component
{
    const int Side = 22;
    const int Gap = 18;
    const int SmallGap = 4;

    /// <summary>What a caption leaves free of the sprite under it, and an amount beside it.</summary>
    const int CaptionPadding = 56;
    const int RowPadding = 18;

    const float MarkMargin = 10;
    const float ShortestMark = 40;

    static readonly TextLayout Ruler = new();

    readonly List<(PageBlock Block, SceneObject Item)> items = [];
    readonly List<Texture> pictures = [];
    (int Left, int Top, int Right, int Bottom) margins;
    bool visible;
    SceneObject? page;
    Transfer? loading;

    /// <summary>Pictures of the page that are still on their way.</summary>
    int awaited;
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

    /// <summary>Called with every message of the page; "ready" once all of it is there and laid out.</summary>
    public Action<string> Message { get; set; }

    public void Load(string url)
    {
        loading?.Dispose();
        // A slow page must not show the last one in its place.
        EndPage();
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
            awaited = 1;
            Fill(PageText.Read(answer.Text));
            CountArrival();
        });
    }

    public void SetMargins(int left, int top, int right, int bottom)
    {
        margins = (left, top, right, bottom);
        Arrange();
    }

    protected override void OnEnable() => ShowPage();

    protected override void OnDisable() => ShowPage();

    protected override void OnLateFrame()
    {
        if (page != null && visible)
            PlaceMark(page.FindChild("mark").Get<Sprite>(), page.FindChild("view"), page.FindChild("content").Get<Picture>());
    }

    protected override void OnEnd()
    {
        loading?.Dispose();
        Device.ShowActivity(false);
        EndPage();
    }

    void ShowPage() => page?.SetActive(visible && Enabled && Self.Shown);

    void EndPage()
    {
        page?.End();
        page = null;
        items.Clear();
        pictures.ForEach(static picture => picture.End());
        pictures.Clear();
    }

    void Fill(List<PageBlock> blocks)
    {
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
    }

    void Fill(PageBlock block, SceneObject item)
    {
        var label = item.GetInChildren<Label>(hidden: true);
        if (label != null)
            label.Text = block.Text;
        if (block.Part == "row")
            item.FindChild("amount").Get<Label>().Text = block.Amount;
        if (block.Address.Length == 0 || !Uri.TryCreate(address, block.Address, out var target))
            return;
        if (block.Part == "link")
        {
            item.Get<Button>().Click.Add(() => Follow(target));
            return;
        }
        awaited++;
        Http.Get(target.AbsoluteUri).Then(answer =>
        {
            if (item == null)
                return;
            if (answer.Error == null)
            {
                pictures.Add(Texture.FromImage(answer.Bytes));
                item.GetInChildren<Picture>(hidden: true).Texture = pictures[^1];
            }
            CountArrival();
        });
    }

    void CountArrival()
    {
        if (--awaited > 0)
            return;
        Arrange();
        Message?.Invoke("ready");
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
            bool belongs = above is "heading" or "label" || (above is "item" or "row" && above == block.Part);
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
            case Sprite when block.Part == "row":
                var name = item.FindChild("name").Get<Label>();
                var amount = item.FindChild("amount").Get<Label>();
                FitWidth(amount, width / 2);
                amount.Self.Position = amount.Self.Position with { X = width - RowPadding };
                name.Width = (int)(amount.Self.Position.X - amount.Width - RowPadding - name.Self.Position.X);
                widget.Width = width;
                break;
            case Sprite when item.GetInChildren<Label>(hidden: true) is { } caption:
                FitWidth(caption, width - CaptionPadding);
                widget.Width = caption.Width + CaptionPadding;
                break;
            default:
                widget.Width = width;
                break;
        }
        return widget.Height;
    }

    static void FitWidth(Label label, int most)
    {
        label.Width = 0;
        Ruler.Arrange(label, label.Text, markup: false, caret: -1);
        label.Width = Math.Min((int)MathF.Ceiling(Ruler.Width), most);
    }

    /// <summary>Tells at the right edge which part of the page is seen.</summary>
    static void PlaceMark(Sprite mark, SceneObject view, Picture content)
    {
        float seen = view.Get<Collider>().Size.Y;
        mark.Enabled = content.Height > seen;
        if (!mark.Enabled)
            return;
        float way = seen - 2 * MarkMargin;
        float length = Math.Max(way * seen / content.Height, ShortestMark);
        float passed = Math.Clamp((-seen / 2 - view.Position.Y) / (content.Height - seen), 0, 1);
        mark.Height = (int)length;
        mark.Self.Position = new Vector3(
            content.Width / 2f - MarkMargin, view.Position.Y + seen / 2 - MarkMargin - length / 2 - passed * (way - length), 0);
    }
}
