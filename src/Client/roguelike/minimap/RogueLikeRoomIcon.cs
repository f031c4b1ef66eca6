namespace Game;

/// <summary>A room on the diagram of its floor.</summary>
[ForScripts]
public sealed class RogueLikeRoomIcon : MiniMapIcon
{
    /// <summary>Signs of what is in it, by their places in the room.</summary>
    public Dictionary<GridPoint, MiniMapIcon> normalIconLst { get; } = [];

    public MiniMapIcon? frameIcon { get; set; }

    /// <summary>Says what kind of room it is; most have none.</summary>
    public MiniMapIcon? specialIcon { get; set; }

    /// <summary>All that is drawn for it.</summary>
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
