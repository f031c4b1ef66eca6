namespace ZERur;

/// <summary>Stops the whole graph, even if other nodes are still running.</summary>
[NodeTypeTree("行为/基本/结束", "Chinese")]
[NodeTypeTree("Action/Base/End", "English")]
[NodeDescription("该节点完成后，整个流程终止，所有未完成的节点将被打断。", "Chinese")]
[NodeDescription("Process stops after this node finished, and all nodes unfinished will be interupted.", "English")]
[NodeIcon("Assets/Utilities/ZERur/Textures/Icon/End.png")]
[InvisibleNode]
public sealed class ZERurEnd : ZERurNode
{
    /// <summary>
    /// <see cref="ZERurNode.GetLinkTypes"/> has no bit for this type. So only nodes that can be linked to all others can lead here.
    /// </summary>
    public ZERurEnd(int _id) : base(_id) => type = 100;

    public override int Update()
    {
        if (!_bLock)
            machine?.StopAll(id);
        return 0;
    }
}
