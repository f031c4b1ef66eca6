namespace Game;

/// <summary>
/// The types of ground, and the rooms, tasks and levels for generating worlds. All tables keep the order of their rows, which
/// is the drawing order for grounds.
/// </summary>
public sealed partial class WorldMapConfig
{
    public const int INVALID_GROUND_LAYER = -1;
    public const int BOTTOM_GROUND_LAYER = 0;
    public const int BASIC_GROUND_LAYER = 1;
    public const int ROAD_GROUND_LAYER = 2;
    public const int TOP_GROUND_LAYER = 3;
    public const int IMPASSABLE_GROUND_HASH = (int)GROUND.IMPASSABLE;
    public const int WEB_GROUND_HASH = (int)GROUND.WEB;
    public const int OCEAN_START = (int)GROUND.OCEAN_COASTAL;
    public const int OCEAN_END = (int)GROUND.OCEAN_HAZARDOUS;

    public WorldMapConfig()
    {
        GroundConfigInit();
        RoomConfigInit();
        TaskConfigInit();
        LevelConfigInit();
    }

    public WorldMapConfig(ScriptableMapConfig config) : this() => Reload(config);

    public OrderedDictionary<string, MapTaskset> levels { get; } = [];

    public OrderedDictionary<string, MapTask> tasks { get; } = [];

    public OrderedDictionary<string, MapRoom> rooms { get; } = [];

    public OrderedDictionary<int, MapGround> grounds { get; } = [];

    /// <summary>Replaces all rows with those of an asset.</summary>
    public void Reload(ScriptableMapConfig config)
    {
        levels.Clear();
        tasks.Clear();
        rooms.Clear();
        grounds.Clear();
        foreach (var level in config.levels)
            levels.Add(level.taskset, level);
        foreach (var task in config.tasks)
            tasks.Add(task.task, task);
        foreach (var room in config.rooms)
            rooms.Add(room.room, room);
        foreach (var ground in config.grounds)
            grounds.Add((int)ground.ground, ground);
    }
}
