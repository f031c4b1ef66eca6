using Game;

namespace ZERur;

/// <summary>Several nodes that the editor shows as one box. Its state is that of the member that changed last.</summary>
public sealed class ZERurNodeGroup(int _id) : ZERurNode(_id)
{
    public List<int> subNodes = [];
    public List<int> groupLinkNodes = [];

    /// <summary>The group's graph. Only set in editors.</summary>
    [NonSerialized] public ZERurData? data;

    /// <summary>The last known state of each member.</summary>
    readonly Dictionary<ZERurNode, NodeState> subStates = [];

    /// <summary>Restores no parameters, unlike other nodes, because groups only run in editors.</summary>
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

    /// <summary>
    /// Creates a node that represents a link of a member. The caller has to add it to the graph and to the group.
    /// </summary>
    /// <param name="_sourceNodeId">The id of the member.</param>
    public ZERurGroupLink AddGroupLink(int _id, int _sourceNodeId, bool isIn, int _otherGroupId) => new(_id)
    {
        id = _id,
        nodeType = NodeType.VirtualNode,
        className = PluginClasses.KeyOf(typeof(ZERurGroupLink)),
        sourceNodeId = _sourceNodeId,
        linkType = isIn ? GroupLinkType.LinkIn : GroupLinkType.LinkOut,
        groupId = id,
        otherGroupId = _otherGroupId,
    };

    /// <summary>Returns the members of this group to which no incoming link of <paramref name="otherGroup"/> belongs.</summary>
    public List<int> GetUnlinkedInNodes(ZERurNodeGroup otherGroup) => Unlinked(otherGroup, GroupLinkType.LinkIn);

    /// <summary>Like <see cref="GetUnlinkedInNodes"/>, but for outgoing links.</summary>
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

    /// <param name="group">This group, or another one in the same graph.</param>
    List<ZERurGroupLink> GroupLinks(ZERurNodeGroup group, GroupLinkType kind) =>
        [.. group.groupLinkNodes.Select(Node).OfType<ZERurGroupLink>().Where(link => link.linkType == kind)];

    IEnumerable<ZERurNode> Members => subNodes.Select(Node).OfType<ZERurNode>();

    ZERurNode? Node(int id) => data?.nodeLst.GetValueOrDefault(id);
}
