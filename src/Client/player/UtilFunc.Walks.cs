namespace Game;

public static partial class UtilFunc
{
    static PathfindingComponent? PlayerPathfinding => GameApp.Instance.UnitManager.Self?.Component?.GetOrAddComponent<PathfindingComponent>();

    /// <summary>Calls back at the end of each walk of the local player's unit.</summary>
    /// <param name="listenerData">Passed to the callback, which may be added several times with different data.</param>
    public static void AddPerfromPathFindingComplete(Action<GEvent> callback, object? listenerData) =>
        PlayerPathfinding?.AddEventListenerWithData(PathfindingComponent.Pathfinding_Complete, callback, listenerData);

    public static void RemovePerfromPathFindingComplete(Action<GEvent> callback, object? listenerData) =>
        PlayerPathfinding?.RemoveEventListenerWithData(PathfindingComponent.Pathfinding_Complete, callback, listenerData);
}
