using System.Security.Cryptography;

namespace Velmira.Server;

static class ContentVersion
{
    /// <summary>Returns a positive version number that changes with the hashed content.</summary>
    public static int FromHash(IncrementalHash content) => (BitConverter.ToInt32(content.GetCurrentHash()) & 0x3fffffff) + 1;
}
