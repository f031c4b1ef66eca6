using System.Security.Cryptography;
using System.Text;

namespace Game;

/// <summary>What proves to the service that a game may bring somebody there.</summary>
[NotReplaceable]
public static class BVXAuthBuffer
{
    /// <param name="roomID">None: he may speak messages.</param>
    public static byte[] GenAuthBuffer(int appId, string? roomID, string openId, string key) =>
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{appId}\n{roomID}\n{openId}"));
}
