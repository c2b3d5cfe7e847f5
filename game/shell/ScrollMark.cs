namespace Velmira;

/// <summary>Scrollbar next to a long list. Its sprite must have the same parent as the corners of the view.</summary>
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
        float top = view.TopLeft.Position.Y;
        float viewHeight = top - view.BottomRight.Position.Y;

        float lowestRowY = 0;
        for (int i = 0; i < Grid.Self.ChildCount; i++)
            lowestRowY = Math.Min(lowestRowY, Grid.Self.Child(i).Position.Y);
        float listHeight = Grid.CellHeight - lowestRowY;

        // Check this every frame, because rows can be removed.
        thumb.Enabled = listHeight > viewHeight && drag.Scale.Y != 0;
        if (!thumb.Enabled)
            return;

        float trackHeight = viewHeight - 2 * Margin;
        float thumbHeight = Math.Max(trackHeight * viewHeight / listHeight, MinHeight);
        float cameraYAtTop = -viewHeight / 2;
        float scrolledDistance = cameraYAtTop - ViewCamera.Self.Position.Y;
        float scrolledRatio = Math.Clamp(scrolledDistance / (listHeight - viewHeight), 0, 1);

        thumb.Height = (int)thumbHeight;
        float thumbYAtTop = top - Margin - thumbHeight / 2;
        float thumbTravel = trackHeight - thumbHeight;
        Self.Position = Self.Position with { Y = thumbYAtTop - scrolledRatio * thumbTravel };
    }
}
