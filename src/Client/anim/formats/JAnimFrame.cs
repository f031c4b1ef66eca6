namespace Game;

/// <summary>The symbols in one frame, from front to back.</summary>
public sealed class JAnimFrame : SimplePoolItem
{
    /// <summary>The elements stay here while the frame is in its pool, and are reused with it.</summary>
    public readonly List<JAnimElement> elements = [];

    public static JAnimFrame Create() => new();

    public override void Destroy() => SimplePool<JAnimElement>.DeleteAll(elements);
}
