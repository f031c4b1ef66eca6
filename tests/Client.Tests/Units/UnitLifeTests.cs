/*
 * Exercises units from creation to removal: loading, movement, carrying, failed creation and the
 * return of pooled objects. The test bodies are static lambdas passed to FreshClient.Run, so they
 * capture nothing and share state through static members such as UnitStage. UnitStage.Start comes
 * first; then units are made from server messages or with UnitStage.Create, and Headless.Frame
 * advances time in explicit steps. Loading and the destruction of objects need frames to complete,
 * so moving a Frame call changes what the checks after it prove.
 */
using System.Numerics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class UnitLifeTests
{
    /// <summary>A message from the server: unit 7001, a hare, appears at (12, 0, 5).</summary>
    const string Appear = "0a39180220d9363a2408d9361204080110641205080610b0091205082310f4031205080810c80112040824105a4208646f63"
        + "6b686172658001800818b00928f403";
    /// <summary>
    /// Has to be the id used in Appear, because tests look the unit up by it after receiving that
    /// message.
    /// </summary>
    const uint Beast = 7001;

    /// <summary>
    /// Removal has two stages: the disappear message takes the unit out of the lookup at once, but
    /// the unit stays alive until the next frame. After that frame, the number of objects must be
    /// the same as before the unit appeared.
    /// </summary>
    [Fact]
    public void Creature_AppearsAnimatedAndLeavesNoObjects() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        int objects = CountObjects();
        // Drops what was recorded so far, so that the comparison below sees only the events of
        // this creature.
        UnitStage.Events.Clear();

        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, Appear);
        var beast = UnitStage.Units.GetUnitByObjId(Beast)!;
        Assert.IsType<Game.Player>(beast);
        Assert.Equal(new Vector3(12, 0, 5), beast.Skin!.SkinObj!.Transform.Position);
        Assert.Equal(["UnitBaseCreated 7001", "OnJoinRoomCompleteNotify 7001"], UnitStage.Events);
        UnitStage.Show(beast);
        Assert.Equal("idle_loop", beast.Skin.WexaAnimRender!.AnimName);
        Assert.Equal(ActorFaceEnum.FACING_RIGHT, beast.Skin.FaceDirection);

        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, "08d9361001");
        Assert.Equal("OnUnitBaseDestroy 7001", UnitStage.Events[^1]);
        Assert.Null(UnitStage.Units.GetUnitByObjId(Beast));
        Assert.True(beast.Alive);
        Headless.Frame();
        Assert.False(beast.Alive);
        Assert.Equal(objects, CountObjects());
        Assert.Empty(Headless.Errors);
    });

    /// <summary>The next level can use the same ids for other units.</summary>
    [Fact]
    public void ActionsReceivedBeforeTheirUnit_AreKeptUntilTheLevelEnds() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The first pass stores actions before the unit exists, and RefreshAction must hand them
        // to it. The second pass stores them again, but Destroy must discard them, so the new unit
        // with the same id gets none.
        foreach (bool levelEnds in new[] { false, true })
        {
            UnitStage.Units.SetActions(Beast, [Com_Actions.Remoteresurrect]);
            if (levelEnds)
                UnitStage.Units.Destroy();
            var beast = UnitStage.Create(new Common_Creature { UserObjId = Beast, Prefab = "dockhare" });
            UnitStage.Units.RefreshAction(Beast);
            Assert.Equal(!levelEnds, beast.Data!.actions.Contains(Com_Actions.Remoteresurrect));
        }
    });

    /// <summary>Only the latest change of appearance counts.</summary>
    [Fact]
    public void AnimationsDuringLoading_ArePlayedAfterwards() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var beast = UnitStage.Create(new Common_Creature { UserObjId = Beast, Prefab = "dockhare" });
        foreach (string build in new[] { "bramblehog", "mossback" })
        {
            // The build doubles as the name of the hidden layer, so HideLayers tells later which
            // of the two updates was applied.
            var look = new Server_AnimState_Update { ObjId = Beast, Build = build, Bank = "dockhare", ScaleX = 2, ScaleY = 2 };
            look.Hides.Add(build);
            look.Playlist.Add(new Tovrin.AnimState_Play { Animname = "eat_loop" });
            UnitStage.Units.OnServerAnimStateUpdate(look);
        }
        // With Ispush, run_loop is queued behind the playlist instead of replacing it.
        UnitStage.Units.OnServerAnimStatePlay(
            new Server_AnimState_Play { ObjId = Beast, Animname = "run_loop", Isloop = true, Ispush = true });
        // The skin is still loading here, so neither update may have reached the renderer.
        Assert.Empty(beast.Skin!.WexaAnimRender!.HideLayers);
        Headless.Until(() =>
        {
            // Steps of a millisecond let the loading finish before eat_loop has made much
            // progress. After long steps, it could already have left the queue that is checked
            // below.
            Headless.Frame(0.001);
            return !beast.Skin.FirstLoadLock;
        });
        Assert.Equal(["mossback"], beast.Skin.WexaAnimRender.HideLayers);
        // Both updates listed eat_loop, but it is queued once: the second update replaced the
        // playlist of the first.
        Assert.Equal(["eat_loop", "run_loop"], beast.AnimationStateQueue.Select(static play => play.Animname));
        Headless.Until(() =>
        {
            Headless.Frame(0.05);
            // The count drops to one when eat_loop has ended; run_loop then stays in the queue
            // because it loops.
            return beast.AnimationStateQueue.Count == 1;
        });
        Assert.Equal("run_loop", beast.Skin.WexaAnimRender.AnimName);
        Assert.Equal(1.2f, beast.Skin.PrefabRootObj!.Transform.LocalScale.X, 5); // twice the normal scale, 0.6
    });

    /// <summary>
    /// Position is a matter of speed and time: the unit starts at X = 12, and 1.5 seconds at 2
    /// units per second bring it to 15. If the stop were ignored, the further second would bring it
    /// to 17.
    /// </summary>
    [Fact]
    public void Unit_MovesUntilTheServerStopsIt() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, Appear);
        var beast = UnitStage.Units.GetUnitByObjId(Beast)!;
        UnitStage.Show(beast);

        // The unit runs to the right with a speed of 2 units per second, and then stops.
        UnitStage.Receive(ServerMessageID.ServerPosSync, "08b00918f40328d936320872756e5f6c6f6f7038c801");
        Headless.Frame(1.5);
        Assert.Equal(15, beast.Skin!.Position.X, 3);
        Assert.Equal("run_loop", beast.Skin.WexaAnimRender!.AnimName);
        UnitStage.Receive(ServerMessageID.ServerPosSync, "28d936320969646c655f6c6f6f704002");
        Headless.Frame(1);
        Assert.Equal(15, beast.Skin.Position.X, 3);
        Assert.Equal("idle_loop", beast.Skin.WexaAnimRender.AnimName);
    });

    /// <summary>
    /// The clients of other players report at least every two seconds that they still run. Without reports, they have lost the connection.
    /// </summary>
    [Theory]
    [InlineData(7002, 0, 2.5f)]
    [InlineData(7002, 2, 4)] // The server controls the player.
    [InlineData(0, 0, 4)] // Nobody plays this character.
    public void RunningFigure_StopsWithoutReportsFromItsPlayer(int player, int serverLock, float distance)
    {
        // The lambda below is static and can't capture the parameters, so they travel through
        // AppContext. They are boxed as one tuple, and the cast that reads them needs exactly the
        // same element types: int, int, float.
        AppContext.SetData("case", (player, serverLock, distance));
        FreshClient.Run(static () =>
        {
            var (player, serverLock, distance) = ((int, int, float))AppContext.GetData("case")!;
            UnitStage.Start();
            var figure = UnitStage.Create(new Common_Creature
                { UserId = player, UserObjId = Beast, Prefab = "halvek", Prop = new() { ObjId = Beast } });
            // Must be set before the movement starts, since it decides whether missing reports
            // stop the figure.
            figure.Data!.Prop[ValueType.PropLock] = serverLock;
            UnitStage.Receive(ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = Beast, Speed = 100 });
            // Eight frames of 0.5 seconds make 4 seconds. A speed of 100 is one unit per second,
            // so a figure that never stops reaches 4, while 2.5 means that it moved for five
            // frames.
            for (int i = 0; i < 8; i++)
                Headless.Frame(0.5);
            Assert.Equal(distance, figure.Skin!.Position.X, 3);
        });
    }

    /// <summary>The server may have sent an idle animation before the unit started to walk.</summary>
    [Fact]
    public void UnitThatWalksWhileLoading_AppearsWalking() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The hare is told which animation to walk with. The character gets an empty action and
        // must choose run_loop itself.
        foreach (var (prefab, action) in new[] { ("dockhare", "run_loop"), ("halvek", "") })
        {
            var look = new Server_AnimState_Update { ObjId = Beast, Build = prefab == "halvek" ? "player_nude" : prefab };
            // Idle is requested twice, in the creation record and in a separate message, and both
            // come before the walk. Neither may win once the loading is finished.
            look.Playlist.Add(new Tovrin.AnimState_Play { Animname = "idle_loop", Isloop = true });
            var unit = UnitStage.Create(new Common_Creature { UserObjId = Beast, Prefab = prefab, Animupdate = look });
            UnitStage.Units.OnServerAnimStatePlay(
                new Server_AnimState_Play { ObjId = Beast, Animname = "idle_loop", Isloop = true });
            var walk = new Server_Pos_Sync { ObjId = Beast, Speed = 200, Action = action };
            UnitStage.Receive(ServerMessageID.ServerPosSync, walk);
            // Guards the premise: if the skin were loaded already, the test would no longer cover
            // walking during loading.
            Assert.True(unit.Skin!.FirstLoadLock);

            // Without further reports, a player would stop after a few seconds.
            Headless.Until(() =>
            {
                Headless.Frame(0.001);
                return !unit.Skin.FirstLoadLock;
            });
            Assert.Equal("run_loop", unit.Skin.WexaAnimRender!.AnimName);
        }
    });

    /// <summary>
    /// An exception during creation must be caught inside CreateUnit, which then returns false,
    /// logs a single error naming the unit, and leaves nothing in the list, the lookup or the map.
    /// </summary>
    [Fact]
    public void FailedCreation_LeavesNoUnit() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.OnMap = [];
        // The list isn't empty at this point because Start has created the player, so the test
        // compares counts.
        int before = UnitStage.Units.UnitLst.Count;
        UnitStage.OnNewUnit = static () => throw new InvalidOperationException("expected by the test");
        var broken = new Common_Creature { UserObjId = 8, Prefab = "dockhare" };
        Assert.False(GameApp.Instance.LevelManager!.CreateUnit(broken, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0));
        Assert.Equal((before, null), (UnitStage.Units.UnitLst.Count, UnitStage.Units.GetUnitByObjId(8)));
        Assert.Contains("Unit 8", Assert.Single(Headless.Errors));
        Assert.Empty(UnitStage.OnMap);
    });

    /// <summary>
    /// Follows one unit through its owners: attached to the first, moved to a second, hidden in two
    /// ways, and finally destroyed together with its carrier.
    /// </summary>
    [Fact]
    public void CarriedUnit_FollowsItsOwnerWithoutCycles() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.OnMap = [];

        // The server claims that these units carry each other. Only the second one is carried.
        var carrier = UnitStage.Create(new Common_Creature { UserObjId = 20, Prefab = "mossback", Owner = 21 });
        var carried = UnitStage.Create(new Common_Creature
            { UserObjId = 21, Prefab = "dockhare", Owner = 20, Symbol = "body", Prop = new() { ObjId = 21 } });
        Headless.Frame(0.03);
        Assert.Equal([0u, 20u], new[] { carrier, carried }.Select(unit => unit.Data!.OwnerID));
        carrier.Skin!.Position = new Vector3(3, 0, 4);
        // No frame has passed since the carrier moved: the position of a carried unit follows at
        // once.
        Assert.Equal(new Vector3(3, 0, 4), carried.Skin!.Position);
        Assert.Same(carrier.Skin.PrefabRootObj, carried.Skin.SkinObj!.Transform.Parent!.Object);

        // Another unit becomes the carrier.
        var other = UnitStage.Create(new Common_Creature { UserObjId = 22, Prefab = "mossback" });
        // The parts are the owner's id, the symbol to attach to, and the offset: 22, head and (1,
        // 2, 3), as the checks below confirm.
        carried.Data!.Prop.SetPropString(ValueType.PropOwner, "22%head%1%2%3", bSendPropChangeMsg: true);
        Headless.Frame(0.03);
        Assert.Same(other.Skin!.PrefabRootObj, carried.Skin.SkinObj.Transform.Parent.Object);
        var attachment = carried.Skin.SkinObj.Get<JAnimRenderAttachSymbols>()!;
        Assert.Equal(("head", new Vector3(1, 2, 3)), (attachment.Symbols, attachment.mOffset));
        // The former carrier must also forget the unit; otherwise, it would still hide or destroy
        // it later.
        Assert.Equal([0, 1], new[] { carrier, other }.Select(unit => unit.SubUnit.Count));

        // A hidden unit stays hidden when its owner gets another child.
        foreach (int hidden in new[] { 1, 0 })
        {
            carried.Data.Prop[ValueType.PropHide] = hidden;
            // A second child for the same owner makes the owner update its children, which must
            // not reveal the hidden one.
            UnitStage.Create(new Common_Creature { UserObjId = 23, Prefab = "dockhare", Owner = 22 });
            Headless.Frame(0.03);
            Assert.Equal(hidden == 0, carried.Skin.SkinObj.ActiveInScene);
        }
        Assert.Same(other.Skin.PrefabRootObj, carried.Skin.SkinObj.Transform.Parent.Object);

        // A unit can also hide those that it carries itself.
        foreach (var (hiding, isVisible) in new[] { (carrier, true), (other, false) })
        {
            hiding.SetChildVisable(false);
            Headless.Frame(0.03);
            Assert.Equal(isVisible, carried.Skin.SkinObj.ActiveInScene);
        }
        // Destroying the owner takes its children along. Units 20 to 23 are then gone, and only
        // the player remains.
        UnitStage.Units.Destroy(other);
        UnitStage.Units.Destroy(carrier);
        Headless.Frame();
        Assert.False(carried.Alive);
        Assert.Single(UnitStage.Units.UnitLst);
        Assert.Empty(UnitStage.OnMap);
    });

    [Fact]
    public void CarriedUnit_StandsNormallyAfterItIsPutDown() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // Serves as the reference for the normal scale and rotation, as it is never carried or
        // turned.
        var free = UnitStage.Create(new Common_Creature { UserObjId = 30, Prefab = "dockhare" });
        // The owner, unit 20, doesn't exist yet. Until it arrives, the carried unit must stay
        // inactive, not stand around on its own.
        var carried = UnitStage.Create(new Common_Creature
            { UserObjId = 21, Prefab = "dockhare", Owner = 20, Symbol = "body", Prop = new() { ObjId = 21 } });
        UnitStage.Show(free);
        Assert.False(carried.Skin!.SkinObj!.ActiveInScene);

        // The carrier's record can arrive twice.
        for (int i = 1; i < 3; i++)
        {
            var properties = new Server_Prop { ObjId = 20 };
            // The second record has another position, 600 instead of 300, and creates the carrier
            // anew. The carried unit must then hang on the new object.
            properties.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropPosX, Value = 300 * i });
            var carrier = UnitStage.Create(new Common_Creature { UserObjId = 20, Prefab = "mossback", Prop = properties });
            UnitStage.Show(carrier);
            Assert.Same(carrier.Skin!.PrefabRootObj, carried.Skin.SkinObj.Transform.Parent!.Object);
            // Turns the carrier away from its default, so that a leftover of its facing would show
            // in the comparison with the free unit.
            carrier.Skin.FaceDirection = ActorFaceEnum.FACING_LEFT;
            Headless.Frame(0.03);
        }
        // Has to be read while the unit is still carried. Putting it down must not move it,
        // neither on screen nor in the position that the skin reports.
        var position = carried.Skin.SkinObj.Transform.Position;
        carried.Data!.Prop.SetPropString(ValueType.PropOwner, "0%%0%0%0", bSendPropChangeMsg: true);
        Headless.Frame(0.03);
        Assert.Equal((position, position), (carried.Skin.SkinObj.Transform.Position, carried.Skin.Position));
        var (transform, expected) = (carried.Skin.PrefabRootObj!.Transform, free.Skin!.PrefabRootObj!.Transform);
        Assert.Equal(expected.Scale, transform.Scale);
        // A quaternion and its negative describe the same rotation, hence the absolute value. The
        // limit allows a difference of about 1.6 degrees.
        Assert.True(Math.Abs(Quaternion.Dot(expected.Rotation, transform.Rotation)) > 0.9999f);
    });

    [Fact]
    public void ThousandsOfUnits_LeaveNoObjects() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The first round fills the pools, and its counts are ignored. The second gives the counts
        // that 20 more rounds must repeat exactly.
        Round();
        var first = Round();
        for (int i = 0; i < 20; i++)
            Assert.Equal(first, Round());

        static int[] Round()
        {
            // Load everything within one frame.
            GameApp.isSyncLoading = true;
            for (uint id = 1; id <= 200; id++)
            {
                var properties = new Server_Prop { ObjId = id };
                properties.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropShadowsize, Value = 100 });
                // Units 10, 20 and so on are carried by the unit before them, so 20 of the 200 are
                // children.
                int owner = id % 10 == 0 ? (int)id - 1 : 0;
                UnitStage.Create(new Common_Creature { UserObjId = id, Prefab = "dockhare", Owner = owner, Prop = properties });
            }
            Headless.Frame(0.03);
            Assert.NotNull(UnitStage.Units.GetUnitByObjId(1)!.Component!.GetComponent<ShadowComponent>());
            // In ascending order, a carrier disappears before its child: 9 goes before 10. The
            // message for the child must still be harmless.
            for (uint id = 1; id <= 200; id++)
                UnitStage.Units.OnDisAppearUnit(new Server_Creature_Disappear { ObjId = id });
            Headless.Frame(0.03);
            // Arrays are compared element by element, so a drift in any of these counts fails the
            // test, be it live objects or pooled ones.
            return
            [
                World.Objects.Count, UnitStage.Units.UnitDic.Count, UnitStage.Units.UnitLst.Count,
                ObjectPool<UnitData>.StackCount, ObjectPool<UnitSkinBase>.StackCount, ObjectPool<UnitComponent>.StackCount,
                ObjectPool<UnitSoundEmitter>.StackCount, ObjectPool<ShadowComponent>.StackCount,
                ObjectPool<NetPathfindingCompoment>.StackCount, ObjectPool<ActorStateEmpty>.StackCount,
                ObjectPool<AnimState_Play>.StackCount, ObjectPool<EventListener>.StackCount,
            ];
        }
    });

    [Fact]
    public void IdleUnits_AllocateNothing() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        for (uint id = 1; id <= 50; id++)
            UnitStage.Create(new Common_Creature { UserObjId = id, Prefab = "dockhare" });
        for (uint id = 1; id <= 50; id++)
            UnitStage.Show(UnitStage.Units.GetUnitByObjId(id)!);
        // Six seconds of warming up, so that one-time allocations are over before the measurement.
        for (int i = 0; i < 200; i++)
            Headless.Frame(0.03);
        Assert.Equal(0, Headless.AllocatedBy(frames: 100, seconds: 0.03));
    });

    /// <summary>
    /// Counts direct children of the root only, not what is nested below them.
    /// </summary>
    static int CountObjects() => UnitStage.Units.Root.Transform.Children.Count;
}
