using Engine;

namespace Game;

public enum NetworkState
{
    NotReachable,
    ReachableViaWWAN,
    ReachableViaWiFi,
    ReachableViaOthers,
}

public enum DetailNetworkState
{
    NotReachable,
    Reserve1,
    ReachableViaWiFi,
    ReachableViaOthers,
    ReachableViaWWAN_UNKNOWN,
    ReachableViaWWAN_2G,
    ReachableViaWWAN_3G,
    ReachableViaWWAN_4G,
}

/// <summary>Whose network it is.</summary>
public enum Carrier
{
    None,
    Unknown,
    ChinaMobile,
    ChinaUnicom,
    ChinaTelecom,
    ChinaSpacecom,
}

[NotReplaceable]
public sealed class DetailNetworkInfo : KyrostBufferBase
{
    public DetailNetworkState DetailState;
    public Carrier Carrier;
    public string? CarrierCode;
    public string? SSID;
    public string? BSSID;
    public string? CurrentAPN;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref DetailState);
        buffer.CarryEnum(ref Carrier);
        buffer.Carry(ref CarrierCode);
        buffer.Carry(ref SSID);
        buffer.Carry(ref BSSID);
        buffer.Carry(ref CurrentAPN);
    }
}

/// <summary>Whether there is a network. A computer knows no more of it, and the names of those around tell where the player is.</summary>
[NotReplaceable]
public static class NetworkStateBridge
{
    static NetworkStateBridge() => GDeviceU3DInterface.OnlineChanged += static () =>
        MainThread.Post(static () => NetworkChangedEvent?.Invoke(GetNetworkState()));

    /// <summary>Raised on the main thread.</summary>
    public static event Action<NetworkState>? NetworkChangedEvent;

    public static NetworkState GetNetworkState() =>
        GDeviceU3DInterface.IsOnline ? NetworkState.ReachableViaOthers : NetworkState.NotReachable;

    public static DetailNetworkInfo GetDetailNetworkInfo() => new()
    {
        DetailState = GDeviceU3DInterface.IsOnline ? DetailNetworkState.ReachableViaOthers : DetailNetworkState.NotReachable,
    };
}
