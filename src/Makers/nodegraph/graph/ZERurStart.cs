/*
 * Starts a graph. The machine takes the node of exactly this class as its default state, and its
 * update requests all linked nodes and its own removal together.
 */
namespace ZERur;

/// <summary>The first node of a graph.</summary>
[NodeTypeTree("行为/基本/开始", "Chinese")]
[NodeTypeTree("Action/Base/Start", "English")]
[NodeDescription("流程开始的节点，唯一。", "Chinese")]
[NodeDescription("Node where the process starts from. Unique.", "English")]
[NodeIcon("Assets/Utilities/ZERur/Textures/Icon/Start.png")]
[InvisibleNode]
public sealed class ZERurStart(int _id) : ZERurNode(_id)
{
    public override int GetLinkTypes() => LinksToAll;

    public override int Update()
    {
        // The machine enters the default state with an empty parameter name, which clears the lock
        // even without inputs.
        if (!_bLock)
            NextAll();
        return 0;
    }
}
