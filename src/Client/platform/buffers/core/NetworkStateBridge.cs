/*
 * Reduces the engine's online flag to the network states that the game asks for. The static
 * constructor subscribes to the engine's signal, and each change is posted to the main thread,
 * where the event is raised with the state read at that moment. Both getters read the same flag
 * afresh, so nothing is cached between calls.
 */
using Engine;

namespace Game;

public enum NetworkState
{
    NotReachable,
    ReachableViaWWAN,
    ReachableViaWiFi,
    ReachableViaOthers,
}

/// <summary>
/// The numbers don't match NetworkState throughout: 1 is Reserve1 here but ReachableViaWWAN there,
/// so a cast between the two would mislead.
/// </summary>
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

/// <summary>The provider of a mobile network.</summary>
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

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref DetailState);
        buffer.SerializeEnum(ref Carrier);
        buffer.Serialize(ref CarrierCode);
        buffer.Serialize(ref SSID);
        buffer.Serialize(ref BSSID);
        buffer.Serialize(ref CurrentAPN);
    }
}

/// <summary>
/// Reports whether there is a network. Computers don't provide more details, and the names of nearby networks would reveal the
/// player's location.
/// </summary>
[NotReplaceable]
public static class NetworkStateBridge
{
    /// <summary>
    /// Runs before the first use of the class, so changes before then raise nothing. Two quick
    /// changes can report the same, latest state twice.
    /// </summary>
    static NetworkStateBridge() => GDeviceU3DInterface.OnlineChanged += static () =>
        MainThread.Post(static () => NetworkChangedEvent?.Invoke(GetNetworkState()));

    /// <summary>Raised on the main thread.</summary>
    public static event Action<NetworkState>? NetworkChangedEvent;

    public static NetworkState GetNetworkState() =>
        GDeviceU3DInterface.IsOnline ? NetworkState.ReachableViaOthers : NetworkState.NotReachable;

    /// <summary>
    /// Only the state is filled in; Carrier stays None and the texts stay null.
    /// </summary>
    public static DetailNetworkInfo GetDetailNetworkInfo() => new()
    {
        DetailState = GDeviceU3DInterface.IsOnline ? DetailNetworkState.ReachableViaOthers : DetailNetworkState.NotReachable,
    };
}
