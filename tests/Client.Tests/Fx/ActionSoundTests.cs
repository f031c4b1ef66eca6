/*
 * Plays a populated valley from start to finish and checks that each action is heard on the right
 * object. The test enters the valley, waits for the chest and campfire to appear, and then works
 * through a table of actions, letting time pass until each sound has been counted often enough.
 * Finally it leaves the chest's surroundings and returns, to check that an old sound isn't
 * repeated.
 */
using System.Numerics;
using Google.Protobuf;
using Tovrin;
using static Game.Tests.Headless;
using static Game.Tests.PopulatedValley;

namespace Game.Tests;

/// <summary>The sounds of actions, and the objects that they come from.</summary>
public sealed class ActionSoundTests
{
    static GameApp Game => GameApp.Instance;

    [Fact]
    public void Action_IsHeardEachTime() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            new Vector2(3, 12.8f),
            """
            "body": { "health": 50, "hunger": 50 },
            "belongings": {
                "bag": [{ "kind": "berries", "place": 1, "count": 2 }, { "kind": "potion", "place": 2 }, { "kind": "meat", "place": 3 }],
                "worn": [{ "kind": "axe", "place": 1 }]
            }
            """,
            """
            {
                "seconds": 100,
                "structures": [{ "kind": "chest", "x": 420, "z": 1180, "by": 7001 }, { "kind": "campfire", "x": 180, "z": 1180, "by": 7001 }]
            }
            """);
        valley.Player.Enter();
        // Structures show up only after some time, and an id of 0 means that none is there yet.
        // The saved positions are in hundredths: x 420 and z 1180 are found at 4.2 and 11.8.
        PassTimeUntil(() => valley.EntityAt("chest", 4.2f, 11.8f) != 0 && valley.EntityAt("campfire", 1.8f, 11.8f) != 0);
        var (chest, fire) = (valley.EntityAt("chest", 4.2f, 11.8f), valley.EntityAt("campfire", 1.8f, 11.8f));
        uint self = Game.UnitManager.Self!.Data!.UserObjId;

        (Action Act, uint Where, string Sound, int Times)[] actions =
        [
            (() => { Eat("berries"); Eat("berries"); }, self, "things/eat", 2),
            (() => Eat("potion"), self, "things/drink", 1),
            (() => valley.DoAction(Com_Actions.Rummage, chest), chest, "things/chest_open", 1),
            (() => valley.DoAction(Com_Actions.Rummage, fire), chest, "things/chest_close", 1), // Opening the campfire closes the chest.
            (() => Cook("meat", fire), fire, "things/cook", 1),
            (static () => { }, fire, "things/drop", 1), // The food is ready.
            (() => valley.DoAction(Com_Actions.Chop, valley.EntityAt("fir", 3, 14)), self, "things/chop", 2),
        ];
        // The rows build on each other and must keep their order: the chest can close only after
        // it was opened, and food drops only after cooking has begun.
        foreach (var (action, where, sound, times) in actions)
        {
            action();
            // The helper counts all instances of a sound on an object, so a row that expects 2
            // waits until both are there.
            PassTimeUntil(() => TimesHeard(where, sound) >= times, sound);
        }

        // When the chest comes back into view, nobody closes it again.
        var player = Game.UnitManager.Self.Skin!;
        var here = player.Position;
        MoveUntil(here + new Vector3(40, 0, 0), () => Game.UnitManager.GetUnitByObjId(chest) == null);
        MoveUntil(here, () => Game.UnitManager.GetUnitByObjId(chest) != null);
        // The closing heard earlier belonged to the chest's previous appearance. A count above 0
        // here would mean that its return played the sound again.
        Assert.Equal(0, TimesHeard(chest, "things/chest_close"));

        void MoveUntil(Vector3 position, Func<bool> condition) => PassTimeUntil(() =>
        {
            // Set again at each check, which holds the player in place while time passes.
            player.Position = position;
            return condition();
        });
    });

    /// <summary>
    /// Requires a unit that is in view. Passing createNew: false keeps the query from adding an
    /// entry, and a sound without a list counts as 0.
    /// </summary>
    static int TimesHeard(uint where, string sound) => SoundManager.Instance.GetEventInstanceLst(
        Game.UnitManager.GetUnitByObjId(where)!.Skin!.PrefabRootObj, sound, createNew: false)?.Count ?? 0;

    static void Eat(string food) => Game.UnitManager.Self!.DoBagAction(Own(food), (int)Com_Actions.Eat);

    static void Cook(string food, uint fire)
    {
        // The second request names only the fire, so this one has to come first to choose the
        // food.
        Send(new Client_Click_Change_Item_Req { ItemObjId = Own(food).ItemObjId });
        Send(new Client_Add_Ingredients_Req { PotId = (int)fire });
    }

    /// <summary>
    /// Finds the first matching item in the bag. Callers must ask only for things the player still
    /// has, because a missing item gives null.
    /// </summary>
    static InventoryItem Own(string kind) =>
        Game.GameData.Self.BagData.GetInventory(bag_type.Inventorybag).ItemLst.Find(item => item.Prefab == kind)!;

    static void Send<T>(T request) where T : IMessage<T> => Game.ConnectManager.SendNetMessage(request);
}
