/*
 * Calls NextAll on every update unless _bLock is set, and returns 0 either way.
 */
using Game;

namespace ZERur;

/// <summary>Where a graph begins.</summary>
[NotReplaceable]
public sealed class ZERurStart(int _id) : ZERurNode(_id)
{
    public override int Update()
    {
        if (!_bLock)
            NextAll();
        return 0;
    }
}
