namespace Platform;

/// <summary>The steps of a frame in which a component can run.</summary>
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
