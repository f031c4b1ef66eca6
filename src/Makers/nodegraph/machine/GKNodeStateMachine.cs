namespace ZERur;

/// <summary>Runs one graph: its nodes are the states, and it begins with the start node.</summary>
public sealed class GKNodeStateMachine : GKStateListMachineBase<int>
{
    public GKNodeStateMachine(IEnumerable<ZERurNode> nodes)
    {
        foreach (var node in nodes)
        {
            AddState(node, asDefault: node.GetType() == typeof(ZERurStart));
            node.machine = this;
        }
    }
}
