namespace Game;

/// <summary>Whoever waits for the end of a unit's walk listens to it.</summary>
[ForScripts]
public class PathfindingComponent : BaseComponent
{
    public const string Pathfinding_Complete = "Pathfinding_Complete";
}
