namespace ZERur;

/// <summary>Runs a graph. The nodes are its states, and the start node is the first.</summary>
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
