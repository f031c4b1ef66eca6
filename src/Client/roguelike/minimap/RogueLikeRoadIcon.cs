namespace Game;

/// <summary>The line between two rooms in the diagram of a floor.</summary>
[ForScripts]
public sealed class RogueLikeRoadIcon : MiniMapIcon
{
    /// <summary>For scripts: whether the line is new.</summary>
    public bool isNew { get; set; }

    public override void poolRecycle()
    {
        isNew = false;
        base.poolRecycle();
    }
}
