namespace Game;

/// <summary>The symbols that are placed in one frame, from front to back.</summary>
public sealed class JAnimFrame : SimplePoolItem
{
    /// <summary>They stay while the frame waits in its pool, and are filled anew with it.</summary>
    public readonly List<JAnimElement> elements = [];

    public static JAnimFrame Create() => new();

    public override void Destroy() => SimplePool<JAnimElement>.DeleteAll(elements);
}
