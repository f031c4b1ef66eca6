namespace Game;

/// <summary>A room in the diagram of a floor.</summary>
[ForScripts]
public sealed class RogueLikeRoomIcon : MiniMapIcon
{
    /// <summary>The icons of objects, by their position in the room.</summary>
    public Dictionary<GridPoint, MiniMapIcon> normalIconLst { get; } = [];

    public MiniMapIcon? frameIcon { get; set; }

    /// <summary>Shows the type of a special room. Null for ordinary rooms.</summary>
    public MiniMapIcon? specialIcon { get; set; }

    /// <summary>All icons that belong to the room.</summary>
    internal IEnumerable<MiniMapIcon> Parts => new[] { this, frameIcon, specialIcon }.OfType<MiniMapIcon>().Concat(normalIconLst.Values);

    public override void poolRecycle()
    {
        foreach (var part in Parts.Skip(1))
            ObjectPool<MiniMapIcon>.Delete(part);
        normalIconLst.Clear();
        (frameIcon, specialIcon) = (null, null);
        base.poolRecycle();
    }
}
