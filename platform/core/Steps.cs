namespace Platform;

/// <summary>The passes of a frame that a component takes part in.</summary>
[Flags]
enum Steps
{
    None = 0,
    Fixed = 1,
    Frame = 2,
    Late = 4,
    Tween = 8,
    Clip = 16,
}
