namespace vosk;

/// <summary>
/// The address of the request, below that of the game server. The game's calls in <c>net.WebAPI</c> are generated
/// from it, and the answer is the record whose name begins with Response in place of Request.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public class EndpointAttribute(string path) : Attribute
{
    public string Path => path;
}
