using System.Numerics;

namespace Platform;

/// <summary>Shows a web page in front of the game's screen, but behind dialogs.</summary>
public sealed class WebView : Component
{
    const int PageMargin = 22;
    const int BlockGap = 18;
    const int SmallBlockGap = 4;

    /// <summary>Total horizontal space around the caption of a link.</summary>
    const int CaptionPadding = 56;

    /// <summary>Horizontal space on each side of the amount in a row.</summary>
    const int RowPadding = 18;

    const float ScrollBarMargin = 10;
    const float MinScrollBarLength = 40;

    static readonly TextLayout TextMeasurer = new();

    readonly List<(PageBlock Block, SceneObject Item)> blockObjects = [];
    readonly List<Texture> downloadedTextures = [];
    (int Left, int Top, int Right, int Bottom) margins;
    bool visible;
    SceneObject? page;
    Transfer? pageRequest;

    /// <summary>Number of unfinished downloads: the page itself and its images.</summary>
    int pendingDownloads;

    Uri? pageUrl;

    public bool Visible
    {
        get => visible;
        set
        {
            visible = value;
            UpdateVisibility();
        }
    }

    /// <summary>Called with "ready" after the page and its images have been loaded and laid out.</summary>
    public Action<string> Message { get; set; }

    public void Load(string url)
    {
        pageRequest?.Dispose();
        // Don't show the previous page while the new one is loading.
        ClosePage();

        Device.ShowActivityIndicator(true);
        pageRequest = Http.Get(url);
        pageRequest.Then(response => ShowResponse(url, response));
    }

    public void SetMargins(int left, int top, int right, int bottom)
    {
        margins = (left, top, right, bottom);
        Arrange();
    }

    protected override void OnEnable() => UpdateVisibility();

    protected override void OnDisable() => UpdateVisibility();

    protected override void OnLateFrame()
    {
        if (page != null && visible)
            UpdateScrollBar(page.FindChild("mark").Get<Sprite>(), page.FindChild("view"), page.FindChild("content").Get<Picture>());
    }

    protected override void OnEnd()
    {
        pageRequest?.Dispose();
        Device.ShowActivityIndicator(false);
        ClosePage();
    }

    void UpdateVisibility() => page?.SetActive(visible && Enabled && Self.IsShown);

    void ClosePage()
    {
        page?.End();
        page = null;
        blockObjects.Clear();
        downloadedTextures.ForEach(static picture => picture.End());
        downloadedTextures.Clear();
    }

    void ShowResponse(string url, Transfer response)
    {
        Device.ShowActivityIndicator(false);
        if (response.Error != null)
        {
            Log.Line($"Can't show {url}: {response.Error}");
            return;
        }

        pageUrl = new Uri(url);
        // Count the page itself as a download, so that loading can't finish before all images are requested.
        pendingDownloads = 1;
        ShowPage(PageParser.Parse(response.Text));
        FinishDownload();
    }

    void ShowPage(List<PageBlock> blocks)
    {
        var template = Resources.Load<SceneObject>("Device/Page");
        if (template == null)
        {
            Log.Line("There is no template Device/Page for web pages.");
            return;
        }

        page = template.Clone();
        UpdateVisibility();

        var content = page.FindChild("content");
        foreach (var block in blocks)
        {
            var blockObject = page.FindChild("parts").FindChild(block.Kind).Clone();
            blockObject.SetParent(content);
            blockObjects.Add((block, blockObject));
            FillBlock(block, blockObject);
        }
    }

    void FillBlock(PageBlock block, SceneObject blockObject)
    {
        var label = blockObject.GetInChildren<Label>(includeHidden: true);
        if (label != null)
            label.Text = block.Text;
        if (block.Kind == "row")
            blockObject.FindChild("amount").Get<Label>().Text = block.Amount;

        if (block.Url.Length == 0 || !Uri.TryCreate(pageUrl, block.Url, out var target))
            return;

        if (block.Kind == "link")
            blockObject.Get<Button>().Click.Add(() => OpenLink(target));
        else
            DownloadPicture(blockObject, target);
    }

    void DownloadPicture(SceneObject blockObject, Uri address)
    {
        pendingDownloads++;
        Http.Get(address.AbsoluteUri).Then(response =>
        {
            // If the page has been closed in the meantime, pendingDownloads may belong to the next one.
            if (blockObject == null)
                return;

            if (response.Error == null)
            {
                downloadedTextures.Add(Texture.FromImage(response.Bytes));
                blockObject.GetInChildren<Picture>(includeHidden: true).Texture = downloadedTextures[^1];
            }

            FinishDownload();
        });
    }

    void FinishDownload()
    {
        pendingDownloads--;
        if (pendingDownloads > 0)
            return;
        Arrange();
        Message?.Invoke("ready");
    }

    void OpenLink(Uri target)
    {
        if (target.Authority == pageUrl!.Authority)
            Load(target.AbsoluteUri);
        else
            Device.OpenUrl(target.AbsoluteUri);
    }

    /// <summary>Positions the page within the margins and lays out its blocks.</summary>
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

        var content = page.FindChild("content").Get<Picture>();
        int pageHeight = ArrangeBlocks(width);
        content.Width = width;
        content.Height = pageHeight;

        var view = page.FindChild("view");
        view.Get<Collider>().Size = new Vector2(width, height);
        view.Position = new Vector3(0, GetInitialViewY(height), 0);
    }

    /// <summary>Returns the y position of the view when it shows the top of the page, which is at 0.</summary>
    static float GetInitialViewY(float visibleHeight) => -visibleHeight / 2;

    /// <summary>Arranges the blocks from top to bottom. Returns the height of the page.</summary>
    int ArrangeBlocks(int width)
    {
        float y = -PageMargin;
        string? previousPart = null;
        foreach (var (block, blockObject) in blockObjects)
        {
            if (previousPart != null)
                y -= GetGap(previousPart, block.Kind);

            blockObject.Position = new Vector3(PageMargin - (width / 2f), y, 0);
            FitBlock(block, blockObject, width - (2 * PageMargin));
            y -= blockObject.Get<Widget>().Height;
            previousPart = block.Kind;
        }

        return (int)(PageMargin - y);
    }

    /// <summary>Returns the space between two blocks, which is smaller if they belong together.</summary>
    static int GetGap(string kind, string nextKind)
    {
        bool isHeading = kind is "heading" or "label";
        bool isInSameList = (kind is "item" or "row") && kind == nextKind;
        return isHeading || isInSameList ? SmallBlockGap : BlockGap;
    }

    /// <summary>Fits a block into the width of the page. Its height depends on its content.</summary>
    static void FitBlock(PageBlock block, SceneObject blockObject, int width)
    {
        var widget = blockObject.Get<Widget>();
        switch (widget)
        {
            case Label label:
                label.Width = width;
                // A height of 0 keeps the text from being shrunk to fit.
                label.Height = 0;
                TextMeasurer.Arrange(label, label.Text, markup: false, TextLayout.NoCaret);
                label.Height = (int)MathF.Ceiling(TextMeasurer.Height);
                break;

            case Picture { Texture: { } texture } picture:
                picture.Width = Math.Min(texture.Width, width);
                picture.Height = texture.Height * picture.Width / texture.Width;
                break;

            case Sprite when block.Kind == "row":
                FitRow(blockObject, width);
                widget.Width = width;
                break;

            // A link is only as wide as its caption.
            case Sprite when blockObject.GetInChildren<Label>(includeHidden: true) is { } caption:
                FitWidth(caption, width - CaptionPadding);
                widget.Width = caption.Width + CaptionPadding;
                break;
            default:
                widget.Width = width;
                break;
        }
    }

    static void FitRow(SceneObject row, int width)
    {
        var name = row.FindChild("name").Get<Label>();
        var amount = row.FindChild("amount").Get<Label>();
        FitWidth(amount, width / 2);
        amount.Self.Position = amount.Self.Position with { X = width - RowPadding };
        name.Width = (int)(amount.Self.Position.X - amount.Width - RowPadding - name.Self.Position.X);
    }

    static void FitWidth(Label label, int maxWidth)
    {
        // A width of 0 keeps the text on one line.
        label.Width = 0;
        TextMeasurer.Arrange(label, label.Text, markup: false, TextLayout.NoCaret);
        label.Width = Math.Min((int)MathF.Ceiling(TextMeasurer.Width), maxWidth);
    }

    /// <summary>Moves the scroll bar to the visible part of the page. Hides it if the whole page fits.</summary>
    static void UpdateScrollBar(Sprite scrollBar, SceneObject view, Picture content)
    {
        float visibleHeight = view.Get<Collider>().Size.Y;
        scrollBar.Enabled = content.Height > visibleHeight;
        if (!scrollBar.Enabled)
            return;

        float trackLength = visibleHeight - 2 * ScrollBarMargin;
        float barLength = Math.Max(trackLength * visibleHeight / content.Height, MinScrollBarLength);

        float scrolledDistance = GetInitialViewY(visibleHeight) - view.Position.Y;
        float maxDistance = content.Height - visibleHeight;
        float scrolledFraction = Math.Clamp(scrolledDistance / maxDistance, 0, 1);

        scrollBar.Height = (int)barLength;
        float trackTop = view.Position.Y + visibleHeight / 2 - ScrollBarMargin;
        float barCenter = trackTop - barLength / 2 - scrolledFraction * (trackLength - barLength);
        scrollBar.Self.Position = new Vector3(content.Width / 2f - ScrollBarMargin, barCenter, 0);
    }
}
