using Game;

namespace ZERur;

/// <summary>Several nodes shown as one box, which shows how the last of them that changed is doing.</summary>
public sealed class ZERurNodeGroup(int _id) : ZERurNode(_id)
{
    public List<int> subNodes = [];
    public List<int> groupLinkNodes = [];

    /// <summary>The graph it belongs to. Only an editor sets it.</summary>
    [NonSerialized] public ZERurData? data;

    /// <summary>The last known state of each member.</summary>
    readonly Dictionary<ZERurNode, NodeState> subStates = [];

    /// <summary>It has nothing to prepare: only an editor runs it.</summary>
    public override void Init(ZERurBaseOverlord overlord) => _overlord = overlord;

    public override void Enter()
    {
        subStates.Clear();
        foreach (var node in Members)
            subStates[node] = node.state;
    }

    public override int Update()
    {
        foreach (var node in Members)
        {
            // Members can be added while the group runs.
            if (subStates.TryGetValue(node, out var before) && before != node.state)
                state = node.state;
            subStates[node] = node.state;
        }
        return 0;
    }

    public override void Exit() => subStates.Clear();

    /// <summary>Makes what stands for a link of a member. Who asks for it puts it into the graph and this group.</summary>
    /// <param name="_sourceNodeId">The member.</param>
    public ZERurGroupLink AddGroupLink(int _id, int _sourceNodeId, bool isIn, int _otherGroupId) => new(_id)
    {
        id = _id,
        nodeType = NodeType.VirtualNode,
        className = MakersClasses.KeyOf(typeof(ZERurGroupLink)),
        sourceNodeId = _sourceNodeId,
        linkType = isIn ? GroupLinkType.LinkIn : GroupLinkType.LinkOut,
        groupId = id,
        otherGroupId = _otherGroupId,
    };

    /// <summary>The members to which no link of another group leads.</summary>
    public List<int> GetUnlinkedInNodes(ZERurNodeGroup otherGroup) => Unlinked(otherGroup, GroupLinkType.LinkIn);

    /// <inheritdoc cref="GetUnlinkedInNodes"/>
    public List<int> GetUnlinkedOutNodes(ZERurNodeGroup otherGroup) => Unlinked(otherGroup, GroupLinkType.LinkOut);

    public void FindGroupLinkFromNodes(List<int> nodeIds, out List<ZERurGroupLink> inLinkNodes, out List<ZERurGroupLink> outLinkNodes)
    {
        inLinkNodes = GetAllInNodes().FindAll(link => nodeIds.Contains(link.sourceNodeId));
        outLinkNodes = GetAllOutNodes().FindAll(link => nodeIds.Contains(link.sourceNodeId));
    }

    public ZERurGroupLink? FindVirtualInLinkFromSource(int nodeId) => GetAllInNodes().Find(link => link.sourceNodeId == nodeId);

    public ZERurGroupLink? FindVirtualOutLinkFromSource(int nodeId) => GetAllOutNodes().Find(link => link.sourceNodeId == nodeId);

    public List<ZERurGroupLink> GetAllInNodes() => GroupLinks(this, GroupLinkType.LinkIn);

    public List<ZERurGroupLink> GetAllOutNodes() => GroupLinks(this, GroupLinkType.LinkOut);

    List<int> Unlinked(ZERurNodeGroup other, GroupLinkType kind) =>
        [.. subNodes.Where(member => !GroupLinks(other, kind).Exists(link => link.sourceNodeId == member))];

    /// <param name="of">A group of the same graph.</param>
    List<ZERurGroupLink> GroupLinks(ZERurNodeGroup of, GroupLinkType kind) =>
        [.. of.groupLinkNodes.Select(Node).OfType<ZERurGroupLink>().Where(link => link.linkType == kind)];

    IEnumerable<ZERurNode> Members => subNodes.Select(Node).OfType<ZERurNode>();

    ZERurNode? Node(int id) => data?.nodeLst.GetValueOrDefault(id);
}
