namespace Game;

/// <summary>The symbols in one frame, from front to back.</summary>
public sealed class JAnimFrame : SimplePoolItem
{
    /// <summary>A pooled frame keeps its elements, so that they can be reused with it.</summary>
    public readonly List<JAnimElement> elements = [];

    public static JAnimFrame Create() => new();

    public override void Destroy() => SimplePool<JAnimElement>.DeleteAll(elements);
}
