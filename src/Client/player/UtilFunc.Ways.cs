namespace Game;

public static partial class UtilFunc
{
    static PathfindingComponent? PlayersWay => GameApp.Instance.UnitManager.Self?.Component?.GetOrAddComponent<PathfindingComponent>();

    /// <summary>Tells whenever the local player's unit has ended a walk.</summary>
    /// <param name="listenerData">Comes with the event. The same callback may be added with several.</param>
    public static void AddPerfromPathFindingComplete(Action<GEvent> callback, object? listenerData) =>
        PlayersWay?.AddEventListenerWithData(PathfindingComponent.Pathfinding_Complete, callback, listenerData);

    public static void RemovePerfromPathFindingComplete(Action<GEvent> callback, object? listenerData) =>
        PlayersWay?.RemoveEventListenerWithData(PathfindingComponent.Pathfinding_Complete, callback, listenerData);
}
