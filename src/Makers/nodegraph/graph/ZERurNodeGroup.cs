using Game;

namespace ZERur;

/// <summary>Several nodes shown as one box, which shows how the last of them that changed is doing.</summary>
public sealed class ZERurNodeGroup(int _id) : ZERurNode(_id)
{
    public List<int> subNodes = [];
    public List<int> groupLinkNodes = [];

    /// <summary>The graph it belongs to. Only an editor sets it.</summary>
    [NonSerialized] public ZERurData? data;

    readonly List<NodeState> _subStates = [];

    /// <summary>It has nothing to prepare: only an editor runs it.</summary>
    public override void Init(ZERurBaseOverlord overlord) { }

    public override void Enter()
    {
        _subStates.Clear();
        _subStates.AddRange(Members.Select(node => node.state));
    }

    public override int Update()
    {
        int i = 0;
        foreach (var node in Members)
        {
            if (node.state != _subStates[i])
                state = _subStates[i] = node.state;
            i++;
        }
        return 0;
    }

    public override void Exit() => _subStates.Clear();

    IEnumerable<ZERurNode> Members => subNodes.Select(Node).OfType<ZERurNode>();

    ZERurNode? Node(int id) => data?.nodeLst.GetValueOrDefault(id);
}
