namespace Game;

/// <summary>The core of the platform of this machine: the directory from the platform's file, and no gates to servers.</summary>
/// <param name="loginService">Says where the login service is that this game was started with.</param>
[NotReplaceable]
public sealed class LocalCore(LocalPlatform platform, Func<string> loginService) : IZephyxLibrary
{
    const int NotSupported = (int)ZephyxErrorCode.NotSupported;

    readonly Queue<(ulong Id, int TreeId)> questions = [];
    bool open;

    public Action<ulong, string, int, byte[]>? Callback { get; set; }

    public bool QdirInitialize(ulong id, byte[] info) => open = true;

    public void QdirUpdate(ulong id)
    {
        while (questions.TryDequeue(out var question))
        {
            var (code, tree) = platform.Directory.TryGetValue(question.TreeId, out var entries)
                ? (ZephyxErrorCode.Success, MakeTree(question.TreeId, entries).Encode())
                : (ZephyxErrorCode.LeafNotFound, []);
            Callback?.Invoke(question.Id, "OnQueryTreeProc", (int)code, tree);
        }
    }

    public bool QdirIsConnected(ulong id) => open;

    public int QdirQueryTree(ulong id, int treeId)
    {
        questions.Enqueue((id, treeId));
        return 0;
    }

    public int ConnectorCreate(ulong id, int type, bool manualUpdate, bool autoReconnect, int modeMask) => NotSupported;

    public int ConnectorInitialize(ulong id, int type, byte[] info) => NotSupported;

    public int ConnectorConnect(ulong id, int channel, string url, bool clearBuffer) => NotSupported;

    public int ConnectorRelayConnect(ulong id) => NotSupported;

    public int ConnectorDisconnect(ulong id) => NotSupported;

    public bool ConnectorWrite(ulong id, ReadOnlySpan<byte> data, bool udp) => false;

    public int ConnectorRead(ulong id, Span<byte> into, bool udp) => 0;

    public int ConnectorSendPing(ulong id) => NotSupported;

    public void ConnectorSetAuthInfo(
        ulong id, int authType, string appId, int channel, string openId, string token, string extraInfo) { }

    TreeInfo MakeTree(int treeId, List<LocalDirectoryEntry> entries)
    {
        var tree = new TreeInfo();
        int parent = TreeNodeBase.NoParent;
        int id = treeId;
        foreach (var entry in entries)
        {
            TreeNodeBase node = entry.Url == null
                ? new CategoryNode()
                : new LeafNode { Url = entry.Url.Length == 0 ? loginService() : entry.Url };
            (node.Id, node.ParentId, node.Name, node.CustomData.UserData) = (id++, parent, entry.Name, entry.Version);
            if (node.Type == TreeNodeType.Category)
                parent = node.Id;
            tree.NodeList.Add(NodeWrapper.Of(node));
        }
        return tree;
    }
}
