/*
 * Checks the dungeons of the map tool: their random layout, saving and loading, the walk from room
 * to room, swapping, copying, and the tags of rooms. Room ids start at 1 and follow the order of
 * the list, so the room with id n is at index n - 1, and 0 in the neighbours means that there is
 * no room at that side. FindRooms and FindPath follow these ids to prove that rooms are connected
 * and to find the way to the boss. NewMap adds a map to the scene and makes it the current one.
 * Tests that save in one client and load in another pass the text through AppContext, because the
 * lambdas are static and capture nothing.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using GKMap;

namespace Game.Tests;

public sealed class DungeonTests
{
    [Fact]
    public void GeneratedRooms_AreAllConnected() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var map = NewMap();
        for (int seed = 1; seed <= 1000; seed++)
        {
            Dice.Seed(seed);
            map.Generate();
            var rooms = map.RoomLst;
            // The ids must be 1, 2, 3 and so on in list order, because neighbours are looked up by
            // id - 1.
            Assert.Equal(Enumerable.Range(1, rooms.Count), rooms.Select(room => room.rlid));
            // No two rooms may share a place in the grid.
            Assert.Equal(rooms.Count, rooms.Select(room => room.position).Distinct().Count());
            foreach (var room in rooms)
            {
                for (int i = 0; i < 4; i++)
                {
                    if (room.neighbours[i] == 0)
                        continue;
                    var next = rooms[room.neighbours[i] - 1];
                    // Links go both ways: if a room has a neighbour at side 0, that neighbour has
                    // the room at side 2. The next line checks that the positions agree with the
                    // side.
                    Assert.Equal(room.rlid, next.neighbours[DungeonRoom.Opposite(i)]);
                    Assert.Equal(sides[i], next.position - room.position);
                }
            }
            var boss = Assert.Single(rooms, room => room.roomType == DungeonRoomType.Boss);
            var end = Assert.Single(rooms, room => room.roomType == DungeonRoomType.End);
            Assert.Contains(end.rlid, boss.neighbours);
            // The first room is the entrance, and below it is room 2 at depth 1.
            Assert.Equal((DungeonRoomType.Pre, 2, 1), (rooms[0].roomType, rooms[0].neighbours[(int)DirType.Down], rooms[1].depth));
            Assert.Equal(rooms.Count, FindRooms(rooms, rooms[0]).Count);
        }
        // After a thousand layouts, the scene contains just the rooms of the last one, so Generate
        // has removed the earlier ones.
        Assert.Equal(map.RoomLst.Count, GKMapMapBase.MapRoot.Children.Count);

        // This grid is too small for the paths to the boss.
        var last = map.RoomLst;
        map.dungeonConfig.gridSize = 2;
        Assert.Empty(Headless.Errors);
        map.Generate();
        Assert.Contains("地图生成失败", Assert.Single(Headless.Errors));
        // A failed attempt reports one error and keeps the rooms of the last successful one, the
        // very same list.
        Assert.Same(last, map.RoomLst);
    });

    [Fact]
    public void SavedDungeon_LeadsFromTheEntranceToTheBoss()
    {
        FreshClient.Run(static () =>
        {
            Headless.Prepare();
            Dice.Seed(7);
            var map = NewMap();
            map.Generate();
            AppContext.SetData(nameof(DungeonMap), map.ToString());
        });
        FreshClient.Run(WalkToTheBoss);
    }

    static void WalkToTheBoss()
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        string saved = (string)AppContext.GetData(nameof(DungeonMap))!;
        var map = NewMap();
        // Read fills the saved fields, and DeserializeData then builds the rooms from them, so the
        // two calls belong together in this order.
        SavedObject.Read(saved, map);
        map.DeserializeData();
        Assert.Equal(saved, map.ToString());

        new SceneObject("Main Camera").Add<Camera>();
        map.RuntimeStart();
        var boss = map.RoomLst.Find(room => room.roomType == DungeonRoomType.Boss)!;
        // The path leaves out the room where the player starts, so each id in it is the next room
        // to enter.
        foreach (int next in FindPath(boss, FindRooms(map.RoomLst, map.RoomLst[0])))
        {
            var room = map.SelectRoom!;
            // The index of the neighbour is also the index of the door. The height is replaced, so
            // that the walk doesn't aim at the height of the door object.
            var door = room.Doors[Array.IndexOf(room.neighbours, next)]!.Transform.Position with { Y = GKMapMapBase.PERSON_INIT_OFFSET };
            // The loop ends when the room changes. The limit of 100 frames, at half a unit each,
            // keeps a door that doesn't work from hanging the test; the check after the loop then
            // fails.
            for (int i = 0; i < 100 && map.SelectRoom == room; i++)
            {
                var rest = door - map.Player!.Transform.Position;
                // The last step covers just the remaining distance, so the player stops at the
                // door instead of jumping back and forth around it.
                map.Player.Transform.Position += rest.Length() > 0.5f ? Vector3.Normalize(rest) / 2 : rest;
                Headless.Frame();
            }
            Assert.Equal(next, map.SelectRoom!.rlid);

            // The player is now at the door that leads back, but isn't moved back.
            Assert.NotEqual(-1, map.NextRoom(map.Player!.Transform.Position));
            // One more frame gives the map the chance to move the player back, which must not
            // happen although NextRoom already finds a room here.
            Headless.Frame();
            Assert.Equal((next, next), (map.SelectRoom.rlid, map.CurRoomId));
            // Of all the rooms, just the selected one may be active in the scene.
            Assert.Same(map.SelectRoom, Assert.Single(map.RoomLst, candidate => candidate.Object.ActiveInScene));
        }
        Assert.Same(boss, map.SelectRoom);
        Assert.Single(Camera.Main!.Object.Components.OfType<FollowCam>());
        Assert.Same(map.Player, Assert.Single(GKMapManager.Instance.ResourceManager.resources).go);
    }

    [Fact]
    public void SwappedRooms_KeepTheDungeonConnected() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var map = NewMap();
        for (int seed = 1; seed <= 20; seed++)
        {
            Dice.Seed(seed);
            map.Generate();
            // Both rooms are picked at random, so a room may also be swapped with itself.
            for (int i = 0; i < 20; i++)
                map.RoomLst[Dice.Range(0, map.RoomLst.Count)].Switch(map.RoomLst[Dice.Range(0, map.RoomLst.Count)]);
            // Saving and loading the rooms after the swaps makes sure that the neighbours are
            // right in the saved data too.
            map.SerializeData();
            map.DeserializeData();
            foreach (var room in map.RoomLst)
            {
                for (int side = 0; side < 4; side++)
                {
                    int next = room.neighbours[side];
                    Assert.True(next == 0 || map.RoomLst[next - 1].position == room.position + sides[side]);
                }
            }
        }
    });

    [Fact]
    public void CopiedDungeon_EqualsTheOriginal() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var map = NewMap();
        map.Generate();
        string saved = map.ToString();
        var other = NewMap();
        other.SetValue(map);
        Assert.Equal(saved, other.ToString());
        Assert.Equal((2, DungeonRoomType.Boss), (other.startRoomId, other.RoomLst[other.bossRoomId - 1].roomType));

        // The copy of a single room must have its own array of neighbours. Room 2 lies below the
        // first room, so replacing id 2 with 9 changes that entry in the copy, while the room in
        // the map keeps its 2.
        var room = other.RoomLst[0].Clone();
        Assert.Equal(other.initalPos, room.position);
        room.ReplaceNeighboursIdx(2, 9);
        Assert.Equal((9, 2), (room.neighbours[(int)DirType.Down], other.RoomLst[0].neighbours[(int)DirType.Down]));
        GKMapManager.Instance.RestoreScene();
        Assert.Null(GKMapManager.Instance.CurMap);
    });

    [Fact]
    public void TagsOfRooms_AreSaved()
    {
        FreshClient.Run(static () =>
        {
            Headless.Start();
            Headless.Until(() => GameApp.bInitialed);
            var map = NewMap();
            // The style decides the class of the rooms; the casts to RLRoomBase below depend on
            // it.
            map.dungeonConfig.roomStyle = "GKMap.Room_1";
            map.Generate();
            ((RLRoomBase)map.RoomLst[0]).Tag = ["nest", "gone", "quiet"];
            ((RLRoomBase)map.RoomLst[0]).GroundTag = ["treasure"];
            AppContext.SetData(nameof(DungeonMap), map.ToString());
        });
        FreshClient.Run(static () =>
        {
            Headless.Start();
            Headless.Until(() => GameApp.bInitialed);
            var map = NewMap();
            SavedObject.Read((string)AppContext.GetData(nameof(DungeonMap))!, map);
            map.DeserializeData();
            var tags = GKMapConfigData.configs[GKMapConfigData.Tag];
            // Tags are saved as ids and looked up in the configuration. "gone" doesn't exist there
            // and is left out of the result, so two of the three remain.
            Assert.Equal([tags.GetItem("nest")!, tags.GetItem("quiet")!], ((RLRoomBase)map.RoomLst[0]).Tags);
            Assert.Equal([tags.GetItem("treasure")!], ((RLRoomBase)map.RoomLst[0]).GroundTags);

            // The room shows the ground and the objects of its map file.
            Headless.Until(static () => World.Find<BigWorldMap>() is { IsShown: true });
            Assert.Equal(GROUND.DIRT, World.Find<BigWorldMap>()!.GetGround(Vector3.Zero));
            Headless.Until(static () => World.Find("PrefabRoot") != null);
            Assert.Equal(
                MapScenery.Read("map/1000/save/room_s.json").Select(entity => entity.Position),
                World.Find("PrefabRoot")!.Transform.Children.Select(child => child.Position));
            // Without this check, the comparison above would also succeed if both lists were
            // empty.
            Assert.NotEmpty(World.Find("PrefabRoot")!.Transform.Children);
        });
    }

    [Fact]
    public void DamagedRoom_LeavesTheDungeonUnchanged() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var map = NewMap();
        map.Generate();
        map.SerializeData();
        var rooms = map.RoomLst;
        // The three texts are an empty one, a room whose id doesn't fit its place in the list, and
        // a neighbour that doesn't exist. Each overwrites the one before, so a single room is
        // damaged at a time.
        foreach (string bad in (string[])["", """{"rlid": 9}""", """{"rlid": 2, "neighbours": [0, 0, 0, 99]}"""])
        {
            map.roomsData[1] = bad;
            map.DeserializeData();
            Assert.Contains("can't be loaded", Assert.Single(Headless.Errors));
            // The list must be the same object, which shows that a failed load doesn't replace the
            // rooms.
            Assert.Same(rooms, map.RoomLst);
        }
    });

    /// <summary>
    /// The step in the grid for each side, in the order of DungeonRoom.neighbours. Opposite sides
    /// are two indexes apart.
    /// </summary>
    static readonly Vector2[] sides = [new(0, 1), new(1, 0), new(0, -1), new(-1, 0)];

    static DungeonMap NewMap()
    {
        var map = GKMapManager.Instance.MapObj.Add<DungeonMap>();
        GKMapManager.Instance.CurMap = map;
        return map;
    }

    /// <summary>Returns all rooms that can be reached, each with the previous room on the path.</summary>
    static Dictionary<DungeonRoom, DungeonRoom> FindRooms(List<DungeonRoom> rooms, DungeonRoom from)
    {
        // The first room is its own predecessor, which is how FindPath recognizes the end of the
        // way back.
        var found = new Dictionary<DungeonRoom, DungeonRoom> { [from] = from };
        var open = new Queue<DungeonRoom>([from]);
        while (open.TryDequeue(out var room))
        {
            foreach (var next in room.neighbours.Where(id => id != 0).Select(id => rooms[id - 1]))
            {
                // The first way to a room wins. As the search is breadth-first, that way is also a
                // shortest one.
                if (found.TryAdd(next, room))
                    open.Enqueue(next);
            }
        }
        return found;
    }

    /// <summary>
    /// Follows the predecessors back to the start and lists the ids in walking order, without the
    /// start. If room 5 was reached from room 2, and that from the start, the result is [2, 5].
    /// </summary>
    static List<int> FindPath(DungeonRoom room, Dictionary<DungeonRoom, DungeonRoom> previous) =>
        previous[room] == room ? [] : [.. FindPath(previous[room], previous), room.rlid];
}
