namespace vosk;

/// <summary>
/// The path of a request on the game server. The source generator adds methods for the request to <c>net.WebAPI</c>.
/// The response to <c>RequestUserHome</c>, for example, is <c>ResponseUserHome</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public class EndpointAttribute(string path) : Attribute
{
    public string Path => path;
}
