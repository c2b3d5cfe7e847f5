namespace Velmira;

/// <summary>Tells beside a long list which part of it is seen. Sits on a sprite that stands where the view's corners do.</summary>
public class ScrollMark : Component
{
    const float Margin = 12, Shortest = 40;

    public Grid Grid;
    public UiCamera ViewCamera;

    Sprite mark;
    Viewport view;
    DragCamera drag;

    protected override void OnCreate()
    {
        mark = Get<Sprite>();
        view = ViewCamera.Get<Viewport>();
        drag = ViewCamera.Get<DragCamera>();
    }

    protected override void OnLateFrame()
    {
        float top = view.TopLeft.Position.Y, seen = top - view.BottomRight.Position.Y;
        float last = 0;
        for (int i = 0; i < Grid.Self.ChildCount; i++)
            last = Math.Min(last, Grid.Self.Child(i).Position.Y);
        float all = Grid.CellHeight - last;
        // A list whose last rows were taken away may fit by now.
        mark.Enabled = all > seen && drag.Scale.Y != 0;
        if (!mark.Enabled)
            return;
        float way = seen - 2 * Margin;
        float length = Math.Max(way * seen / all, Shortest);
        float passed = Math.Clamp((-seen / 2 - ViewCamera.Self.Position.Y) / (all - seen), 0, 1);
        mark.Height = (int)length;
        Self.Position = Self.Position with { Y = top - Margin - length / 2 - passed * (way - length) };
    }
}
