namespace Platform;

public abstract class Tween : Component
{
}
