namespace vosk;

/// <summary>
/// The path of a request on the game server. A method in <c>net.WebAPI</c> is generated from it. The response to
/// RequestName is the record ResponseName.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public class EndpointAttribute(string path) : Attribute
{
    public string Path => path;
}
