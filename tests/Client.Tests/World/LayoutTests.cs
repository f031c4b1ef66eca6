/*
 * Checks, in a client that has entered a room, how a map's static objects, roads and tiles from
 * the server decide where one can walk. The wall test imports the same JSON layout twice and works
 * on the level's StaticLayoutManager in between, so its steps build on each other and must keep
 * their order. It tests a wall's collision with IsBlocked and its visible effect with
 * CountVisibleWalls, because the two are changed separately. The other tests read the world map
 * itself: one probes points around the road tiles, the other repaints tiles through server
 * messages.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Google.Protobuf;
using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>Invisible walls and named points on a real map, from its file.</summary>
public sealed class LayoutTests
{
    /// <summary>
    /// Two walls share the id "gate", so that one call has to open both. The id "12" is a number,
    /// so that a row of the wall table can refer to it. The point "well" is an entry of the same
    /// type and differs in its npc_name, and it must not block.
    /// </summary>
    const string Layout = """
        { "ents": {
          "airwall": [
            { "x": 2, "z": -2, "type": "NPC", "npc_name": "airwall", "npc_id": "gate" },
            { "x": 0, "z": -2, "type": "NPC", "npc_name": "airwall", "npc_id": "gate" },
            { "x": -3, "z": 1, "type": "NPC", "npc_name": "airwall", "npc_id": "12" }
          ],
          "stone": [{ "x": 2, "z": 2, "type": "NPC", "npc_name": "virtualpoint", "npc_id": "well" }]
        } }
        """;

    [Fact]
    public void InvisibleWalls_StandUntilTheyAreRemoved() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var level = (LevelManager)GameApp.Instance.LevelManager!;
        var layout = level.StaticLayoutManager;
        // With a radius of 1, the walls at x 2 and x 0 just touch. The point "well" is 4 units
        // from the nearest wall, so a collision there couldn't come from a wall's edge.
        GameApp.Instance.GameData.StaticPrefabsData.colliderRadius["airwall"] = 1;
        WorldMapManager.ImportJSONPrefab(Layout);
        Assert.Equal((true, true, true), (IsBlocked(2, -2), IsBlocked(0, -2), IsBlocked(-3, 1)));
        Assert.False(IsBlocked(2, 2));
        Assert.Equal(3, CountVisibleWalls());
        Assert.Equal(new Vector3(2, 0, 2), layout.GetVPointByID("well")!.Skin!.Position);

        // An id without a wall is accepted and changes nothing. Its state still reads true below,
        // so true doesn't prove that a wall exists.
        layout.SetAirWallState("gate", state: false);
        layout.SetAirWallState("nowhere", state: false);
        Assert.Equal((false, false, true), (IsBlocked(2, -2), IsBlocked(0, -2), IsBlocked(-3, 1)));
        Assert.Equal((false, true), (layout.GetAirWallState("gate"), layout.GetAirWallState("nowhere")));
        // The effects of the two open walls may need several frames to go, so frames are run until
        // just the effect of wall "12" is left.
        Headless.Until(static () =>
        {
            Headless.Frame(0.1);
            return CountVisibleWalls() == 1;
        });

        // This row makes the wall "12" disappear while a quest is active.
        const int Task = 2001;
        // The table is keyed by number, so the wall's id "12" finds the row 12. The row alone
        // doesn't open the wall, as the next check shows.
        DBManager.Getinstance().GetResAirWallConfigList().dictTable[12L] = new ResAirWallConfig { ID = 12, DisappearCondition = $"1,1,{Task}" };
        Assert.True(layout.GetAirWallState("12"));
        // No frame or message is needed between this line and the check, because the state follows
        // the active tasks directly. The task is taken out again afterwards, so that wall "12"
        // stands when the layout is read a second time.
        GameApp.Instance.TaskManager.ActiveDict[Task] = GameApp.Instance.TaskManager.TotalDict[Task];
        Assert.False(layout.GetAirWallState("12"));
        GameApp.Instance.TaskManager.ActiveDict.Remove(Task);

        // Reading the file again duplicates nothing, and the gate stays open. The point "story" remains, although it isn't in the file.
        var point = new Common_Creature { UserObjId = 900, Prefab = "stone", Prop = new Server_Prop { ObjId = 900 } };
        // Added before the clearing, so that the steps below can tell apart what is dropped
        // ("well", from the layout) and what is kept ("story", added by code).
        layout.AddStaticConfig(point, "story", "virtualpoint");
        level.ClearStaticPrefabs();
        Assert.Null(layout.GetVPointByID("well"));
        Assert.False(IsBlocked(-3, 1));
        WorldMapManager.ImportJSONPrefab(Layout);
        // Two, as in the layout. Four would mean that the second import had added its walls to
        // those of the first.
        Assert.Equal(2, layout.staticAirWallMap["gate"].Count);
        Assert.Equal((false, true), (IsBlocked(2, -2), IsBlocked(-3, 1)));
        Assert.NotNull(layout.GetVPointByID("story"));
        layout.RemoveStaticConfig("12", "airwall");
        layout.RemoveStaticConfig("story", "virtualpoint");
        Assert.False(IsBlocked(-3, 1));
        Assert.Null(layout.GetVPointByID("story"));

        static int CountVisibleWalls()
        {
            const int WallEffect = 1084;
            // An effect in the list counts only while it has a root object, so an entry without
            // one isn't taken for a visible wall.
            return GameApp.Instance.EffectManager.EffectLst.Count(
                static effect => effect is { effectInfo.ID: WallEffect, EffectGameObjectRoot: not null });
        }
    });

    [Fact]
    public void Roads_AreWalkable() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var map = GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager;
        // The corners of a square with sides of 3 units around the tile's position, so that a road
        // with just one side in the water fails too.
        Vector3[] sides = [new(1.5f, 0, 1.5f), new(-1.5f, 0, 1.5f), new(1.5f, 0, -1.5f), new(-1.5f, 0, -1.5f)];
        foreach (var point in map.worldGen!.roads.SelectMany(static road => road))
        {
            var position = map.worldGen.TileToWorld(point.X, point.Z);
            foreach (var beside in sides)
                Assert.True(map.GroundUnderFeetWalkable(position + beside), $"The road is in the water at {position}");
        }
    });

    [Fact]
    public void ServersMap_IsShownAndUpdated() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var land = new GROUND[20, 20];
        // The span shows the two-dimensional array as a single row, which works because its
        // elements lie next to each other in memory. It starts at the first element, so the array
        // must not be empty.
        foreach (ref var tile in MemoryMarshal.CreateSpan(ref land[0, 0], land.Length))
            tile = GROUND.GRASS;
        var room = client.RoomNamed("island");
        room.World = new WorldInfo { Tiles = ByteString.CopyFrom(Zlib.Pack(MapFiles.Write(land))) };
        // The first change is sent together with the room, before the client has finished
        // entering, and must not get lost while the map is built. The second one comes when the
        // room is ready.
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, room), Change(10, GROUND.ROCKY));
        client.AwaitRoom("island");
        client.SendFromServer(Change(11, GROUND.WEB));
        var map = GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager;
        Assert.Equal(20, map.worldGen!.MapWidth);

        // A web covers the ground, but doesn't replace it.
        var beside = new Vector3(5, 0, 0);
        // On a map 20 tiles wide, tile 10 is at the world's origin. Tiles are 4 units wide, so x 5
        // is on tile 11.
        Assert.Equal((GROUND.ROCKY, GROUND.GRASS), (map.GetGroundUnderFeet(Vector3.Zero), map.GetGroundUnderFeet(beside)));
        Assert.Equal((false, true), (map.OnWeb(Vector3.Zero), map.OnWeb(beside)));

        const int Repainted = 1;
        static (ServerMessageID, IMessage) Change(int x, GROUND ground) => (ServerMessageID.ServerTileNtf, new Server_Tile_Ntf
        {
            Tiles = { new Tile_Entry { X = x, Y = 10, Value = (int)ground, Status = Repainted } },
        });
    });

    static bool IsBlocked(float x, float z)
    {
        // A frame runs before the question, so that changes made just before can reach the
        // colliders.
        Headless.Frame();
        return !GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.mapColliders!.IsPassable(new Vector3(x, 0, z));
    }
}
