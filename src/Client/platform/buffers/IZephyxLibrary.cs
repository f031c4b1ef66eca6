namespace Game;

/// <summary>
/// The platform's core library. It sends each result to one of the game's objects, see <see cref="Callback"/>. Records are
/// exchanged as bytes, in the format of <see cref="KyrostBufferBase"/>.
/// </summary>
public interface IZephyxLibrary
{
    protected const int NotSupported = (int)ZephyxErrorCode.NotSupported;

    /// <summary>
    /// Called on any thread with an object's id, the name of an operation, a number (usually a <see cref="ZephyxErrorCode"/>) and
    /// bytes.
    /// </summary>
    Action<ulong, string, int, byte[]>? Callback { get; set; }

    // The library itself. Libraries needn't support all operations.

    int Initialize(byte[] info) => NotSupported;

    int SwitchPlugin(string name) => NotSupported;

    void SetUserInfo(byte[] user) { }

    /// <param name="logger">Gets the level and the text of each line.</param>
    void SetLogger(int priority, Action<int, string>? logger) { }

    void Quit() { }

    /// <summary>Lets the library free its data for an object. Most libraries have none.</summary>
    void RemoveObject(ulong id) { }

    // The directory of servers. Its results only arrive while QdirUpdate is called regularly.

    bool QdirInitialize(ulong id, byte[] info);

    void QdirUpdate(ulong id);

    bool QdirIsConnected(ulong id);

    int QdirQueryTree(ulong id, int treeId);

    int QdirQueryAll(ulong id) => NotSupported;

    int QdirQueryLeaf(ulong id, int treeId, int leafId) => NotSupported;

    // Connections to servers through the platform's gateways. Returned error codes are values of ZephyxErrorCode.

    int ConnectorCreate(ulong id, int type, bool manualUpdate, bool autoReconnect, int modeMask) => NotSupported;

    int ConnectorInitialize(ulong id, int type, byte[] info) => NotSupported;

    int ConnectorConnect(ulong id, int channel, string url, bool clearBuffer) => NotSupported;

    int ConnectorConnect(ulong id, int channel, byte[] urls, bool clearBuffer) => NotSupported;

    int ConnectorRelayConnect(ulong id) => NotSupported;

    int ConnectorDisconnect(ulong id) => NotSupported;

    bool ConnectorWrite(ulong id, ReadOnlySpan<byte> data, bool udp) => false;

    /// <returns>The number of bytes that were read.</returns>
    int ConnectorRead(ulong id, Span<byte> buffer, bool udp) => 0;

    int ConnectorSendPing(ulong id) => NotSupported;

    void ConnectorSetAuthInfo(ulong id, int authType, string appId, int channel, string openId, string token, string extraInfo) { }

    bool ConnectorWriteRoute(ulong id, ReadOnlySpan<byte> data, RouteType type, byte[] route) => false;

    void ConnectorSetRouteInfo(ulong id, RouteType type, byte[] route) { }

    void ConnectorSetProtocolVersion(ulong id, int headVersion, int bodyVersion) { }

    void ConnectorSetClientType(ulong id, ConnectorClientType type) { }

    void ConnectorSetSyncInfo(ulong id, int reserve, ReadOnlySpan<byte> data) { }

    /// <returns>A <see cref="ConnectedInfo"/>, or null without a connection.</returns>
    byte[]? ConnectorGetConnectedInfo(ulong id) => null;

    // Queues for full servers.

    bool QueueInitialize(ulong id, byte[] info) => false;

    bool QueueJoin(ulong id, string zoneId, string queflag) => false;

    bool QueueExit(ulong id) => false;

    void QueueUpdate(ulong id) { }

    bool QueueIsServiceEnabled(ulong id) => false;
}
