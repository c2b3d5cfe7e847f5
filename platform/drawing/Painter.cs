using System.Numerics;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Draws the widgets of all cameras.</summary>
sealed class Painter(GraphicsDevice device)
{
    const int CaretBlinkFrames = 30;
    const float PlaceholderAlpha = 0.5f;

    // Glyphs are only rasterized at scales in this range. For other scales, glyphs of scale 1 are resized.
    const float MinGlyphScale = 0.5f;
    const float MaxGlyphScale = 3;

    static readonly Edges WholeTexture = new(0, 0, 1, 1);

    readonly Canvas canvas = new(device);
    readonly GlyphCache glyphs = new(device);
    readonly SpriteBatch spriteBatch = new(device);
    RenderTarget2D? target;
    Rectangle lastArea;
    float pixelsPerUnit;

    /// <summary>The image most recently drawn by <see cref="ShowIfChanged"/>.</summary>
    internal Texture2D LastFrame => target!;

    /// <summary>
    /// Draws the current frame into an area of the window, which must have the screen's aspect ratio. Redraws only what
    /// has changed, because every pixel is expensive without a graphics card. Returns false if the window already shows
    /// the same image.
    /// </summary>
    /// <param name="isWindowContentLost">Whether the window may have lost its content.</param>
    /// <param name="isTargetLost">Whether the render target may have lost its content.</param>
    internal bool ShowIfChanged(Rectangle area, bool isWindowContentLost, bool isTargetLost)
    {
        CollectQuads(area.Width);
        bool hasChanged = UpdateTarget(area.Width, area.Height, isTargetLost);
        canvas.EndFrame();
        TextureUploader.UploadNext(device);

        if (!hasChanged && area == lastArea && !isWindowContentLost)
            return false;

        lastArea = area;
        CopyTargetToWindow(area);
        return true;
    }

    /// <summary>Draws the current frame into the whole render target.</summary>
    internal void Draw(int width, int height)
    {
        CollectQuads(width);
        canvas.Draw([new Rectangle(0, 0, width, height)], width, height);
        canvas.Clear();
    }

    /// <summary>Returns the current frame as a JPEG or PNG file, as in a window of the given width.</summary>
    internal byte[] Capture(bool png, int width)
    {
        int height = width * Screen.Height / Screen.Width;
        using var target = new RenderTarget2D(device, width, height);
        device.SetRenderTarget(target);
        Draw(width, height);
        device.SetRenderTarget(null);

        using var file = new MemoryStream();
        if (png)
            target.SaveAsPng(file, width, height);
        else
            target.SaveAsJpeg(file, width, height);

        return file.ToArray();
    }

    /// <summary>Redraws the changed areas of the render target. Returns false if nothing has changed.</summary>
    bool UpdateTarget(int width, int height, bool isTargetLost)
    {
        var changes = canvas.FindChanges(width, height);
        if (target == null || target.Width != width || target.Height != height || isTargetLost)
        {
            ReplaceTarget(width, height);
            changes.Clear();
            changes.Add(new Rectangle(0, 0, width, height));
        }

        if (changes.Count == 0)
            return false;

        device.SetRenderTarget(target);
        canvas.Draw(CollectionsMarshal.AsSpan(changes), width, height);
        device.SetRenderTarget(null);

        return true;
    }

    void CopyTargetToWindow(Rectangle area)
    {
        device.Clear(Microsoft.Xna.Framework.Color.Black);
        spriteBatch.Begin(blendState: BlendState.Opaque, samplerState: SamplerState.PointClamp);
        spriteBatch.Draw(target, area, Microsoft.Xna.Framework.Color.White);
        spriteBatch.End();
    }

    void ReplaceTarget(int width, int height)
    {
        target?.Dispose();
        target = new RenderTarget2D(
            device, width, height, mipMap: false, SurfaceFormat.Color, DepthFormat.None,
            preferredMultiSampleCount: 0, RenderTargetUsage.PreserveContents);
    }

    /// <summary>Fills the canvas with the quads of everything that is visible.</summary>
    /// <param name="width">Width of the image that will be drawn, in pixels.</param>
    void CollectQuads(int width)
    {
        pixelsPerUnit = (float)width / Screen.Width;
        glyphs.ClearIfFull();

        // Cover the old image with a black quad: Clear would erase the whole target, not only the areas being redrawn.
        canvas.Clip = new Rect(0, 0, Screen.Width, Screen.Height);
        FillRect(Vector2.Zero, new Vector2(Screen.Width, Screen.Height), PackColor(new Color(0, 0, 0), 1));

        DrawList.Refresh();
        // Widgets are sorted by camera, so each camera picks up where the previous one left off.
        var remaining = DrawList.Widgets;
        foreach (var camera in DrawList.Cameras)
        {
            int count = 0;
            while (count < remaining.Length && ReferenceEquals(remaining[count].Camera, camera))
                count++;

            DrawCamera(camera, remaining[..count]);
            remaining = remaining[count..];
        }

        glyphs.Upload();
    }

    void DrawCamera(UiCamera camera, ReadOnlySpan<DrawEntry<Widget>> widgets)
    {
        var area = camera.Area;
        var offset = camera.Offset;
        float zoom = camera.Zoom;

        canvas.Clip = area;
        if (camera.Clear.A > 0)
            FillRect(new Vector2(area.X, area.Y), new Vector2(area.Width, area.Height), PackColor(camera.Clear, 1));

        Panel? panel = null;
        foreach (ref readonly var entry in widgets)
        {
            if (!ReferenceEquals(panel, entry.Panel))
            {
                panel = entry.Panel;
                canvas.Clip = GetClip(panel, area, offset, zoom);
            }

            if (entry.Component.IsStarted)
                DrawWidget(entry, area, offset, zoom);
        }
    }

    /// <summary>Returns the part of a camera's area that isn't clipped by a panel or its parent panels.</summary>
    static Rect GetClip(Panel? panel, Rect area, Vector2 offset, float zoom)
    {
        var min = new Vector2(area.X, area.Y);
        var max = min + new Vector2(area.Width, area.Height);

        for (; panel is not null; panel = panel.ParentPanel)
        {
            if (panel.HasClip)
            {
                var clip = panel.Clip;
                var clipMin = new Vector2(clip.X, clip.Y) * zoom + offset;
                var clipMax = clipMin + new Vector2(clip.Width, clip.Height) * zoom;
                min = Vector2.Max(min, clipMin);
                max = Vector2.Min(max, clipMax);
            }
        }

        return new Rect(min.X, min.Y, Math.Max(max.X - min.X, 0), Math.Max(max.Y - min.Y, 0));
    }

    void DrawWidget(in DrawEntry<Widget> entry, in Rect area, Vector2 offset, float zoom)
    {
        var widget = entry.Component;
        float alpha = DrawList.GetAlpha(entry.NodeIndex);
        if (alpha * widget.Color.A <= 0)
            return;

        var world = widget.Self.WorldMatrix;
        var right = new Vector2(world.M11, world.M12) * zoom;
        var up = new Vector2(world.M21, world.M22) * zoom;

        var center = widget.Center;
        var position = new Vector2(world.M31, world.M32) * zoom + offset + right * center.X + up * center.Y;
        position.Y -= DrawList.GetPressOffset(entry.NodeIndex);

        if (widget is Label label)
            DrawLabel(label, position, right, up, alpha, area);
        else
            DrawImage(widget, position, right, up, alpha, area);
    }

    void DrawImage(Widget widget, Vector2 position, Vector2 right, Vector2 up, float alpha, in Rect area)
    {
        // Skip widgets outside the camera's area, such as most rows of a long list.
        var halfExtents = (Vector2.Abs(right) * widget.Width + Vector2.Abs(up) * widget.Height) / 2;
        bool isOutsideX = position.X + halfExtents.X < area.X || position.X - halfExtents.X > area.X + area.Width;
        bool isOutsideY = position.Y + halfExtents.Y < area.Y || position.Y - halfExtents.Y > area.Y + area.Height;
        if (isOutsideX || isOutsideY)
            return;

        var image = new WidgetImage(canvas, position, right, up, PackColor(widget.Color, alpha));
        switch (widget)
        {
            case Sprite { Info: { } info } sprite:
                image.DrawSprite(sprite, info, TextureUploader.GetOrUpload(sprite.Atlas.Texture, device));
                break;

            case Picture picture when picture.Texture != null:
                DrawPicture(picture, picture.Texture, image, halfExtents);
                break;

            case Mesh mesh when mesh.Material != null && mesh.Material.Texture != null:
                var color = Multiply(widget.Color, mesh.Material.Color);
                var tintedImage = image with { Color = PackColor(color, alpha) };
                tintedImage.Draw(mesh, WholeTexture, TextureUploader.GetOrUpload(mesh.Material.Texture, device));
                break;
            default:
                break;
        }
    }

    /// <param name="halfExtents">Distance from the center of the picture to the sides of its bounding box.</param>
    void DrawPicture(Picture picture, Texture texture, in WidgetImage image, Vector2 halfExtents)
    {
        // Upload the texture first. This also decodes it, which sets IsOpaque and VisibleBands.
        var uploaded = TextureUploader.GetOrUpload(texture, device);

        bool isUpright = image.Right.Y == 0 && image.Up.X == 0;
        bool isOpaque = texture.IsOpaque && image.Color >> 24 == byte.MaxValue;
        bool hidesEverythingBehind = isUpright && isOpaque && picture.IsFullyVisible
            && CoversScreen(image.Center - halfExtents, image.Center + halfExtents);
        if (hidesEverythingBehind)
            canvas.Clear();

        var part = picture.Uv;
        var uv = new Edges(Left: part.X, Top: 1 - part.Y - part.Height, Right: part.X + part.Width, Bottom: 1 - part.Y);
        bool extendsBeyondTexture = IsOutside(uv.Left) || IsOutside(uv.Top) || IsOutside(uv.Right) || IsOutside(uv.Bottom);
        canvas.Repeat = extendsBeyondTexture;
        image.Draw(picture, uv, uploaded, uv == WholeTexture ? texture.VisibleBands : null);
        canvas.Repeat = false;

        static bool IsOutside(float coordinate) => coordinate is < 0 or > 1;
    }

    static Color Multiply(in Color a, in Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    /// <summary>Returns whether a box covers the whole screen, so that nothing behind it is visible.</summary>
    bool CoversScreen(Vector2 min, Vector2 max) =>
        canvas.Clip == new Rect(0, 0, Screen.Width, Screen.Height)
        && min.X <= 0 && min.Y <= 0 && max.X >= Screen.Width && max.Y >= Screen.Height;

    void DrawLabel(Label label, Vector2 position, Vector2 right, Vector2 up, float alpha, in Rect area)
    {
        // Text can extend beyond its box, but never farther from the center than this.
        float maxDistance = (label.Width + label.Height) / 2f + label.FontSize * 2;
        float reach = maxDistance * (right.Length() + up.Length()) / 2;
        bool isOutsideY = position.Y + reach < area.Y || position.Y - reach > area.Y + area.Height;
        if (label.Width > 0 && isOutsideY)
            return;

        if (label.Field is not null && label.Field.ShowsPlaceholder)
            alpha *= PlaceholderAlpha;
        UpdateQuads(label, position, up);

        // Align upright text to whole pixels unless it is moving. Moving text would jitter.
        bool isUpright = right.Y == 0 && up.X == 0;
        if (isUpright && !label.IsMoving)
            position = RoundToPixels(position);

        var quads = label.Quads;

        uint outlineColor = PackColor(label.Outline, alpha * label.Color.A);
        foreach (ref readonly var quad in quads.Outline)
        {
            canvas.Add(quad.Texture, position + right * quad.Corner.X + up * quad.Corner.Y,
                right * quad.Size.X, up * quad.Size.Y, quad.Uv, outlineColor);
        }

        uint color = PackColor(label.Color, alpha);
        foreach (ref readonly var quad in quads.Fill)
        {
            uint quadColor = quad.Tint.A == 0 ? color : PackColor(quad.Tint, alpha * label.Color.A);
            canvas.Add(quad.Texture, position + right * quad.Corner.X + up * quad.Corner.Y,
                right * quad.Size.X, up * quad.Size.Y, quad.Uv, quadColor);
        }

        bool isBeingEdited = label.Field is not null && label.Field == TextInput.Current;
        if (isBeingEdited)
        {
            // The layout includes the caret and the text being composed, so update it every frame while the player is
            // typing.
            label.NeedsLayout = true;
            DrawCaretAndUnderlines(quads, position, right, up, color);
        }
    }

    Vector2 RoundToPixels(Vector2 position) =>
        new Vector2(MathF.Round(position.X * pixelsPerUnit), MathF.Round(position.Y * pixelsPerUnit)) / pixelsPerUnit;

    /// <summary>Rebuilds the quads of a label if its text, style or size has changed.</summary>
    void UpdateQuads(Label label, Vector2 position, Vector2 up)
    {
        var quads = label.Quads;
        label.TrackMovement(position, up);
        float glyphScale = ChooseGlyphScale(label, up);
        bool hasOutline = label.Outline.A > 0;

        if (label.NeedsLayout || !quads.IsValidFor(glyphScale, glyphs, hasOutline))
        {
            quads.Build(label, glyphScale, glyphs, hasOutline);
            label.NeedsLayout = false;
        }
    }

    /// <summary>Returns the scale at which to rasterize a label's glyphs, in pixels per unit.</summary>
    float ChooseGlyphScale(Label label, Vector2 up)
    {
        // Use glyphs of the exact size for text that isn't moving. Moving text keeps its glyphs, because its size may
        // change every frame.
        float glyphScale = label.IsAtRest ? pixelsPerUnit * up.Length() : label.Quads.Scale;
        bool isTooSmallOrLarge = glyphScale < pixelsPerUnit * MinGlyphScale || glyphScale > pixelsPerUnit * MaxGlyphScale;
        return isTooSmallOrLarge ? pixelsPerUnit : glyphScale;
    }

    /// <summary>Draws the caret and underlines the text being composed.</summary>
    void DrawCaretAndUnderlines(TextQuads quads, Vector2 position, Vector2 right, Vector2 up, uint color)
    {
        // Relative to the font size.
        const float UnderlineDepth = 0.2f, CaretDepth = 0.15f, CaretHeight = 1.1f;
        // In units.
        const float CaretWidth = 2, ThinLine = 2, ThickLine = 5;

        var (x, baseline, fontSize) = quads.Caret;
        var lineStart = position + up * (baseline - fontSize * UnderlineDepth);
        Underline(quads.CompositionSpan, ThinLine);
        Underline(quads.EditedPart, ThickLine);

        bool isCaretVisible = Clock.Frame / CaretBlinkFrames % 2 == 0;
        if (isCaretVisible)
        {
            var caretBottom = position + right * x + up * (baseline - fontSize * CaretDepth);
            FillRect(caretBottom, new Vector2(CaretWidth, fontSize * CaretHeight), color);
        }

        void Underline((float From, float To) part, float thickness)
        {
            if (part.From >= part.To)
                return;

            // Thicker lines extend downwards.
            float extraDepth = thickness - ThinLine;
            var corner = lineStart + right * part.From - up * extraDepth;
            FillRect(corner, new Vector2(part.To - part.From, thickness), color);
        }
    }

    void FillRect(Vector2 corner, Vector2 size, uint color) => canvas.Add(
        glyphs.WhitePixelTexture, corner, new Vector2(size.X, 0), new Vector2(0, size.Y), GlyphPage.WhiteUv, color);

    /// <summary>Converts a color to the 32-bit format of the graphics device, with premultiplied alpha.</summary>
    static uint PackColor(in Color color, float alpha)
    {
        float opacity = Math.Clamp(color.A * alpha, 0, 1) * 255;
        return (uint)(Math.Clamp(color.R, 0, 1) * opacity + 0.5f)
            | (uint)(Math.Clamp(color.G, 0, 1) * opacity + 0.5f) << 8
            | (uint)(Math.Clamp(color.B, 0, 1) * opacity + 0.5f) << 16
            | (uint)(opacity + 0.5f) << 24;
    }
}
