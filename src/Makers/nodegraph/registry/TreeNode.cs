using Game;

namespace ZERur;

public enum TreeNodeType
{
    Item = 0,

    /// <summary>A folder.</summary>
    Switch = 1,
}

/// <summary>The menu of node classes, or one of its folders or items.</summary>
public sealed class TreeNode
{
    const string RootPath = "Root/";

    public string? name;

    /// <summary>The key of an item's class.</summary>
    public string? key;

    /// <summary>The namespace of an item's class.</summary>
    public string? space;
    public TreeNodeType nodeType;
    public List<TreeNode>? children;
    public bool isOpen;

    /// <summary>The keys of all items by their full paths. <see cref="GenerateFileTree"/> sets it, but not in the returned tree.</summary>
    public Dictionary<string, string> pathData = [];

    public TreeNode? _parent;

    /// <summary>A shared instance.</summary>
    public static TreeNode Get() => Singletons.Get<TreeNode>();

    public void InsertNode(TreeNode node)
    {
        (children ??= []).Add(node);
        node._parent = this;
    }

    /// <summary>Opens a folder and everything below it.</summary>
    public void OpenAllNode(TreeNode node)
    {
        node.isOpen = true;
        node.children?.ForEach(OpenAllNode);
    }

    /// <param name="data">The attributes from <see cref="GKZevUzezeTypeManager"/>.</param>
    /// <param name="invisibleNode">The keys of classes to leave out.</param>
    /// <param name="space">Only classes whose keys contain this text are included.</param>
    public TreeNode GenerateFileTree(
        Dictionary<string, Dictionary<string, NodeTypeTreeAttribute>> data, string lang, List<string> invisibleNode, string space)
    {
        pathData = data
            .Where(node => !invisibleNode.Contains(node.Key) && node.Value.ContainsKey(lang) && node.Key.Contains(space))
            .ToDictionary(node => RootPath + node.Value[lang].treePath, node => node.Key);
        var root = GenerateFileNode("", RootPath, pathData);
        root.isOpen = true;
        return root;
    }

    /// <param name="path">The names of folders end with a slash.</param>
    public TreeNode GenerateFileNode(string parentFullPath, string path, Dictionary<string, string> data)
    {
        string full = parentFullPath + path;
        int slash = path.IndexOf('/');
        if (slash < 0)
        {
            string? found = data.GetValueOrDefault(full);
            return new TreeNode { name = path, key = found, space = found?.Split('.')[0] };
        }
        var folder = new TreeNode { name = path[..slash], nodeType = TreeNodeType.Switch };
        var below = data.Keys.Where(key => key.StartsWith(full, StringComparison.Ordinal) && key != full).Select(key => key[full.Length..]);
        foreach (string next in below.Select(rest => rest[..(rest.IndexOf('/') + 1)] is { Length: > 0 } first ? first : rest).Distinct())
            folder.InsertNode(GenerateFileNode(full, next, data));
        return folder;
    }
}
