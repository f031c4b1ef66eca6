namespace Game;

/// <summary>
/// The platform's core library. It knows objects of the game by their ids, and calls their operations by name when something
/// has come of what they asked. Records are bytes, as <see cref="KyrostBufferBase"/> makes them.
/// </summary>
public interface IZephyxLibrary
{
    /// <summary>
    /// Called on any thread with an object's id, the name of an operation, a number (mostly a <see cref="ZephyxErrorCode"/>)
    /// and bytes.
    /// </summary>
    Action<ulong, string, int, byte[]>? Callback { get; set; }

    // The directory of servers, which works only while it is updated.

    bool QdirInitialize(ulong id, byte[] info);

    void QdirUpdate(ulong id);

    bool QdirIsConnected(ulong id);

    int QdirQueryTree(ulong id, int treeId);

    // Lines to servers behind the platform's gates. What answers a number is a ZephyxErrorCode.

    int ConnectorCreate(ulong id, int type, bool manualUpdate, bool autoReconnect, int modeMask);

    int ConnectorInitialize(ulong id, int type, byte[] info);

    int ConnectorConnect(ulong id, int channel, string url, bool clearBuffer);

    int ConnectorRelayConnect(ulong id);

    int ConnectorDisconnect(ulong id);

    bool ConnectorWrite(ulong id, ReadOnlySpan<byte> data, bool udp);

    /// <returns>How many bytes there were; 0: none.</returns>
    int ConnectorRead(ulong id, Span<byte> into, bool udp);

    int ConnectorSendPing(ulong id);

    void ConnectorSetAuthInfo(ulong id, int authType, string appId, int channel, string openId, string token, string extraInfo);
}
