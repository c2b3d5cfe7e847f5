namespace Platform;

public enum Align
{
    Center,
    Left,
    Right,
}
