/*
 * Answers queries about the server directory from data in memory. A query only puts a delegate
 * into the queue and returns 0; QdirUpdate later runs the delegate and passes the encoded result
 * to Callback, on the thread that calls it. The queries share FindTree, which turns a flat list of
 * entries into nodes with ids and parents.
 */
using Game;

namespace Play;

/// <summary>
/// Replaces the platform's core library on computers. The directory of servers comes from a file, and connections through the platform's
/// gateways aren't supported.
/// </summary>
/// <param name="loginService">Returns the address of the login service.</param>
public sealed class LocalCore(LocalPlatform platform, Func<string> loginService) : IZephyxLibrary
{
    readonly Queue<(ulong Id, string Operation, Func<KyrostBufferBase?> Execute)> requests = [];
    bool isInitialized;

    public Action<ulong, string, int, byte[]>? Callback { get; set; }

    public bool QdirInitialize(ulong id, byte[] info) => isInitialized = true;

    public void QdirUpdate(ulong id)
    {
        // Runs until the queue is empty, so a query made inside the callback is answered in the
        // same call.
        while (requests.TryDequeue(out var request))
        {
            var record = request.Execute();
            // A missing tree gives the same code as a missing leaf, with empty data.
            var code = record == null ? ZephyxErrorCode.LeafNotFound : ZephyxErrorCode.Success;
            Callback?.Invoke(request.Id, request.Operation, (int)code, record?.Encode() ?? []);
        }
    }

    public bool QdirIsConnected(ulong id) => isInitialized;

    public int QdirQueryTree(ulong id, int treeId)
    {
        requests.Enqueue((id, "OnQueryTreeProc", () => FindTree(treeId)));
        return 0;
    }

    public int QdirQueryAll(ulong id)
    {
        requests.Enqueue((id, "OnQueryAllProc", () =>
        {
            var all = new TreeCollection();
            all.TreeList.AddRange(platform.Directory.Keys.Select(tree => FindTree(tree)!));
            return all;
        }));
        return 0;
    }

    public int QdirQueryLeaf(ulong id, int treeId, int leafId)
    {
        requests.Enqueue((id, "OnQueryLeafProc", () => FindTree(treeId)?.NodeList.Find(node => node.Leaf?.Id == leafId)));
        return 0;
    }

    public int Initialize(byte[] info) => (int)ZephyxErrorCode.Success;

    TreeInfo? FindTree(int treeId)
    {
        if (!platform.Directory.TryGetValue(treeId, out var entries))
            return null;
        var tree = new TreeInfo();
        int parent = TreeNodeBase.NoParent;
        int id = treeId;
        // Ids count up from the tree's id, and a category becomes the parent of the entries after
        // it, up to and including the next category. Tree 100 with a category and two addresses
        // gets ids 100, 101 and 102, and both addresses have parent 100.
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
