namespace Game;

/// <summary>The core of the platform of this machine: the directory from the platform's file, and no gates to servers.</summary>
/// <param name="loginService">Says where the login service is that this game was started with.</param>
[NotReplaceable]
public sealed class LocalCore(LocalPlatform platform, Func<string> loginService) : IZephyxLibrary
{
    const int NotSupported = (int)ZephyxErrorCode.NotSupported;

    readonly Queue<(ulong Id, string Operation, Func<KyrostBufferBase?> Find)> questions = [];
    bool open;

    public Action<ulong, string, int, byte[]>? Callback { get; set; }

    public bool QdirInitialize(ulong id, byte[] info) => open = true;

    public void QdirUpdate(ulong id)
    {
        while (questions.TryDequeue(out var question))
        {
            var found = question.Find();
            var code = found == null ? ZephyxErrorCode.LeafNotFound : ZephyxErrorCode.Success;
            Callback?.Invoke(question.Id, question.Operation, (int)code, found?.Encode() ?? []);
        }
    }

    public bool QdirIsConnected(ulong id) => open;

    public int QdirQueryTree(ulong id, int treeId)
    {
        questions.Enqueue((id, "OnQueryTreeProc", () => FindTree(treeId)));
        return 0;
    }

    public int QdirQueryAll(ulong id)
    {
        questions.Enqueue((id, "OnQueryAllProc", () =>
        {
            var all = new TreeCollection();
            all.TreeList.AddRange(platform.Directory.Keys.Select(tree => FindTree(tree)!));
            return all;
        }));
        return 0;
    }

    public int QdirQueryLeaf(ulong id, int treeId, int leafId)
    {
        questions.Enqueue((id, "OnQueryLeafProc", () => FindTree(treeId)?.NodeList.Find(node => node.Leaf?.Id == leafId)));
        return 0;
    }

    public int Initialize(byte[] info) => (int)ZephyxErrorCode.Success;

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

    TreeInfo? FindTree(int treeId)
    {
        if (!platform.Directory.TryGetValue(treeId, out var entries))
            return null;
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
