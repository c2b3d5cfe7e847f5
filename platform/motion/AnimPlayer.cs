namespace Platform;

public class AnimPlayer : Component
{
}
