/*
 * Moves the camera along the x axis and checks which server entities have a unit. Appear, Carry
 * and direct messages play the part of the server, Look moves the camera and runs the frame in
 * which units come and go, and Exists asks the unit manager for the result. The order matters: a
 * message sent before Look reaches the entity in its old state of visibility. SquaredUnitManager
 * keeps the data of static entities that are out of view, so they can return with their latest
 * state.
 */
using System.Numerics;
using Engine.Scenes;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>Static entities only have units while they are in view.</summary>
public sealed class StreamingTests
{
    [Fact]
    public void StaticEntity_IsAUnitWhileInView() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(0);
        Appear(1, x: 0);
        Appear(2, x: 4000);
        Assert.Equal((true, false), (Exists(1), Exists(2)));
        // Entity 2 has no unit, yet its message is kept and can be found by id. The search for the
        // nearest prefab from here has to return entity 1.
        LuaInstance.luaEnv.Run("""
            local objects = CS.SquaredUnitManager.Instance
            assert(objects:FindUnitMsg(2).Pos.X == 4000 and objects:FindNearestActionPrefab('dockhare', 0).ID == 1)
            """);

        // Changes to an entity that is out of view are applied when it returns: here, its size, its health (1) and its state (76).
        UnitStage.Receive(ServerMessageID.ServerScaleChangeNtf,
            new Server_Scale_Change_Ntf { ObjId = 2, TargetSize = new position32 { X = 150, Y = 150, Z = 150 } });
        UnitStage.Receive(ServerMessageID.ServerPropChange, JsonParser.Default.Parse<Server_Prop_Change>("""
            { "prop": { "objId": 2,
              "propertyInt": [{ "type": 1, "value": 70 }], "propertyString": [{ "type": 76, "value": "open" }] } }
            """));
        // An animation that starts out of view must also be remembered, since there is no renderer
        // yet that could play it.
        var run = new Server_AnimState_Play { ObjId = 2, Animname = "run_loop", Isloop = true };
        UnitStage.Receive(ServerMessageID.ServerAnimStatePlay, run);
        Look(4000);
        Assert.Equal((false, true), (Exists(1), Exists(2)));
        var entity = UnitStage.Units.GetUnitByObjId(2)!;
        // The size of 150 arrives in hundredths and becomes a scale of 1.5.
        Assert.Equal((1.5f, 70, "open"), (entity.Data!.AnimScaleX, entity.Data.Prop[ValueType.PropHealthCurrent], entity.Data.PrefabState));
        UnitStage.Show(entity);
        Assert.Equal("run_loop", entity.Skin!.WexaAnimRender!.AnimName);

        // Entity 1 has no unit at this moment. The message must still remove the stored data, or
        // looking back would bring the entity to life again.
        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = 1 });
        Look(0);
        Assert.Equal((false, false), (Exists(1), Exists(2)));
        Assert.Empty(Headless.Errors);

        // Testers can select an entity to log why it is invisible: here, all four corners are out of view.
        SquaredUnits.SquaredUnitManager.Instance.selectIDForTest = 2;
        Headless.Frame(0.03);
        Headless.Frame(0.03);
        Assert.Equal(4, Headless.Errors.Count(static line => line.EndsWith("IsInRange:False")));
    });

    [Fact]
    public void NewEntity_HasItsEffectOnlyOnce() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(0);
        string? received = null;
        // This receiver sees the message as listeners get it. SpawnFx must still be "1006" there,
        // even though the effect isn't to be repeated later.
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerCreatureAppear,
            e => received = ((Server_Creature_Appear)e.Data!).Creature.SpawnFx);
        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature
                { UserObjId = 1, Prefab = "dockhare", SpawnFx = "1006", CollidesType = (int)Collision_Type.Obstacles, Prop = new() { ObjId = 1 } },
        });
        Assert.Equal(("1006", 1), (received, CountEffects()));
        Look(4000);
        // The first effect has to be gone before the camera returns. Otherwise, the count of 0
        // below couldn't tell an old effect from a new one.
        Headless.Until(() =>
        {
            Headless.Frame(0.1);
            return CountEffects() == 0;
        });
        Look(0);
        Assert.Equal((true, 0), (Exists(1), CountEffects()));

        static int CountEffects() => GameApp.Instance.EffectManager.EffectLst.Count(static effect => effect is EffectWithOwner);
    });

    /// <summary>Light is visible from far away, and carried units follow their owner.</summary>
    [Fact]
    public void LampsCharactersAndCarriedObjects_AreAlwaysUnits() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(0);
        // Each of these three entities is far out of view and has just one reason to be a unit:
        // its light, its owner or its collision type.
        Appear(1, x: 4000, light: 300);
        Appear(2, x: 4000, owner: UnitStage.PlayerId);
        Appear(3, x: 4000, collides: Collision_Type.Characters);
        Headless.Frame(0.03);
        Assert.Equal([true, true, true], new uint[] { 1, 2, 3 }.Select(Exists));
        Assert.False(SquaredUnits.SquaredUnitManager.Instance.IsSquaredUnit(1));

        // A unit that the player picks up stays with them everywhere.
        Appear(4, x: 0);
        var taken = UnitStage.Units.GetUnitByObjId(4);
        // Entity 4 starts as a static entity in view and changes its status through the property
        // alone. Assert.Same below shows that the unit stays the same object and isn't destroyed
        // and created again.
        Carry(4, UnitStage.PlayerId);
        Look(4000);
        Assert.Same(taken, UnitStage.Units.GetUnitByObjId(4));
    });

    [Fact]
    public void CharacterOnAStaticEntity_ReturnsWithIt() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(0);
        Appear(1, x: 0);
        Appear(2, x: 0, collides: Collision_Type.Characters);
        // Both units must exist before the owner is set. The next Look(0) doesn't move the camera;
        // it lets a frame pass with the new owner before the pair leaves the view.
        Carry(2, owner: 1);
        Look(0);
        Look(4000);
        Look(0);
        Headless.Frame(0.03);
        // The owner's unit is looked up after the return, so a reference to a unit from before the
        // camera left would fail here.
        Assert.Same(UnitStage.Units.GetUnitByObjId(1), UnitStage.Units.GetUnitByObjId(2)!.Owner);
    });

    /// <summary>After a teleport out of view, the unit exists until the next frame. Other messages can arrive before that.</summary>
    [Fact]
    public void UnitDestroyedWhileLeavingTheView_DoesNotReturn() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(8000);
        // The x positions run from 7996 to 8004, because % binds more strongly than +: id 1 is at
        // 7997 and id 9 at 7996. With the player, that makes 101 units.
        for (uint id = 1; id <= 100; id++)
            Appear(id, x: 7996 + (int)id % 9);
        Assert.Equal(101, UnitStage.Units.UnitLst.Count);
        // No frame may run from here to the end of the test, because the state between the
        // teleport and the next frame is what it examines.
        UnitStage.Receive(ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = 1, Type = MOVE_TYPE.TELEPORTING }); // To (0, 0, 0).
        var same = UnitStage.Units.GetUnitByObjId(1);
        // The entity appears again while its unit still exists. The existing unit has to be used,
        // as a second one with the same id would survive the message below.
        Appear(1, x: 0);
        Assert.Same(same, UnitStage.Units.GetUnitByObjId(1));
        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = 1 });
        Assert.False(Exists(1));
    });

    [Fact]
    public void TestComponent_ShowsTheRangeOfALight() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Look(0);
        Appear(1, x: 3, light: 450);
        // The light of 450 hundredths reaches 4.5 units, and the lamp at x = 3 is 3 units from the
        // player. Both values are filled in during the next frame.
        var probe = new SceneObject("Probe").Add<TestLightRange>();
        (probe.lightObjId, probe.inLightObjId, probe.IsRefreshObjId) = (1, UnitStage.PlayerId, true);
        Headless.Frame(0.03);
        Assert.Equal((4.5f, 3), (probe.lightRange, probe.objRange));
        var (here, there) = (Vector3.Zero, new Vector3(25, 0, 0));
        var units = SquaredUnits.SquaredUnitManager.Instance;
        // A distance of 25 is outside the normal range and inside the far one, so it tells the two
        // settings apart.
        Assert.False(units.InSelfRange(here, there));
        units.ChangeShowRange(far: true);
        Assert.True(units.InSelfRange(here, there));
    });

    static bool Exists(uint id) => UnitStage.Units.GetUnitByObjId(id) != null;

    /// <summary>
    /// Sets the owner as the server does, by a property change. The text holds several fields
    /// separated by percent signs, and the owner's id comes first.
    /// </summary>
    static void Carry(uint id, uint owner)
    {
        var property = new Property_Info_String { Type = ValueType.PropOwner, Value = $"{owner}%swap_object%0%0%0" };
        UnitStage.Receive(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop { ObjId = id, PropertyString = { property } },
        });
    }

    /// <summary>
    /// The frame is part of the helper because units are created and removed during a frame, not
    /// when the camera moves.
    /// </summary>
    static void Look(float x)
    {
        Camera.Main!.Transform.Position = new Vector3(x, 15, -18);
        Headless.Frame(0.03);
    }

    /// <summary>
    /// Takes x in whole units and sends it in hundredths, so 4000 becomes 400000. The light is sent
    /// as given, already in hundredths. The defaults describe a static entity: an obstacle without
    /// light or owner, which loses its unit out of view.
    /// </summary>
    static void Appear(uint id, int x, int light = 0, uint owner = 0, Collision_Type collides = Collision_Type.Obstacles)
    {
        var properties = new Server_Prop { ObjId = id };
        foreach (var (type, value) in new[] { (ValueType.PropPosX, x * 100), (ValueType.PropLightRadius, light) })
            properties.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });
        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature
                { UserObjId = id, Prefab = "dockhare", CollidesType = (int)collides, Owner = (int)owner, Prop = properties },
        });
    }
}
