namespace Platform;

public enum Side
{
    Left,
    Right,
    Bottom,
    Top,
}
