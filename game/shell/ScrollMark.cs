namespace Velmira;

/// <summary>Tells beside a long list which part of it is seen. Sits on a sprite that stands where the view's corners do.</summary>
public class ScrollMark : Component
{
    const float Margin = 12, MinHeight = 40;

    public Grid Grid;
    public UiCamera ViewCamera;

    Sprite thumb;
    Viewport view;
    DragCamera drag;

    protected override void OnCreate()
    {
        thumb = Get<Sprite>();
        view = ViewCamera.Get<Viewport>();
        drag = ViewCamera.Get<DragCamera>();
    }

    protected override void OnLateFrame()
    {
        float top = view.TopLeft.Position.Y, viewHeight = top - view.BottomRight.Position.Y;
        float lastRowY = 0;
        for (int i = 0; i < Grid.Self.ChildCount; i++)
            lastRowY = Math.Min(lastRowY, Grid.Self.Child(i).Position.Y);
        float listHeight = Grid.CellHeight - lastRowY;
        // A list whose last rows were taken away may fit by now.
        thumb.Enabled = listHeight > viewHeight && drag.Scale.Y != 0;
        if (!thumb.Enabled)
            return;
        float trackHeight = viewHeight - 2 * Margin;
        float thumbHeight = Math.Max(trackHeight * viewHeight / listHeight, MinHeight);
        float scrolledRatio = Math.Clamp((-viewHeight / 2 - ViewCamera.Self.Position.Y) / (listHeight - viewHeight), 0, 1);
        thumb.Height = (int)thumbHeight;
        Self.Position = Self.Position with { Y = top - Margin - thumbHeight / 2 - scrolledRatio * (trackHeight - thumbHeight) };
    }
}
