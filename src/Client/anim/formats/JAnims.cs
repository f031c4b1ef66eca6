/*
 * Holds the pooled animations that LoadAnim reads from one file.
 */
namespace Game;

/// <summary>A complete animation file.</summary>
public sealed class JAnims : ObjectLifeCycle
{
    /// <summary>
    /// LoadAnim appends without clearing first.
    /// </summary>
    public readonly List<JAnim> mAnims = [];

    public override void Reset() => SimplePool<JAnim>.DeleteAll(mAnims);
}
