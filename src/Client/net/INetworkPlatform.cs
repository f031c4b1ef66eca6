namespace Game;

/// <summary>The device as far as the connections care: what network it is in, and who wants to know how slow it is.</summary>
public interface INetworkPlatform
{
    /// <summary>Notes when the device has changed to another network, and raises "GameNetDisconnect" when it has lost it.</summary>
    string GetNetType();

    void PostNetworkLatency(int milliseconds);
}

/// <summary>A device that tells nothing.</summary>
public sealed class NoNetworkPlatform : INetworkPlatform
{
    public string GetNetType() => "";

    public void PostNetworkLatency(int milliseconds) { }
}
