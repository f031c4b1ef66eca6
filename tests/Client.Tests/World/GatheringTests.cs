using System.Numerics;
using Tovrin;
using static Game.Tests.Valley;

namespace Game.Tests;

/// <summary>Players work on what grows and lies around.</summary>
public sealed class GatheringTests
{
    const int Done = 0;
    const int Refused = 1;

    [Fact]
    public void ATreeFallsABushIsBareAndBothGrowBack() => FreshClient.Run(static () =>
    {
        using var valley = new Valley(
            new Vector2(3, 12.8f),
            """ "belongings": { "worn": [{ "kind": "axe", "place": 1 }] } """,
            """
            {
                "seconds": 100,
                "worked": [
                    { "was": "fir-2", "x": 0, "z": 13, "is": "fir-stump", "returns": 101 },
                    { "was": "oak-1", "x": -10, "z": 8, "is": "oak-stump", "returns": 100000 }
                ]
            }
            """);
        valley.Player.Enter();

        // What has been felled long ago is back.
        Watch(() => valley.At("fir", 0, 13) != 0);
        Assert.NotEqual(0u, valley.At("oak-stump", -10, 8));

        uint tree = valley.At("fir", 3, 14);
        Assert.Equal(Refused, valley.Ask(Com_Actions.Pick, tree));
        Assert.Equal(Refused, valley.Ask(Com_Actions.Chop, valley.At("fir", 13, 5)));
        Assert.Equal(Done, valley.Ask(Com_Actions.Chop, tree));
        Watch(() => GameApp.Instance.UnitManager.Self!.Skin!.WexaAnimRender!.AnimName.StartsWith("chop"));
        Watch(() => valley.At("fir-stump", 3, 14) != 0);
        Watch(() => !valley.Things.ContainsKey(tree));
        Watch(() => valley.Things.Values.Count(thing => thing.Prefab == "log") == 3);
        Assert.Contains("fir-stump", RoomRecord);

        valley.Go(new Vector3(-2, 0, 7.8f));
        uint bush = valley.At("berrybush-full", -2, 9);
        Assert.Equal(Refused, valley.Ask(Com_Actions.Chop, bush));
        Assert.Equal(Done, valley.Ask(Com_Actions.Pick, bush));
        Watch(() => GameApp.Instance.GameData.Self.BagData.FindItem("berries") == 3);
        Assert.NotEqual(0u, valley.At("berrybush-picked", -2, 9));
    });

    [Fact]
    public void WhoeverHasBrokenABoulderTakesItsStones() => FreshClient.Run(static () =>
    {
        using var valley = new Valley(new Vector2(14, -0.8f), """ "belongings": { "worn": [{ "kind": "pickaxe", "place": 1 }] } """);
        bool rests = false;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerActionStop, _ => rests = true);
        valley.Player.Enter();
        Watch(() => valley.At("boulder", 15, -2) != 0);
        Assert.Equal(Done, valley.Ask(Com_Actions.Mine, valley.At("boulder", 15, -2)));
        Watch(() => valley.At("boulder-broken", 15, -2) != 0 && rests);

        // Who can't wait takes the next one as soon as his hands are free.
        uint[] stones = [.. valley.Things.Where(thing => thing.Value.Prefab == "stone").Select(thing => thing.Key)];
        Assert.Equal(3, stones.Length);
        Assert.Equal(Done, valley.Ask(Com_Actions.Pickup, stones[0]));
        Assert.Equal(Done, valley.Ask(Com_Actions.Pickup, stones[1]));
        Watch(() => GameApp.Instance.GameData.Self.BagData.FindItem("stone") == 2);
    });

    /// <summary>The water is so wide there that nobody reaches what lies in it.</summary>
    [Fact]
    public void WhatIsThrownIntoTheWaterCanBePickedUpAgain() => FreshClient.Run(static () =>
    {
        using var valley = new Valley(new Vector2(3.26f, -5.04f), """ "belongings": { "bag": [{ "kind": "axe", "place": 1 }] } """);
        valley.Player.Enter();
        var bag = GameApp.Instance.GameData.Self.BagData;
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Drop, CondItemObjId = bag.GetItemList().Single().ItemObjId, Pos = new position32 { X = 326, Z = -880 },
        });
        Watch(() => valley.Things.Values.Any(thing => thing.Prefab == "axe"));
        Assert.Equal(Done, valley.Ask(Com_Actions.Pickup, valley.Things.First(thing => thing.Value.Prefab == "axe").Key));
        Watch(() => bag.FindItem("axe") == 1);
    });
}
