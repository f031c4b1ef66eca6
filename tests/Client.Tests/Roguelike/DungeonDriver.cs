using System.Numerics;
using System.Text.Json;
using RogueLike;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Plays the dungeon as Ann. Saved records call a dungeon "cellar", and its rooms "chambers".</summary>
static class DungeonDriver
{
    const float FrameTime = 1 / 30f;

    static GameApp Game => GameApp.Instance;

    public static RogueLikeRoom? CurrentRoom => (Game.LevelManager?.WorldMap as RogueLikeWorldMap)?.CurRoom;

    public static Vector3 PlayerPosition => Game.UnitManager.PlayerPosition ?? default;

    public static DirTypeE Opposite(DirTypeE side) => side switch
    {
        DirTypeE.up => DirTypeE.down,
        DirTypeE.down => DirTypeE.up,
        DirTypeE.left => DirTypeE.right,
        _ => DirTypeE.left,
    };

    /// <param name="parts">Additional parts of the character's record, as JSON.</param>
    public static RoleRecord CreateAnn(TestWorld world, string parts)
    {
        var ann = world.Servers.Realms[0].Players.Create("ann", new Role_Base_Info { Name = "Ann", ModId = 2 })!;
        foreach (var part in JsonDocument.Parse(parts).RootElement.EnumerateObject())
            ann.Parts[part.Name] = part.Value;
        return ann;
    }

    /// <param name="done">The ids of the rooms in which all enemies are defeated.</param>
    /// <param name="room">The id of the room in which Ann starts; 0 is the camp.</param>
    /// <param name="parts">See <see cref="CreateAnn"/>.</param>
    /// <param name="level">The difficulty.</param>
    /// <param name="dropped">The items on the ground, as JSON. ANN stands for her id.</param>
    /// <param name="floors">The times of finished floors, as JSON.</param>
    /// <param name="talents">Ann's talents, as JSON.</param>
    public static LoginDriver EnterDungeon(TestWorld world, int[] done, int room = 1, string parts = "{}", int level = 1,
        string dropped = "[]", string floors = "{}", string talents = "[]")
    {
        var ann = CreateAnn(world, parts);
        world.WriteRoom(Realm.DungeonOf(ann.Card.RoleId), $$"""
            {
              "cellar": {
                "seed": 4, "level": {{level}}, "chamber": {{room}}, "done": [{{string.Join(',', done)}}],
                "floors": {{floors}}, "talents": { "{{ann.Card.RoleId}}": {{talents}} },
                "things": { "3": [ { "kind": "chest", "x": 700, "z": 600, "by": {{ann.Card.RoleId}}, "things": [ { "kind": "spear", "place": 1 } ] } ] }
              },
              "dropped": {{dropped.Replace("ANN", $"{ann.Card.RoleId}")}}
            }
            """);
        var player = new LoginDriver();
        player.Enter();
        player.Call("EnterDungeon()");
        Headless.Until(() => CurrentRoom?.RoomId == room || Game.LevelManager?.WorldMap is RogueLikeCampWorldMap);
        player.Await("room");
        return player;
    }

    public static void GoThroughDoor(IRogueLikeDoor door, Func<bool> arrived)
    {
        // For a second after an arrival, doors ignore the player. After that, a player who stands in a door must leave it before it reacts.
        ActionStage.Advance(1.2f);
        var middle = ((RogueLikeWorldMap)Game.LevelManager!.WorldMap!).RoomOffset;
        WalkTo(middle, () => Vector3.Distance(PlayerPosition, middle) < 1);
        Headless.Until(() => Step() && door.IsOpen);

        // In tests, time passes faster than the server responds. A player who kept walking could be anywhere in the next room.
        WalkTo(door.CenterPos, () => door.IsInDoor);
        Headless.Until(() => Step() && arrived());
    }

    public static bool Step()
    {
        Headless.FrameWithServer(FrameTime);
        return true;
    }

    public static void WalkTo(Vector3 goal, Func<bool> arrived) => WalkTo(() => goal, arrived);

    public static void WalkTo(Func<Vector3> goal, Func<bool> arrived)
    {
        Headless.Until(() =>
        {
            var offset = (goal() - PlayerPosition) with { Y = 0 };
            ActionStage.Move(offset.Length() > 0.2f ? Vector3.Normalize(offset) : Vector3.Zero);
            return Step() && arrived();
        });
        ActionStage.Move(Vector3.Zero);
    }
}
