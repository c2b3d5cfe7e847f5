using System.Security.Cryptography;

namespace Velmira.Server;

static class ContentVersion
{
    /// <summary>A number above 0 that is another one whenever anything of what was hashed has changed.</summary>
    public static int FromHash(IncrementalHash content) => (BitConverter.ToInt32(content.GetCurrentHash()) & 0x3fffffff) + 1;
}
