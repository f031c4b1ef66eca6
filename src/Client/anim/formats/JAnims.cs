namespace Game;

/// <summary>One animation file, whole.</summary>
public sealed class JAnims : ObjectLifeCycle
{
    public readonly List<JAnim> mAnims = [];

    public override void Reset() => SimplePool<JAnim>.DeleteAll(mAnims);
}
