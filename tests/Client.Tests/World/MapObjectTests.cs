/*
 * Checks how a map's JSON object file and the tables about objects become data that the client can
 * use. Enter starts a client with one row in the radius table and enters a level. WorldMapManager
 * then turns the file's entries into Common_Creature records and puts them in the level's
 * staticPrefabMap, keyed by tile. Properties writes a record's properties as one string, so the
 * tests also pin down their order and repetitions. EmptyLevel is the level that MapUnits creates,
 * and has just a grid and a dictionary to fill.
 */
using System.Collections;
using System.Numerics;
using Tovrin;

namespace Game.Tests;

public sealed class MapObjectTests
{
    [Fact]
    public void MapObjects_AreIndexedByTile() => FreshClient.Run(static () =>
    {
        var level = Enter();
        // The second oak has no z and is left out with an error. The third has a z that isn't a
        // number, which counts as 0, while the text "-3.2" is read as a number.
        WorldMapManager.ImportJSONPrefab("""
            { "ents": {
              "oak": [{ "x": 10.5, "z": "-3.2" }, { "x": 1 }, { "x": -0.5, "z": "far", "data": { "rotation": "90" } }],
              "vine_02": [{ "x": 0, "z": 0 }],
              "lamp02": [{ "x": 0, "z": 0, "light_radius": 300 }],
              "fence_gate": [{ "x": 0, "z": 0, "build": "things", "animname": "fence" }],
              "stonewall": [{ "x": 8, "z": 0, "light_color": "none" }]
            } }
            """);
        Assert.Single(Headless.Errors, static error => error.Contains("\"oak\"") && error.Contains("no position"));
        Assert.Equal(4, level.staticPrefabMap!.Count);

        // Tiles are 4 units wide, and the centre of the map is at tile 64.
        var oak = Assert.Single(level.staticPrefabMap[new Vector2(66, 63)]);
        Assert.Equal(("oak", 100000u, "idle", "", 50, 1),
            (oak.Prefab, oak.UserObjId, oak.Animname, oak.Build, oak.PhysicsRange, oak.Orientation));
        // Positions lose their fraction before they are multiplied by 100: 10.5 becomes 1000 and
        // -3.2 becomes -300.
        Assert.Equal("PropPosX 1000, PropPosY 0, PropPosZ -300, PropLightRadius 0", Properties(oak));
        // Here x is -0.5. Its property is 0, because the fraction is cut off, but its tile is 63
        // and not 64, because the tile comes from the exact value rounded down.
        var turned = Assert.Single(level.staticPrefabMap[new Vector2(63, 64)]);
        Assert.Equal("PropPosX 0, PropPosY 0, PropPosZ 0, PropLightRadius 0, PropRotation 90, PropFaced 3", Properties(turned));

        // The light of a lamp is an entity of its own with the next id. The vine is missing, because only homes have vines.
        var atCentre = level.staticPrefabMap[new Vector2(64, 64)];
        // The ids count up from 100000. The lamp has 100003 although only two oaks precede it, so
        // one of the two entries left out has used up an id.
        Assert.Equal([("lamp02", 100003u, 0), ("lamp02_fx", 100004u, 100003), ("fence_gate", 100005u, 0)],
            atCentre.Select(static entity => (entity.Prefab, entity.UserObjId, entity.Owner)));
        // A property can be in the list twice: the 0 comes first, and the radius from the file
        // follows it.
        Assert.EndsWith("PropLightRadius 0, PropLightRadius 300, PropRadius 300", Properties(atCentre[0]));
        Assert.Equal((3, "things", "fence"), (atCentre[2].Orientation, atCentre[2].Build, atCentre[2].Animname));
        var wall = Assert.Single(level.staticPrefabMap[new Vector2(66, 64)]);
        // The only row in Enter's radius table is for the oak, so the wall's 4 and the gate's 3
        // don't come from there.
        Assert.Equal(4, wall.Orientation);
        Assert.Equal("PropFaced 3, PropPosX 800, PropPosY 0, PropPosZ 0, PropLightRadius 0, PropColour 0", Properties(wall));
    });

    [Fact]
    public void Tables_DescribeObjectsAndFiles() => FreshClient.Run(static () =>
    {
        MapUnits.Start(
            ("Resprefabradius", "ID,Preafab,Collider_Radious,Orientation;1,oak,0.5,1;2,oak,2,2"),
            ("ResMapFile", "Map_ID,Map,Prefab;7,island.old.map,island.json;7,other,other.json"),
            ("Respersonalworld", "ID,MapNameFile,InitDataFile;3,cellar,cellar.json"),
            ("Resprefablist_xray", "prefab;bush;bush"));
        var data = GameApp.Instance.GameData.StaticPrefabsData;

        // If a table has several rows for the same key, the first one counts.
        Assert.Equal((0.5f, 1), (data.colliderRadius["oak"], data.orientation["oak"]));
        // Just the part of "island.old.map" before its first dot is kept, and the folder and the
        // ending are added to it. The second row for map 7 is ignored.
        Assert.Equal(["map/1000/save/island.bytes", "map/1000/save/island.json"], data.mapFile[7]);
        Assert.Equal(["map/1000/save/cellar.bytes", "map/1000/save/cellar.json"], data.personalMapFile[3]);
        Assert.Equal(["bush"], data.prefabsXrayOn);

        var level = GameApp.Instance.GameData.CurLevelData;
        level.MapID = 7;
        Assert.Equal(("map/1000/save/island.bytes", data.mapFile[7][1]), (level.mapFilePath, level.staticPrefabPath));
        // Map 8 has no row, so the path must fall back to "invalid" and not stay at that of map 7.
        level.MapID = 8;
        Assert.Equal("map/1000/save/invalid.json", level.staticPrefabPath);

        // The tables can be read again.
        GameApp.Instance.DispatchEvent(GameMessage.GameDataConfigRefreshed);
        Assert.Single(data.mapFile);
    });

    [Fact]
    public void MissingObjectFile_LeavesAnEmptyMap() => FreshClient.Run(static () =>
    {
        var level = Enter();
        // Without an entry to remove, an empty map at the end would prove nothing.
        level.staticPrefabMap![Vector2.Zero] = [];
        WorldMapManager.ReadLocalPrefabData("map/1000/save/none.json");
        Assert.Empty(level.staticPrefabMap);
    });

    static string Properties(Common_Creature entity) =>
        string.Join(", ", entity.Prop.PropertyInt.Select(static property => $"{property.Type} {property.Value}"));

    static ILevelManager Enter()
    {
        MapUnits.Start(("Resprefabradius", "ID,Preafab,Collider_Radious,Orientation;1,oak,0.5,1"));
        // The level comes from the NewLevel function that MapUnits.Start sets, so the client has
        // to be started first.
        GameApp.Instance.EnterLevel(LevelTypeE.sandBox, completeCB: null);
        return GameApp.Instance.LevelManager!;
    }

    /// <summary>A level with an empty grid of the usual size.</summary>
    public sealed class EmptyLevel : LevelUnitManager, ILevelManager
    {
        /// <summary>
        /// Initial returns an enumerator, which does nothing until it is advanced. A single step is
        /// enough to make the grid. WorldMap is already set here, because property initializers run
        /// before the constructor's body.
        /// </summary>
        public EmptyLevel() => WorldMap.Initial().MoveNext();

        public bool LevelLoadCompleted => false;

        public float CameraTargetRotation => 0;

        public IWorldMap WorldMap { get; } = new DefaultWorldMap();

        public Dictionary<Vector2, List<Common_Creature>> staticPrefabMap { get; } = [];

        /// <summary>
        /// Ends at its first step, so whoever runs it as a coroutine goes on without waiting for a
        /// load.
        /// </summary>
        public IEnumerator LoadLevel()
        {
            yield break;
        }

        public IEnumerator LoadSceneComplete() => LoadLevel();

        public void DestroyLevel() { }
    }
}
