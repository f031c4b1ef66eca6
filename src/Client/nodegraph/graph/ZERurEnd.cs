using Game;

namespace ZERur;

/// <summary>Ends the whole graph; what still runs is broken off.</summary>
[NotReplaceable]
public sealed class ZERurEnd : ZERurNode
{
    public ZERurEnd(int _id) : base(_id) => type = 100;

    public override int Update()
    {
        if (!_bLock)
            machine?.StopAll(id);
        return 0;
    }
}
