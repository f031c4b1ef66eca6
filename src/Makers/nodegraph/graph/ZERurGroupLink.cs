using System.Numerics;

namespace ZERur;

/// <summary>Represents a link into or out of a group in the editor, while the group is shown as one box.</summary>
public sealed class ZERurGroupLink(int _id) : ZERurNode(_id)
{
    public int sourceNodeId;
    public GroupLinkType linkType;
    public int groupId;
    public int otherGroupId;
    public List<int> linkNodeIds = [];

    /// <summary>Has no parameters, because it never runs.</summary>
    public override void Init(ZERurBaseOverlord overlord) => (_overlord, state) = (overlord, NodeState.Inactive);

    /// <summary>Only links out of a group can be connected to other nodes.</summary>
    public override int CheckLink(ZERurNode _selectNode, Vector2 mousePos, out string paramKey)
    {
        paramKey = "";
        return linkType == GroupLinkType.LinkIn || _selectNode.nodeType == NodeType.VirtualNode
            ? 0
            : base.CheckLink(_selectNode, mousePos, out paramKey);
    }
}
