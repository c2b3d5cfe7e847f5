namespace Velmira.Tests;

/// <summary>A component with fields of every type that a scene file can set.</summary>
public sealed class FileProbe : Component
{
    public int Count;
    public float Ratio;
    public string Title;
    public Side Side;
    public Color Tint;
    public float[] Waits;
    public List<string> Names;
    public SceneObject OwnObject, ParentObject, Child, RowTemplate;
    public TweenPosition Tween;
    public Button[] Buttons;
    public PageT[] Pages;
    public string[] Texts;
    public Action Callback;

    public List<string> Events { get; } = [];

    public void Push(SceneObject row) => Events.Add(row.Name);

    public void Say(string text) => Events.Add(text);

    public void Add(int number) => Count += number;

    public class PageT
    {
        public string Title = "";
        public SceneObject Target;
        public int[] Numbers;
    }
}
