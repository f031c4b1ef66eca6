using System.Globalization;
using System.Numerics;
using Engine;

namespace Game;

/// <summary>
/// Holds the cipher state of each connection, by the connection's name, and the numbers all key exchanges share.
/// </summary>
[NotReplaceable]
public sealed class NetCryptMgr
{
    public static NetCryptMgr Instance => Singletons.Get<NetCryptMgr>();

    readonly Dictionary<string, RC4ConnectNode> nodes = [];

    /// <summary>The modulus of the exchange, which the servers share. It can be set for servers with another one.</summary>
    public BigInteger P { get; } = BigInteger.Parse(
        Preferences.GetText("KeyExchangeModulus", "01B7E5D0A3C94F"), NumberStyles.AllowHexSpecifier,
        CultureInfo.InvariantCulture);

    public BigInteger G { get; } = 2;

    /// <summary>In bytes, with one that keeps the number positive.</summary>
    public int PrivateKeyLength => 6;

    /// <summary>The state of the connection of that name, made when first asked for and kept.</summary>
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
