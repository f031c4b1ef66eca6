/*
 * Mirrors the states of a group's member nodes and answers an editor's questions about the links
 * between groups. Both member nodes and link nodes are stored as ids only and are looked up in
 * data, so without data the group behaves as if it were empty. Enter takes a snapshot of the
 * members' states, Update compares against it and copies a changed state to the group, and Exit
 * drops it. The link queries all go through Links, which filters the link nodes by direction.
 */
using Game;

namespace ZERur;

/// <summary>Several nodes shown as one box, which shows how the last of them that changed is doing.</summary>
[NotReplaceable]
public sealed class ZERurNodeGroup(int _id) : ZERurNode(_id)
{
    /// <summary>
    /// The order matters: it decides which position in _subStates belongs to which member.
    /// </summary>
    public List<int> subNodes = [];
    public List<int> groupLinkNodes = [];

    /// <summary>The graph it belongs to. Only an editor sets it.</summary>
    [NonSerialized] public ZERurData? data;

    /// <summary>
    /// Runs parallel to Members, by position. The members must therefore stay the same from Enter
    /// until Exit.
    /// </summary>
    readonly List<NodeState> _subStates = [];

    /// <summary>It has nothing to prepare: only an editor runs it.</summary>
    public override void Init(ZERurBaseOverlord overlord) { }

    public override void Enter()
    {
        // Clearing first keeps the positions right if the group is entered again.
        _subStates.Clear();
        _subStates.AddRange(Members.Select(node => node.state));
    }

    public override int Update()
    {
        int i = 0;
        foreach (var node in Members)
        {
            // If two members change within one update, the later one in subNodes determines the
            // group's state. A member that stays as it is leaves the group's state alone.
            if (node.state != _subStates[i])
                state = _subStates[i] = node.state;
            i++;
        }
        return 0;
    }

    public override void Exit() => _subStates.Clear();

    /// <summary>A new one, which the caller adds to the graph and to the group.</summary>
    public ZERurGroupLink AddGroupLink(int _id, int _sourceNodeId, bool isIn, int _otherGroupId) => new(_id)
    {
        id = _id,
        nodeType = NodeType.VirtualNode,
        className = ClassKeys.Of(typeof(ZERurGroupLink)),
        sourceNodeId = _sourceNodeId,
        otherGroupId = _otherGroupId,
        groupId = id,
        linkType = isIn ? GroupLinkType.LinkIn : GroupLinkType.LinkOut,
    };

    public List<int> GetUnlinkedInNodes(ZERurNodeGroup otherGroup) => Unlinked(otherGroup, GroupLinkType.LinkIn);

    public List<int> GetUnlinkedOutNodes(ZERurNodeGroup otherGroup) => Unlinked(otherGroup, GroupLinkType.LinkOut);

    public void FindGroupLinkFromNodes(List<int> nodeIds, out List<ZERurNode> inLinkNodes, out List<ZERurNode> outLinkNodes)
    {
        inLinkNodes = [.. Links(groupLinkNodes, GroupLinkType.LinkIn).Where(link => nodeIds.Contains(link.sourceNodeId))];
        outLinkNodes = [.. Links(groupLinkNodes, GroupLinkType.LinkOut).Where(link => nodeIds.Contains(link.sourceNodeId))];
    }

    /// <summary>
    /// The first match, or null if no outgoing link has this source.
    /// </summary>
    public ZERurGroupLink? FindVirtualOutLinkFromSource(int nodeId) => GetAllOutNodes().Find(link => link.sourceNodeId == nodeId);

    public ZERurGroupLink? FindVirtualInLinkFromSource(int nodeId) => GetAllInNodes().Find(link => link.sourceNodeId == nodeId);

    public List<ZERurGroupLink> GetAllInNodes() => [.. Links(groupLinkNodes, GroupLinkType.LinkIn)];

    public List<ZERurGroupLink> GetAllOutNodes() => [.. Links(groupLinkNodes, GroupLinkType.LinkOut)];

    /// <summary>
    /// Ids that are not in the graph yield null, which OfType drops, so they are skipped without an
    /// error.
    /// </summary>
    IEnumerable<ZERurNode> Members => subNodes.Select(Node).OfType<ZERurNode>();

    ZERurNode? Node(int id) => data?.nodeLst.GetValueOrDefault(id);

    IEnumerable<ZERurGroupLink> Links(List<int> ids, GroupLinkType kind) =>
        ids.Select(Node).OfType<ZERurGroupLink>().Where(link => link.linkType == kind);

    List<int> Unlinked(ZERurNodeGroup otherGroup, GroupLinkType kind)
    {
        // The other group's link ids are looked up in this group's data, so both groups must
        // belong to the same graph. With subNodes 4, 5 and 6 and a link there whose source is 5,
        // the result is 4 and 6.
        var linked = Links(otherGroup.groupLinkNodes, kind).Select(link => link.sourceNodeId).ToHashSet();
        return [.. subNodes.Where(id => !linked.Contains(id))];
    }
}
