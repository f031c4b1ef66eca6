namespace Game;

/// <summary>The directory of this machine, from the platform's file.</summary>
/// <param name="loginService">Says where the login service is that this game was started with.</param>
[NotReplaceable]
public sealed class LocalDirectory(LocalPlatform platform, Func<string> loginService) : IQdirLibrary
{
    readonly Queue<int> questions = [];
    bool open;

    public Action<int, byte[]>? TreeAnswered { get; set; }

    public bool Initialize(byte[] info) => open = true;

    public void Update()
    {
        while (questions.TryDequeue(out int treeId))
        {
            if (platform.Directory.TryGetValue(treeId, out var entries))
                TreeAnswered?.Invoke((int)ZephyxErrorCode.Success, MakeTree(treeId, entries).Encode());
            else
                TreeAnswered?.Invoke((int)ZephyxErrorCode.LeafNotFound, []);
        }
    }

    public bool IsConnected() => open;

    public int QueryTree(int treeId)
    {
        questions.Enqueue(treeId);
        return 0;
    }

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
