namespace Game;

/// <summary>A category contains other nodes, and a leaf is a server.</summary>
public enum TreeNodeType
{
    Category,
    Leaf,
}

/// <summary>How a server is advertised in the list.</summary>
[Flags]
public enum TreeNodeTag
{
    None = 0,
    Hot = 1,
    Recommend = 2,
    New = 4,
    Limited = 8,
    Experience = 16,
}

/// <summary>How busy a server is.</summary>
[Flags]
public enum TreeNodeFlag
{
    None = 0,
    Heavy = 16,
    Crown = 32,
    Fine = 64,
    Unavailable = 128,
}

/// <summary>The common fields of categories and addresses in the platform's directory.</summary>
[NotReplaceable]
public abstract class TreeNodeBase(TreeNodeType type) : KyrostBufferBase
{
    public const int NoParent = -1;

    public TreeNodeType Type = type;
    public int Id;
    public int ParentId;
    public string? Name;
    public TreeNodeTag Tag;

    public QdirCustomData CustomData { get; } = new();

    public bool IsCategory => Type == TreeNodeType.Category;

    public bool IsLeaf => Type == TreeNodeType.Leaf;

    public bool IsRoot => IsCategory && ParentId == NoParent;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref Type);
        buffer.Serialize(ref Id);
        buffer.Serialize(ref ParentId);
        buffer.Serialize(ref Name);
        buffer.SerializeEnum(ref Tag);
        buffer.Serialize(CustomData);
    }
}

[NotReplaceable]
public sealed class CategoryNode() : TreeNodeBase(TreeNodeType.Category);

/// <summary>The address of a server, with the player's characters there.</summary>
[NotReplaceable]
public sealed class LeafNode() : TreeNodeBase(TreeNodeType.Leaf)
{
    public TreeNodeFlag Flag;
    public string? Url;

    public List<QDirRoleInfo> RoleInfos { get; } = [];

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.SerializeEnum(ref Flag);
        buffer.Serialize(ref Url);
        buffer.Serialize(RoleInfos);
    }
}

/// <summary>Additional data of an entry. The directory's operator sets it.</summary>
[NotReplaceable]
public sealed class QdirCustomData : KyrostBufferBase
{
    public int Attr1;
    public int Attr2;
    public string? UserData;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref Attr1);
        buffer.Serialize(ref Attr2);
        buffer.Serialize(ref UserData);
    }
}

/// <summary>A character of the player on a server.</summary>
[NotReplaceable]
public sealed class QDirRoleInfo : KyrostBufferBase
{
    public string? OpenId;
    public int TreeId;
    public int LeafId;
    public ulong LastLoginTime;
    public ulong RoleId;
    public int RoleLevel;
    public string? RoleName;
    public string? UserData;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref OpenId);
        buffer.Serialize(ref TreeId);
        buffer.Serialize(ref LeafId);
        buffer.Serialize(ref LastLoginTime);
        buffer.Serialize(ref RoleId);
        buffer.Serialize(ref RoleLevel);
        buffer.Serialize(ref RoleName);
        buffer.Serialize(ref UserData);
    }
}

/// <summary>An entry of the directory: a category or an address.</summary>
[NotReplaceable]
public sealed class NodeWrapper : KyrostBufferBase
{
    public TreeNodeType Type;

    public CategoryNode? Category { get; set; }

    public LeafNode? Leaf { get; set; }

    public TreeNodeBase? GetNode() => Type switch
    {
        TreeNodeType.Category => Category,
        TreeNodeType.Leaf => Leaf,
        _ => null,
    };

    public static NodeWrapper Of(TreeNodeBase node) =>
        new() { Type = node.Type, Category = node as CategoryNode, Leaf = node as LeafNode };

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref Type);
        if (Type == TreeNodeType.Category)
            buffer.Serialize(Category ??= new CategoryNode());
        else if (Type == TreeNodeType.Leaf)
            buffer.Serialize(Leaf ??= new LeafNode());
    }
}

/// <summary>One tree of the directory.</summary>
[NotReplaceable]
public sealed class TreeInfo : KyrostBufferBase
{
    public List<NodeWrapper> NodeList { get; } = [];

    /// <summary>The id of the first root category, or -1 if there is none.</summary>
    public int TreeId => NodeList.Find(static node => node.GetNode() is { IsRoot: true })?.Category!.Id ?? -1;

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(NodeList);
}

/// <summary>The whole directory.</summary>
[NotReplaceable]
public sealed class TreeCollection : KyrostBufferBase
{
    public List<TreeInfo> TreeList { get; } = [];

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(TreeList);
}

/// <summary>The settings for access to the directory.</summary>
[NotReplaceable]
public sealed class QdirInitInfo : KyrostBufferBase
{
    public string? OpenID;
    public string? Url;

    /// <summary>Whether results only arrive while <see cref="IQdir.Update"/> is called regularly.</summary>
    public bool EnableManualUpdate;

    public int MaxIdleTime = 3;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref OpenID);
        buffer.Serialize(ref Url);
        buffer.Serialize(ref EnableManualUpdate);
        buffer.Serialize(ref MaxIdleTime);
    }
}
