namespace Game;

/// <summary>
/// The platform's core library. It knows objects of the game by their ids, and calls their operations by name when something
/// has come of what they asked. Records are bytes, as <see cref="KyrostBufferBase"/> makes them.
/// </summary>
public interface IZephyxLibrary
{
    protected const int NotSupported = (int)ZephyxErrorCode.NotSupported;

    /// <summary>
    /// Called on any thread with an object's id, the name of an operation, a number (mostly a <see cref="ZephyxErrorCode"/>)
    /// and bytes.
    /// </summary>
    Action<ulong, string, int, byte[]>? Callback { get; set; }

    // The library as a whole. What it lacks here and below says so.

    int Initialize(byte[] info) => NotSupported;

    int SwitchPlugin(string name) => NotSupported;

    void SetUserInfo(byte[] user) { }

    /// <param name="logger">Told a line and how important it is.</param>
    void SetLogger(int priority, Action<int, string>? logger) { }

    void Quit() { }

    /// <summary>Nothing that is kept for the object is needed any more; most have nothing.</summary>
    void RemoveObject(ulong id) { }

    // The directory of servers, which works only while it is updated.

    bool QdirInitialize(ulong id, byte[] info);

    void QdirUpdate(ulong id);

    bool QdirIsConnected(ulong id);

    int QdirQueryTree(ulong id, int treeId);

    int QdirQueryAll(ulong id) => NotSupported;

    int QdirQueryLeaf(ulong id, int treeId, int leafId) => NotSupported;

    // Lines to servers behind the platform's gates. What answers a number is a ZephyxErrorCode.

    int ConnectorCreate(ulong id, int type, bool manualUpdate, bool autoReconnect, int modeMask);

    int ConnectorInitialize(ulong id, int type, byte[] info);

    int ConnectorConnect(ulong id, int channel, string url, bool clearBuffer);

    int ConnectorConnect(ulong id, int channel, byte[] urls, bool clearBuffer) => NotSupported;

    int ConnectorRelayConnect(ulong id);

    int ConnectorDisconnect(ulong id);

    bool ConnectorWrite(ulong id, ReadOnlySpan<byte> data, bool udp);

    /// <returns>How many bytes there were; 0: none.</returns>
    int ConnectorRead(ulong id, Span<byte> into, bool udp);

    int ConnectorSendPing(ulong id);

    void ConnectorSetAuthInfo(ulong id, int authType, string appId, int channel, string openId, string token, string extraInfo);

    bool ConnectorWriteRoute(ulong id, ReadOnlySpan<byte> data, RouteType type, byte[] route) => false;

    void ConnectorSetRouteInfo(ulong id, RouteType type, byte[] route) { }

    void ConnectorSetProtocolVersion(ulong id, int headVersion, int bodyVersion) { }

    void ConnectorSetClientType(ulong id, ConnectorClientType type) { }

    void ConnectorSetSyncInfo(ulong id, int reserve, ReadOnlySpan<byte> data) { }

    /// <returns>A <see cref="ConnectedInfo"/>; none without a connection.</returns>
    byte[]? ConnectorGetConnectedInfo(ulong id) => null;

    // Lines in front of full servers.

    bool QueueInitialize(ulong id, byte[] info) => false;

    bool QueueJoin(ulong id, string zoneId, string queflag) => false;

    bool QueueExit(ulong id) => false;

    void QueueUpdate(ulong id) { }

    bool QueueIsServiceEnabled(ulong id) => false;
}
