namespace vosk;

/// <summary>
/// The path of a request on the game server. The source generator adds methods for the request to <c>net.WebAPI</c>.
/// The response needs a matching name, such as <c>ResponseUserHome</c> for <c>RequestUserHome</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public class EndpointAttribute(string path) : Attribute
{
    public string Path => path;
}
