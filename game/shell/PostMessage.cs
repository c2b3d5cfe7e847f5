namespace Velmira;

/// <summary>Shares a text, or the current screen with a text.</summary>
public class PostMessage : Component
{
    public bool IsBusy => false;

    public void Post(string text)
    {
    }

    public void PostPicture(string text)
    {
    }
}
