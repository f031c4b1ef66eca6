using System.Globalization;
using System.Text;

namespace Game;

/// <summary>A line to a server through the platform's gates.</summary>
/// <param name="type">The kind of gate, as in <see cref="ConnectorInitInfo.InfoType"/>.</param>
[NotReplaceable]
public sealed class ZephyxConnector(
    IZephyxLibrary library, int type, bool manualUpdate = false, bool autoReconnect = false, int modeMask = 0)
    : KyrostObject(library)
{
    bool nativeCreated;

    public event Action<ConnectorResult>? ConnectEvent;

    public event Action<ConnectorResult>? RelayConnectEvent;

    public event Action<ConnectorResult>? DisconnectEvent;

    public event Action<ConnectorState, ConnectorResult>? StateChangedEvent;

    /// <summary>There is something to read.</summary>
    public event Action? RecvedDataEvent;

    public event Action? RecvedUDPDataEvent;

    /// <summary>Another server has taken over.</summary>
    public event Action<ulong>? RouteChangedEvent;

    public event Action<PingResult>? PingEvent;

    public bool Connected { get; private set; }

    public ConnectorResult Initialize(ConnectorInitInfo info)
    {
        nativeCreated = nativeCreated || Library.ConnectorCreate(ObjectId, type, manualUpdate, autoReconnect, modeMask) == 0;
        return nativeCreated
            ? Result(Library.ConnectorInitialize(ObjectId, type, info.Encode()))
            : new ConnectorResult { ErrorCode = ZephyxErrorCode.Unknown };
    }

    public ConnectorResult Connect(int channel, string url, bool clearBuffer) =>
        Result(Library.ConnectorConnect(ObjectId, channel, url, clearBuffer));

    /// <param name="urls">The first one that answers is taken.</param>
    public ConnectorResult Connect(int channel, List<string> urls, bool clearBuffer) => Result(urls.Count == 0
        ? (int)ZephyxErrorCode.InvalidArgument
        : Library.ConnectorConnect(ObjectId, channel, new StringList(urls).Encode(), clearBuffer));

    /// <summary>Takes up the line where it was lost.</summary>
    public ConnectorResult RelayConnect() => Result(Library.ConnectorRelayConnect(ObjectId));

    public ConnectorResult Disconnect() => Result(Library.ConnectorDisconnect(ObjectId));

    /// <returns>False, and nothing is sent, without a connection.</returns>
    public bool Write(ReadOnlySpan<byte> data, bool udp = false) => Connected && Library.ConnectorWrite(ObjectId, data, udp);

    /// <inheritdoc cref="Write"/>
    public bool WriteRoute(ReadOnlySpan<byte> data, RouteInfoBase route) =>
        Connected && Library.ConnectorWriteRoute(ObjectId, data, route.RouteType, route.Encode());

    /// <returns>How many bytes there were; 0: none.</returns>
    public int Read(Span<byte> into, bool udp = false) => Library.ConnectorRead(ObjectId, into, udp);

    public int SendPing() => Library.ConnectorSendPing(ObjectId);

    public void SetAuthInfo(int authType, int channel, string appId, string openId, string token, string extraInfo) =>
        Library.ConnectorSetAuthInfo(ObjectId, authType, appId, channel, openId, token, extraInfo);

    public void SetRouteInfo(RouteInfoBase route) => Library.ConnectorSetRouteInfo(ObjectId, route.RouteType, route.Encode());

    public void SetProtocolVersion(int headVersion, int bodyVersion) =>
        Library.ConnectorSetProtocolVersion(ObjectId, headVersion, bodyVersion);

    public void SetClientType(ConnectorClientType type) => Library.ConnectorSetClientType(ObjectId, type);

    public void SetSyncInfo(int reserve, ReadOnlySpan<byte> data) => Library.ConnectorSetSyncInfo(ObjectId, reserve, data);

    /// <returns>False without a connection.</returns>
    public bool GetConnectedInfo(ConnectedInfo info) => Library.ConnectorGetConnectedInfo(ObjectId) is { } bytes && info.Decode(bytes);

    protected internal override Action<int, byte[]>? FindOperation(string name) => name switch
    {
        "OnConnected" => (_, bytes) => Hear(bytes, ConnectEvent),
        "OnRelayConnectedProc" => (_, bytes) => Hear(bytes, RelayConnectEvent),
        "OnDisconnectProc" => OnDisconnect,
        "OnStateChangedProc" => OnStateChanged,
        "OnRouteChangedProc" => (_, bytes) =>
            RouteChangedEvent?.Invoke(ulong.Parse(Encoding.UTF8.GetString(bytes), CultureInfo.InvariantCulture)),
        "1001" => (_, _) => RecvedDataEvent?.Invoke(),
        "1002" => (_, _) => RecvedUDPDataEvent?.Invoke(),
        "1003" => OnPing,
        _ => null,
    };

    static ConnectorResult Result(int code) => new() { ErrorCode = (ZephyxErrorCode)code };

    static ConnectorResult Read(byte[] bytes)
    {
        var result = new ConnectorResult();
        return bytes.Length > 0 && result.Decode(bytes) ? result : Result((int)ZephyxErrorCode.InvalidArgument);
    }

    void Hear(byte[] bytes, Action<ConnectorResult>? told)
    {
        var result = Read(bytes);
        Connected = result.IsSuccess;
        told?.Invoke(result);
    }

    void OnDisconnect(int number, byte[] bytes)
    {
        var result = Read(bytes);
        Connected &= !result.IsSuccess;
        DisconnectEvent?.Invoke(result);
    }

    void OnStateChanged(int state, byte[] bytes)
    {
        var result = Read(bytes);
        Connected = (ConnectorState)state == ConnectorState.Reconnected && result.IsSuccess;
        StateChangedEvent?.Invoke((ConnectorState)state, result);
    }

    void OnPing(int number, byte[] bytes)
    {
        const int Longest = 32;
        var ping = new PingResult();
        if (bytes.Length is > 0 and <= Longest && ping.Decode(bytes))
            PingEvent?.Invoke(ping);
    }
}
