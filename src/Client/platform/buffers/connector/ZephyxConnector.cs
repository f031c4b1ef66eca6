using System.Globalization;
using System.Text;

namespace Game;

/// <summary>A connection to a server through one of the platform's gateways.</summary>
/// <param name="type">The type of gateway, as in <see cref="ConnectorInitInfo.InfoType"/>.</param>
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

    /// <summary>Raised when data can be read.</summary>
    public event Action? RecvedDataEvent;

    public event Action? RecvedUDPDataEvent;

    /// <summary>Raised when another server has taken over the connection.</summary>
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

    /// <param name="urls">The first address that responds is used.</param>
    public ConnectorResult Connect(int channel, List<string> urls, bool clearBuffer) => Result(urls.Count == 0
        ? (int)ZephyxErrorCode.InvalidArgument
        : Library.ConnectorConnect(ObjectId, channel, new StringList(urls).Encode(), clearBuffer));

    /// <summary>Resumes a lost connection.</summary>
    public ConnectorResult RelayConnect() => Result(Library.ConnectorRelayConnect(ObjectId));

    public ConnectorResult Disconnect() => Result(Library.ConnectorDisconnect(ObjectId));

    /// <returns>False without a connection. Nothing is sent then.</returns>
    public bool Write(ReadOnlySpan<byte> data, bool udp = false) => Connected && Library.ConnectorWrite(ObjectId, data, udp);

    /// <inheritdoc cref="Write"/>
    public bool WriteRoute(ReadOnlySpan<byte> data, RouteInfoBase route) =>
        Connected && Library.ConnectorWriteRoute(ObjectId, data, route.RouteType, route.Encode());

    /// <returns>The number of bytes that were read.</returns>
    public int Read(Span<byte> buffer, bool udp = false) => Library.ConnectorRead(ObjectId, buffer, udp);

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
        "OnConnected" => (_, bytes) => OnConnectResult(bytes, ConnectEvent),
        "OnRelayConnectedProc" => (_, bytes) => OnConnectResult(bytes, RelayConnectEvent),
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

    static ConnectorResult DecodeResult(byte[] bytes)
    {
        var result = new ConnectorResult();
        return bytes.Length > 0 && result.Decode(bytes) ? result : Result((int)ZephyxErrorCode.InvalidArgument);
    }

    void OnConnectResult(byte[] bytes, Action<ConnectorResult>? handler)
    {
        var result = DecodeResult(bytes);
        Connected = result.IsSuccess;
        handler?.Invoke(result);
    }

    void OnDisconnect(int number, byte[] bytes)
    {
        var result = DecodeResult(bytes);
        Connected &= !result.IsSuccess;
        DisconnectEvent?.Invoke(result);
    }

    void OnStateChanged(int state, byte[] bytes)
    {
        var result = DecodeResult(bytes);
        Connected = (ConnectorState)state == ConnectorState.Reconnected && result.IsSuccess;
        StateChangedEvent?.Invoke((ConnectorState)state, result);
    }

    void OnPing(int number, byte[] bytes)
    {
        const int MaxLength = 32;
        var ping = new PingResult();
        if (bytes.Length is > 0 and <= MaxLength && ping.Decode(bytes))
            PingEvent?.Invoke(ping);
    }
}
