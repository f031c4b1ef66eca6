/*
 * Checks sitting and sleeping from both sides. With ActionStage, the test plays the server:
 * PrepareBench sets up a bench, Seat sends its list of sitters, and the client must attach or
 * release players accordingly. With TestRealm, several players send requests to a realm, which
 * must hand out the places and refuse those that are taken. The list is a string with one player
 * id per seat and 0 for a free one, while requests number the seats from 1. A player who sits has
 * an owner, so HasOwner tells whether the client treats them as seated.
 */
using System.Numerics;
using Engine.Ui;
using Tovrin;
using static Game.Tests.ActionStage;

namespace Game.Tests;

/// <summary>The server assigns the seats of benches.</summary>
public sealed class SeatTests
{
    const uint Bench = 90001;
    /// <summary>
    /// Also used in lists of sitters: "90002;0" puts this player on the first seat and leaves the
    /// second one free.
    /// </summary>
    const uint Neighbour = 90002;

    /// <summary>
    /// Uses the workbench and then the tent of a running realm, and follows the result by the
    /// window that opens and the animations of the player.
    /// </summary>
    [Fact]
    public void TentAndWorkbenchInTheCamp_CanBeUsedByEverybody() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(5, -3), """ "body": { "health": 80, "hunger": 0 } """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");

        // Without a scale, a seated player would shrink when they change the item in their hand.
        Assert.Equal(1, Self.Data!.AnimScaleX);
        Click("workbench", 4, 2);
        Headless.PassTimeUntil(static () => GRoot.Instance.GetChild("CraftWnd") != null);
        Click("tent", 7, 0);
        Headless.PassTimeUntil(static () => Self.Skin!.WexaAnimRender!.AnimName == "sit_loop");

        // The player wakes up, although they are starving.
        Headless.PassTimeUntil(static () => Self.Skin!.WexaAnimRender!.AnimName == "idle_loop");

        // Hides the Click of ActionStage in this method. It waits until the entity exists in the
        // realm and as a unit of the client, and until the previous action no longer locks the
        // player. Otherwise, the click could have no target or be ignored.
        void Click(string prefab, float x, float z)
        {
            uint id = 0;
            Headless.PassTimeUntil(() => (id = valley.EntityAt(prefab, x, z)) != 0
                && GameApp.Instance.UnitManager.GetUnitByObjId(id) != null
                && !Self.IsLocked());
            Manager.BtnClickPathFinding(id);
        }
    });

    /// <summary>
    /// The client picks the seat by reading the list of sitters, so the same bench is tried with
    /// two, one and no free seats.
    /// </summary>
    [Fact]
    public void FreeSeat_IsRequestedFromInFrontOfTheBench() => FreshClient.Run(static () =>
    {
        using var stage = PrepareBench();

        // The request contains the number of a free seat. The first one is 1.
        Manager.SimulateClick3Btn(InteractionManager.MainButton);
        // Ending the automatic click at once must not cancel the walk that it began: exactly one
        // request still has to arrive.
        Manager.BreakAutoClickState();
        Advance(2);
        Assert.Equal(1, Assert.Single(stage.TakeRequests()).Extra);

        // The player stands before the bench, as seen by the camera, with their back to it.
        var offset = Self.Skin!.Position - new Vector3(4, 0, 0);
        // The differences in X and Z are added and must stay below 0.3. An offset of (-0.7, -0.75)
        // would pass with 0.15 + 0.1 = 0.25.
        Assert.Equal((-0.85f, -0.85f), (offset.X, offset.Z), (a, b) => Math.Abs(a.Item1 - b.Item1) + Math.Abs(a.Item2 - b.Item2) < 0.3f);
        Assert.Equal(ActorFaceEnum.FACING_DOWN, Self.Skin.FaceDirection);

        // Another player takes the first seat, and then the other one.
        Seat(stage, $"{Neighbour};0");
        // Seat 1 is taken, so the request must name seat 2.
        Manager.BtnClickPathFinding(Bench);
        Advance(2);
        Assert.Equal(2, Assert.Single(stage.TakeRequests()).Extra);
        // The id 1 stands for any other player. With both seats taken, the client must explain
        // itself in the chat and send nothing.
        Seat(stage, $"{Neighbour};1");
        Manager.BtnClickPathFinding(Bench);
        Advance(1);
        Assert.Empty(stage.TakeRequests());
        Assert.Equal("Somebody is sitting there already.", Assert.Single(stage.ChatLines));

        // Space uses a free bench behind it.
        const uint FreeBench = 90003;
        // This bench has no sitters. The button must skip the full bench, although that one is
        // closer.
        stage.AddEntity(FreeBench, "bench", new Vector3(6, 0, 2), Com_Actions.Sitdown);
        Assert.Equal(FreeBench, Manager.GetTargetID(InteractionManager.MainButton));
    });

    /// <summary>
    /// Gets up twice, first with the button and then by walking. Both times, the checks follow
    /// without any message from the server in between.
    /// </summary>
    [Fact]
    public void SeatedPlayer_GetsUpWithoutWaitingForTheServer() => FreshClient.Run(static () =>
    {
        using var stage = PrepareBench();
        Manager.BtnClickPathFinding(Bench);
        Advance(2);
        Seat(stage, $"{Neighbour};0");
        Seat(stage, $"{Neighbour};{Self.Data!.UserObjId}");
        // Kept as the reference for where the player sat, since getting up moves them.
        var seat = Self.Skin!.SkinObj!.Transform.Position;
        Assert.True(seat.Y > 0.1f && Self.HasOwner);

        // The button lets the player stand up.
        var button = Manager.GetBtn(Com_Actions.Sitdown)!.Btn;
        // The key of a text, not the text itself.
        const string GetUp = "5242009";
        Advance(1);
        Assert.Equal(LanguageManager.Instance.GetText(GetUp), button.Text);
        // Makes sure that the player isn't idle yet. Otherwise, the check for idle_loop could pass
        // without any change.
        Self.PlayAnimation("sit_loop", loop: true);
        // No time passes between the press and the check, so the client must release the player by
        // itself.
        Manager.PressBtn(InteractionManager.MainButton);
        Manager.ReleaseBtn(InteractionManager.MainButton);
        Assert.Equal((false, "idle_loop"), (Self.HasOwner, Self.Skin.WexaAnimRender?.AnimName));

        // They stand in front of the bench, as seen by the camera.
        var toCamera = Vector3.Normalize(new Vector3(-1, 0, -1));
        // The dot product measures only the distance toward the camera: an offset of about
        // (-0.424, 0, -0.424) gives 0.6. A shift to the side would go unnoticed.
        Assert.Equal(0.6f, Vector3.Dot(Self.Skin.Position - new Vector3(4, 0, 0), toCamera), tolerance: 0.01f);
        Seat(stage, $"{Neighbour};0");

        // Seated again, the player can also get up by walking, but not by releasing a key.
        Seat(stage, $"{Neighbour};{Self.Data.UserObjId}");
        // No direction is what remains when a movement key is released.
        Move(Vector3.Zero);
        Assert.True(Self.HasOwner);
        Move(-Vector3.UnitZ);
        Assert.Equal((false, 0), (Self.HasOwner, Self.Skin.Position.Y));
        // The player walks toward negative Z, so they must already be on that side of the seat
        // when they leave it.
        Assert.True(Self.Skin.Position.Z < seat.Z);
        Advance(0.5f);
        // Having left the seat isn't enough: the player must keep walking, and the server must
        // hear of it.
        Assert.True(Vector3.Distance(seat, Self.Skin.Position) > 2);
        Assert.NotEmpty(stage.TakeRequests(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser));
    });

    /// <summary>
    /// Watches another player rather than the own one, through a change of seats, getting up and
    /// the loss of the bench.
    /// </summary>
    [Fact]
    public void PlayerWhoChangesSeats_StaysSeatedUntilTheBenchIsGone() => FreshClient.Run(static () =>
    {
        const int TowardCamera = 135;
        using var stage = PrepareBench();
        var other = GameApp.Instance.UnitManager.GetUnitByObjId(Neighbour)!;
        // The neighbour moves from the first seat to the second and back. Each list frees one seat
        // and fills the other at once, and this must not leave the player without an owner.
        foreach (string sitters in new[] { $"{Neighbour};0", $"0;{Neighbour}", $"{Neighbour};0" })
        {
            Seat(stage, sitters);
            Assert.True(other.HasOwner);
        }

        // Others see the player stand up, and not a sleeping head without its bed.
        other.PlayAnimation("sleep_loop", loop: true);
        // The sleeping animation was started just before, so idle_loop can only come from getting
        // up.
        Seat(stage, "0;0");
        Assert.Equal("idle_loop", other.Skin!.WexaAnimRender!.AnimName);

        // They still look at the camera, and not at the bench to which they walked.
        Assert.InRange(other.SkinWorldDir_deg, TowardCamera - 1, TowardCamera + 1);
        Seat(stage, $"{Neighbour};0");
        // The bench disappears while the neighbour sits on it. The sitter must be released, and
        // must not vanish along with it.
        stage.SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = Bench, Reason = 1 });
        Advance(0.1f);
        Assert.Equal((true, false), (other.Alive, other.HasOwner));
    });

    /// <summary>
    /// No new list of sitters is sent when the neighbour returns. The client must find them in the
    /// list that the bench already has.
    /// </summary>
    [Fact]
    public void SeatedPlayerWhoComesBackIntoView_StillSitsOnTheBench() => FreshClient.Run(static () =>
    {
        using var stage = PrepareBench();
        Seat(stage, $"{Neighbour};0");
        stage.SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = Neighbour });
        Advance(0.1f);
        // Without this check, the test could pass with the old unit, which had never left its
        // seat.
        Assert.Null(GameApp.Instance.UnitManager.GetUnitByObjId(Neighbour));
        stage.AddEntity(Neighbour, "halvek", new Vector3(-2, 0, 0), Com_Actions.Lookat);
        UnitStage.Show(GameApp.Instance.UnitManager.GetUnitByObjId(Neighbour)!);
        Assert.True(GameApp.Instance.UnitManager.GetUnitByObjId(Neighbour)!.HasOwner);
    });

    /// <summary>
    /// Ann builds a chair at home and Bob visits her. The realm must refuse seats that don't exist,
    /// and a taken seat until Ann has left it.
    /// </summary>
    [Fact]
    public void Seat_IsGivenToOnePlayerOnly() => FreshClient.Run(static () =>
    {
        const uint chair = 33;
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("friends/7002", """{ "friends": [7001] }"""));
        var players = world.Realm.Players;
        using var ann = new PlayerAtHome(world.Realm, """{ "bag": [ { "kind": "log", "place": 1, "count": 16 } ] }""");
        ann.Build((chair, 100, 100));
        Headless.Until(() => ann.VisibleStructures().Length == 1);
        // The id comes from what Ann sees, but Bob's requests use it too, so he must see the
        // structure before he tries to sit down.
        uint built = ann.VisibleStructures()[0].Id;
        using var bob = new PlayerAtHome(world.Realm, players.Find(7002)!, host: players.Find(7001));
        bob.Until(() => bob.VisibleStructures().Length == 1);

        // A chair only has the seat 1.
        Assert.Equal([false, false, true], new[] { 0, 2, 1 }.Select(seat => SitDown(ann, seat)));
        Assert.NotEqual("0", Sitters());
        Assert.False(SitDown(bob, 1));
        Headless.Time.Advance(0.1); // Ann gets up later than she sat down
        // There is no request for getting up. Moving away is what frees the seat.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 20, Z = 20, IsIdle = true });
        ann.Until(() => Sitters() == "0");
        Assert.True(SitDown(bob, 1));

        // Waits for the response. The error code 0 means that the player got the seat.
        bool SitDown(PlayerAtHome player, int seat) => player.Request(
            ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Sitdown, TargetObjId = (int)built, Extra = seat },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode == 0;

        // The current value is the last one received, starting with the properties the chair
        // appeared with. Without those, Last would throw if no change had arrived yet. The changes
        // aren't filtered by id, because the chair is the only structure here.
        string Sitters() => ann.All(ServerMessageID.ServerPropChange, Server_Prop_Change.Parser).Select(static change => change.Prop)
            .Prepend(ann.Entities[built].Prop).SelectMany(static properties => properties.PropertyString)
            .Last(static property => property.Type == ValueType.PropSitPlayers).Value;
    });

    /// <summary>Otherwise, friends who visit each other couldn't end the night together.</summary>
    [Fact]
    public void Bed_HasRoomForTheOwnerAndAGuest() => FreshClient.Run(static () =>
    {
        const int Taken = 85043;
        // The names of the records are escaped: home%207001 is the room "home 7001", which belongs
        // to Ann. Bob and Tom need her in their lists of friends to visit her.
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("roles/7003", """{ "account": "tom", "card": { "roleId": "7003", "name": "Tom" }, "room": "meadow" }"""),
            ("friends/7002", """{ "friends": [7001] }"""), ("friends/7003", """{ "friends": [7001] }"""),
            ("rooms/home%207001", """{ "structures": [ { "kind": "bed", "x": 100, "z": 100 } ] }"""));
        var players = world.Realm.Players;
        var host = players.Find(7001)!;
        using var ann = new PlayerAtHome(world.Realm, host);
        using var bob = new PlayerAtHome(world.Realm, players.Find(7002)!, host);
        using var tom = new PlayerAtHome(world.Realm, players.Find(7003)!, host);
        // Select runs the requests one after another in this order. Ann and Bob have the bed by
        // the time Tom asks, so he gets the error. Another order would change who is refused.
        Assert.Equal([0, 0, 1], new[] { ann, bob, tom }.Select(static player =>
        {
            player.Until(() => player.VisibleStructures().Length == 1);
            return player.Request(
                ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Sleepin, TargetObjId = (int)player.VisibleStructures()[0].Id },
                ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode;
        }));
        Assert.Contains(tom.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser), static message => message.ToastId == Taken);
    });

    /// <summary>Both messages may arrive at the same time.</summary>
    [Fact]
    public void PlayerWhoHasLeftTheBench_CanOpenAChest() => FreshClient.Run(static () =>
    {
        // Bench and chest are 7 units apart, so the player can't reach the chest from the seat.
        using var world = new TestRealm(("rooms/meadow", """
            { "structures": [ { "kind": "bench", "x": 0, "z": 0 }, { "kind": "chest", "x": 700, "z": 0 } ] }
            """));
        using var ann = new PlayerWithBags(world.Realm, "Ann", "{}");
        ann.Until(() => ann.EntityIdOf("bench") > 0 && ann.EntityIdOf("chest") > 0);
        Assert.Equal(0, Do(Com_Actions.Sitdown, "bench"));
        double seated = Headless.Time.Seconds;
        ann.Until(() => Headless.Time.Seconds > seated + 2); // Otherwise, the next step would be too fast.
        // 600 is one unit from the chest. The next request follows without a wait, so the realm
        // must free the player while handling this move, before it looks at the chest.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 600, IsIdle = true });
        Assert.Equal(0, Do(Com_Actions.Rummage, "chest"));

        // Extra is the number of the seat. The chest gets the same value.
        int Do(Com_Actions action, string target) => ann.Request(
            ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = action, TargetObjId = ann.EntityIdOf(target), Extra = 1 },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode;
    });

    /// <summary>A player beside a bench with two free seats, and another player.</summary>
    static ActionStage PrepareBench()
    {
        var stage = new ActionStage(Com_Actions.Sitdown);
        AddButton("main_btn");
        // The bench is sent as a full message because it needs a list of sitters and a collision
        // range from the start. A position of 400 places it at X = 4, where the tests expect it.
        stage.SendFromServer(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature
            {
                UserObjId = Bench, Prefab = "bench", Build = "bench", Bank = "bench", AssetsAnim = { "bench" }, Animname = "idle",
                Actions = { Com_Actions.Sitdown }, PhysicsRange = 60,
                CollidesType = (int)Collision_Type.Obstacles, CollidesMask = (int)Collision_Type.Characters,
                Prop = new Server_Prop
                {
                    ObjId = Bench, PropertyString = { Seated("0;0") },
                    PropertyInt = { new Property_Info_int { Type = ValueType.PropPosX, Value = 400 } },
                },
            },
        });
        UnitStage.Show(GameApp.Instance.UnitManager.GetUnitByObjId(Bench)!);
        stage.AddEntity(Neighbour, "halvek", new Vector3(-2, 0, 0), Com_Actions.Lookat);
        UnitStage.Show(GameApp.Instance.UnitManager.GetUnitByObjId(Neighbour)!);
        // Gives the client time to settle, so that tests begin with everything in place.
        Advance(1);
        return stage;
    }

    /// <param name="sitters">The id of the player on each seat, or 0.</param>
    static void Seat(ActionStage stage, string sitters) => stage.SendFromServer(ServerMessageID.ServerPropChange,
        new Server_Prop_Change { Prop = new Server_Prop { ObjId = Bench, PropertyString = { Seated(sitters) } } });

    /// <summary>
    /// The list is always sent whole: to seat a second player, the first one must be repeated, or
    /// they would lose their seat.
    /// </summary>
    static Property_Info_String Seated(string sitters) => new() { Type = ValueType.PropSitPlayers, Value = sitters };
}
