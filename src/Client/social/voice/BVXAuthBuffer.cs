using System.Security.Cryptography;
using System.Text;

namespace Game;

/// <summary>Creates tokens for the voice service.</summary>
[NotReplaceable]
public static class BVXAuthBuffer
{
    /// <param name="roomID">Null for voice messages.</param>
    public static byte[] GenAuthBuffer(int appId, string? roomID, string openId, string key) =>
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{appId}\n{roomID}\n{openId}"));
}
