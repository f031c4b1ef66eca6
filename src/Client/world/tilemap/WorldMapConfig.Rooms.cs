/*
 * Fills the tables for generating worlds from the bottom up: rooms with a ground and weighted
 * objects, tasks that group rooms, and a level that lists tasks. The constructor runs the three
 * initialisers after the grounds. Tasks and levels refer to their parts by name only and nothing
 * here looks the names up, so a renamed room must also be renamed in the tasks. Names are keys,
 * and adding one twice throws.
 */
using Engine;
using Engine.Graphics;

namespace Game;

public sealed partial class WorldMapConfig
{
    /// <summary>
    /// The numbers add up to 121, so they aren't percentages. Four rooms use this array, but
    /// AddRoom builds a separate list for each.
    /// </summary>
    static readonly (string Name, int Ratio)[] forestObjects =
    [
        ("sapling", 12), ("evergreen_normal", 10), ("evergreen_sparse", 50), ("flower", 10), ("rock1", 3), ("rock2", 3),
        ("grass", 3), ("berrybush", 5), ("flint", 3), ("twigs", 4), ("red_mushroom", 6), ("green_mushroom", 6),
        ("blue_mushroom", 6),
    ];

    static readonly (string Name, int Ratio)[] grasslandObjects =
    [
        ("flower", 15), ("sapling", 20), ("evergreen_normal", 5), ("evergreen_sparse", 5), ("grass", 50), ("berrybush", 5),
        ("flint", 6), ("twigs", 4), ("pighouse", 2), ("spiderden", 2),
    ];

    static readonly (string Name, int Ratio)[] rockObjects =
        [("rock1", 50), ("rock2", 20), ("flint", 10), ("rocks", 10), ("goldnugget", 8)];

    /// <summary>Sets a fixed random seed, so that world generation is reproducible.</summary>
    public void RoomConfigInit()
    {
        // The constructor that takes an asset runs this too, because it calls the parameterless
        // one first. Reload alone doesn't seed.
        Dice.Seed(1);
        // The four forest rooms share ground, covered part and objects. They differ in name and
        // colour, and Deepforest and CrappyDeepForest only in name.
        AddRoom("Forest", GROUND.FOREST, new Color(0.5f, 0.6f, 0.08f), 0.75f, forestObjects);
        AddRoom("Deepforest", GROUND.FOREST, new Color(0, 0.9f, 0), 0.75f, forestObjects);
        AddRoom("CrappyDeepForest", GROUND.FOREST, new Color(0, 0.9f, 0), 0.75f, forestObjects);
        AddRoom("Clearing", GROUND.FOREST, new Color(0.8f, 0.5f, 0.6f), 0.75f, forestObjects);
        AddRoom("Good", GROUND.GRASS, new Color(0.5f, 0.8f, 0.5f), 0.75f, grasslandObjects);
        AddRoom("Nice", GROUND.GRASS, new Color(0.5f, 0.8f, 0.5f), 0.75f, grasslandObjects);
        AddRoom("Brilliant", GROUND.GRASS, new Color(0.5f, 1, 0.8f), 0.75f, grasslandObjects);
        AddRoom("Perfect", GROUND.GRASS, new Color(0.5f, 1, 0.8f), 0.75f, grasslandObjects);
        AddRoom("Stone", GROUND.ROCKY, new Color(0.66f, 0.66f, 0.66f), 0.4f, rockObjects);
        AddRoom("TinyStone", GROUND.ROCKY, new Color(0.55f, 0.75f, 0.75f), 0.4f, rockObjects);
        AddRoom("BigStone", GROUND.ROCKY, new Color(0.66f, 0.66f, 0.66f), 0.4f, rockObjects);
        AddRoom("HugeStone", GROUND.ROCKY, new Color(0.55f, 0.75f, 0.75f), 0.4f, rockObjects);
        AddRoom("Reeds", GROUND.MARSH, new Color(0.66f, 0.66f, 0.66f), 0.4f, ("reeds", 50));
        AddRoom("Marshbush", GROUND.MARSH, new Color(0.55f, 0.75f, 0.75f), 0.5f, ("marsh_bush", 70));
        AddRoom("Marshtree", GROUND.MARSH, new Color(0.66f, 0.66f, 0.66f), 0.4f, ("marsh_tree", 70));
        AddRoom(
            "Allmarsh", GROUND.MARSH, new Color(0.55f, 0.75f, 0.75f), 0.5f,
            ("reeds", 33), ("marsh_bush", 33), ("marsh_tree", 33));
        // Without prefabs, AddRoom stores null instead of an empty list, so readers of these four
        // rooms must expect null. AddTask passes the name BGGrass to each task.
        AddRoom("BGGrass", GROUND.GRASS, new Color(0.5f, 0.8f, 0.5f), 0.1f);
        AddRoom("BGRocky", GROUND.ROCKY, new Color(0.5f, 0.8f, 0.5f), 0.1f);
        AddRoom("BGMarsh", GROUND.MARSH, new Color(0.5f, 0.8f, 0.5f), 0.1f);
        AddRoom("Road", GROUND.DIRT, Color.White, 0.1f);
    }

    /// <summary>Adds the tasks, which are groups of rooms.</summary>
    public void TaskConfigInit()
    {
        // The first three tasks have the same rooms and differ only in name.
        AddTask("StandHere", "Forest", "Deepforest", "CrappyDeepForest", "Clearing");
        AddTask("RichArea", "Forest", "Deepforest", "CrappyDeepForest", "Clearing");
        AddTask("RichAreaTier2", "Forest", "Deepforest", "CrappyDeepForest", "Clearing");
        AddTask("Grassland1", "Good", "Nice", "Brilliant", "Perfect");
    }

    public void LevelConfigInit() => levels.Add("test", new MapTaskset("test",
    [
        "StandHere", "RichArea", "RichAreaTier2", "Marsh1", "Marsh2", "Marsh3", "Marsh4", "ROCKY1", "ROCKY2", "ROCKY3", "ROCKY4",
        "Grassland1", "Grassland2", "Grassland3", "Grassland4",
    ]));

    /// <param name="prefabs">If empty, the room has no list of objects.</param>
    void AddRoom(string name, GROUND ground, Color color, float coveredPart, params (string Name, int Ratio)[] prefabs) =>
        rooms.Add(name, new MapRoom(name, ground, color, coveredPart, prefabs.Length == 0
            ? null
            : [.. prefabs.Select(prefab => new MapRoom.PrefabRatio(prefab.Name, prefab.Ratio))]));

    /// <summary>
    /// Each room is listed with a count of 1, so StandHere gets four entries of one room each.
    /// </summary>
    void AddTask(string name, params string[] roomNames) =>
        tasks.Add(name, new MapTask(name, [.. roomNames.Select(room => new MapTask.RoomCount(room, 1))], "BGGrass", [], []));
}
