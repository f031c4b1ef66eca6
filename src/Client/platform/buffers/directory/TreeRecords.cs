namespace Game;

public enum TreeNodeType
{
    Category,
    Leaf,
}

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

[Flags]
public enum TreeNodeFlag
{
    None = 0,
    Heavy = 16,
    Crown = 32,
    Fine = 64,
    Unavailable = 128,
}

/// <summary>What a heading and an address in the platform's directory have in common.</summary>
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

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref Type);
        buffer.Carry(ref Id);
        buffer.Carry(ref ParentId);
        buffer.Carry(ref Name);
        buffer.CarryEnum(ref Tag);
        buffer.Carry(CustomData);
    }
}

/// <summary>A heading.</summary>
[NotReplaceable]
public sealed class CategoryNode() : TreeNodeBase(TreeNodeType.Category);

/// <summary>The address of a server, with what the player has there.</summary>
[NotReplaceable]
public sealed class LeafNode() : TreeNodeBase(TreeNodeType.Leaf)
{
    public TreeNodeFlag Flag;
    public string? Url;

    public List<QDirRoleInfo> RoleInfos { get; } = [];

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.CarryEnum(ref Flag);
        buffer.Carry(ref Url);
        buffer.Carry(RoleInfos);
    }
}

/// <summary>What whoever keeps the directory has written to an entry.</summary>
[NotReplaceable]
public sealed class QdirCustomData : KyrostBufferBase
{
    public int Attr1;
    public int Attr2;
    public string? UserData;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref Attr1);
        buffer.Carry(ref Attr2);
        buffer.Carry(ref UserData);
    }
}

/// <summary>A role of the player on a server.</summary>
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

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref OpenId);
        buffer.Carry(ref TreeId);
        buffer.Carry(ref LeafId);
        buffer.Carry(ref LastLoginTime);
        buffer.Carry(ref RoleId);
        buffer.Carry(ref RoleLevel);
        buffer.Carry(ref RoleName);
        buffer.Carry(ref UserData);
    }
}

/// <summary>An entry of the directory, of either kind.</summary>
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

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref Type);
        if (Type == TreeNodeType.Category)
            buffer.Carry(Category ??= new CategoryNode());
        else if (Type == TreeNodeType.Leaf)
            buffer.Carry(Leaf ??= new LeafNode());
    }
}

/// <summary>One tree of the directory.</summary>
[NotReplaceable]
public sealed class TreeInfo : KyrostBufferBase
{
    public List<NodeWrapper> NodeList { get; } = [];

    /// <summary>That of its first heading that is below no other; -1 if there is none.</summary>
    public int TreeId => NodeList.Find(static node => node.GetNode() is { IsRoot: true })?.Category!.Id ?? -1;

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(NodeList);
}

/// <summary>The whole directory.</summary>
[NotReplaceable]
public sealed class TreeCollection : KyrostBufferBase
{
    public List<TreeInfo> TreeList { get; } = [];

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(TreeList);
}

/// <summary>How to reach the directory.</summary>
[NotReplaceable]
public sealed class QdirInitInfo : KyrostBufferBase
{
    public string? OpenID;
    public string? Url;

    /// <summary>It works only while it is updated.</summary>
    public bool EnableManualUpdate;

    public int MaxIdleTime = 3;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref OpenID);
        buffer.Carry(ref Url);
        buffer.Carry(ref EnableManualUpdate);
        buffer.Carry(ref MaxIdleTime);
    }
}
