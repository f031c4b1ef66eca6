/*
 * Checks the records that a map's object file leaves in the level's staticPrefabMap, in a client
 * started without table rows of its own. Both tests get their level from Enter. One then imports
 * JSON text and compares tiles, numbers and properties, and the other reads a path that has no
 * file.
 */
using System.Collections;
using System.Numerics;
using Tovrin;

namespace Game.Tests;

public sealed class MapThingTests
{
    [Fact]
    public void PlacementsBecomeRecordsByTile() => FreshClient.Run(static () =>
    {
        var level = Enter();
        WorldMapManager.ImportJSONPrefab("""
            { "ents": {
              "oak": [{ "x": 10.5, "z": "-3.2" }, { "x": -0.5, "z": "far", "data": { "rotation": "90" } }],
              "lamp02": [{ "x": 0, "z": 0, "light_radius": 300 }],
              "fence_gate": [{ "x": 0, "z": 0, "build": "things", "animname": "fence" }]
            } }
            """);
        // Three tiles for four entries, because the lamp and the gate stand on the same one.
        Assert.Equal(3, level.staticPrefabMap!.Count);
        // Dividing by the tile width of 4, rounding down and adding 64 turns 10.5 into 66 and -3.2
        // into 63.
        var oak = Assert.Single(level.staticPrefabMap[new Vector2(66, 63)]);
        Assert.Equal(("oak", 100000u, "idle", "", 50), (oak.Prefab, oak.UserObjId, oak.Animname, oak.Build, oak.PhysicsRange));
        // The fraction is dropped before the multiplication by 100, so 10.5 is stored as 1000.
        Assert.Equal("PropPosX 1000, PropPosY 0, PropPosZ -300, PropLightRadius 0", Properties(oak));
        var turned = Assert.Single(level.staticPrefabMap[new Vector2(63, 64)]);
        // The z "far" is no number and counts as 0. The rotation is text in the file too, and
        // besides PropRotation it leads to a PropFaced.
        Assert.Equal("PropPosX 0, PropPosY 0, PropPosZ 0, PropLightRadius 0, PropRotation 90, PropFaced 3", Properties(turned));

        // A lamp's light comes right after it, and takes a number too.
        var near = level.staticPrefabMap[new Vector2(64, 64)];
        // The two oaks use up 100000 and 100001, so the lamp gets 100002. Its light names the
        // lamp's number as its owner, while things from the file have the owner 0.
        Assert.Equal([("lamp02", 100002u, 0), ("lamp02_fx", 100003u, 100002), ("fence_gate", 100004u, 0)],
            near.Select(static thing => (thing.Prefab, thing.UserObjId, thing.Owner)));
        Assert.EndsWith("PropLightRadius 0, PropLightRadius 300, PropRadius 300", Properties(near[0]));
        Assert.Equal((3, "things", "fence"), (near[2].Orientation, near[2].Build, near[2].Animname));
    });

    [Fact]
    public void AMissingOrDamagedFileLeavesTheMapWithout() => FreshClient.Run(static () =>
    {
        var level = Enter();
        // The entry at tile (0, 0) is there to be removed: reading must clear the map even if
        // there is no file to fill it again.
        level.staticPrefabMap![default] = [];
        WorldMapManager.ReadLocalPrefabData("map/1000/save/none.json");
        Assert.Empty(level.staticPrefabMap);
    });

    static string Properties(Common_Creature thing) =>
        string.Join(", ", thing.Prop.PropertyInt.Select(static property => $"{property.Type} {property.Value}"));

    static ILevelManager Enter()
    {
        // This sets up the GameApp instance that the next line uses, and with it the function that
        // creates the level.
        MapUnits.Start();
        GameApp.Instance.EnterLevel(LevelTypeE.sandBox, null);
        return GameApp.Instance.LevelManager!;
    }

    /// <summary>A level that has a grid of the usual size and nothing on it.</summary>
    public sealed class EmptyLevel : LevelUnitManager, ILevelManager
    {
        public EmptyLevel() => WorldMap.Initial().MoveNext();

        public bool LevelLoadCompleted => false;

        public float CameraTargetRotation => 0;

        public IWorldMap WorldMap { get; } = new DefaultWorldMap();

        public Dictionary<Vector2, List<Common_Creature>> staticPrefabMap { get; } = [];

        public IEnumerator LoadLevel()
        {
            yield break;
        }

        public IEnumerator LoadSceneComplete() => LoadLevel();

        public void DestroyLevel() { }
    }
}
