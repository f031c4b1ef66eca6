namespace Game;

/// <summary>What joins two rooms on the diagram of their floor.</summary>
[ForScripts]
public sealed class RogueLikeRoadIcon : MiniMapIcon
{
    /// <summary>For scripts: it is announced for the first time.</summary>
    public bool isNew { get; set; }

    public override void poolRecycle()
    {
        isNew = false;
        base.poolRecycle();
    }
}
