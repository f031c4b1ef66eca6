using System.Globalization;
using System.Numerics;
using Engine;

namespace Game;

/// <summary>
/// Holds the encryption state of each connection by name, and the parameters of the Diffie-Hellman key exchange.
/// </summary>
[NotReplaceable]
public sealed class NetCryptMgr
{
    public static NetCryptMgr Instance => Singletons.Get<NetCryptMgr>();

    readonly Dictionary<string, RC4ConnectNode> nodes = [];

    /// <summary>The modulus, which must be that of the servers. A preference can change it.</summary>
    public BigInteger P { get; } = BigInteger.Parse(
        Preferences.GetText("KeyExchangeModulus", "01B7E5D0A3C94F"), NumberStyles.AllowHexSpecifier,
        CultureInfo.InvariantCulture);

    public BigInteger G { get; } = 2;

    /// <summary>In bytes, including a zero byte that keeps the number positive.</summary>
    public int PrivateKeyLength => 6;

    /// <summary>Creates the state on the first call for a name.</summary>
    public RC4ConnectNode GetConnectMsg(string? connectName)
    {
        if (string.IsNullOrEmpty(connectName))
            throw new ArgumentException("Error connect Msg.No connect name.", nameof(connectName));
        if (!nodes.TryGetValue(connectName, out var node))
            nodes.Add(connectName, node = new RC4ConnectNode());
        return node;
    }

    public void ClearConnectMsg(string connectName) => GetConnectMsg(connectName).ClearConnectMsg();
}
