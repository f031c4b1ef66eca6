/*
 * Plays out fights, deaths, rescues and skills between the client and a realm that the tests can
 * reach directly, and checks what the client is told. A typical test describes the role and the
 * room as JSON, enters the valley, waits until a creature has appeared, and sends actions with
 * that creature's id. Results come with later messages, so tests poll a condition while game time
 * passes instead of checking at once. Tests about other players add RemotePlayer connections to
 * the same realm. Lists from Received have to be set up before the action whose messages they
 * should catch.
 */
using System.Numerics;
using Engine.Display;
using Tovrin;
using static Game.Tests.Headless;
using static Game.Tests.PopulatedValley;

namespace Game.Tests;

public sealed class CombatTests
{
    [Fact]
    public void FightWithACreature_CanKillEitherSide() => FreshClient.Run(static () =>
    {
        // This is the creature's health when it is unhurt, while Damage is what one of its hits
        // takes from a player without armor.
        const int FullHealth = 45;
        const int Damage = 8;
        using var valley = new PopulatedValley(
            new Vector2(-7, 7),
            """
            "body": { "health": 12, "hunger": 100, "mind": 200 }, "belongings": { "worn": [{ "kind": "tunic", "place": 2, "left": 2 }] }
            """,
            room: """{ "seconds": 100 }""");
        valley.Player.Enter();
        var self = GameApp.Instance.UnitManager.Self!;
        Assert.Equal(12, self.Data!.Prop[ValueType.PropHealthCurrent]);

        // Zero means that the creature hasn't appeared yet: FirstOrDefault then returns an empty
        // pair, whose key is 0. The other tests search in the same way.
        uint beast = 0;
        PassTimeUntil(() => (beast = valley.Entities.FirstOrDefault(entity => entity.Value.Prefab == "bramblehog").Key) != 0);

        // The tunic absorbs a fifth of the first hit, and breaks.
        Strike(() => self.Data.Prop[ValueType.PropHealthCurrent] < 12);
        // In whole numbers, 8 * 4 / 5 is 6, so 6 of the 12 health are left. With the tunic gone,
        // another hit of 8 is enough to kill.
        Assert.Equal(12 - Damage * 4 / 5, self.Data.Prop[ValueType.PropHealthCurrent]);
        Assert.Null(GameApp.Instance.GameData.Self.BagData.GetEquip(2));
        Strike(() => self.IsGhost);
        Assert.Contains(GameMessage.FUIMsg_OnAttackHurtEffectChange, Events);
        Assert.Equal(0, self.Data.Prop[ValueType.PropHealthCurrent]);
        // DoAction returns the server's result, where 0 means accepted.
        Assert.NotEqual(0, valley.DoAction(Com_Actions.Attack, beast)); // Ghosts can't attack.

        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Reborn_Role_Req());
        PassTimeUntil(() => !self.IsGhost);
        // The new position may arrive after the ghost state has ended, so it is awaited
        // separately. A small tolerance allows for rounding and movement.
        PassTimeUntil(() => Vector3.Distance(self.Skin!.Position, new Vector3(2, 0, -1)) < 0.1f);

        // Players respawn with half of their health, and then regain the rest.
        Assert.InRange(self.Data.Prop[ValueType.PropHealthCurrent], 50, 60);

        // The creature regains its health, too, when nobody hits it.
        Assert.True(HealthOfBeast() < FullHealth);
        // Nothing here sends an attack, so the creature is left in peace until it is back at 45.
        PassTimeUntil(() => HealthOfBeast() == FullHealth);

        // The player respawned elsewhere and first returns to the place where the valley started,
        // (-7, 7) in x and z.
        valley.WalkTo(new Vector3(-7, 0, 7));
        // A dead creature is eventually removed from the entities, so its missing id marks the
        // victory. The loot is looked for afterwards.
        Strike(() => !valley.Entities.ContainsKey(beast));
        Assert.Contains("meat", valley.Entities.Values.Select(entity => entity.Prefab));

        long HealthOfBeast() => GameApp.Instance.UnitManager.GetUnitByObjId(beast)!.Data!.Prop[ValueType.PropHealthCurrent];

        // Attacks the creature again and again until the given condition holds. The condition is
        // checked first, so that no further attack is sent once it is met. Without a loaded skin
        // there is no position to walk to, and just the attack is sent.
        void Strike(Func<bool> over) => PassTimeUntil(() =>
        {
            if (over())
                return true;
            // Beyond a distance of 2, the player walks to a point one unit beside the creature.
            // Nearer than that, walking would only interrupt the fight.
            if (GameApp.Instance.UnitManager.GetUnitByObjId(beast) is { Skin: { } skin } && valley.DistanceTo(skin.Position) > 2)
                valley.WalkTo(skin.Position + new Vector3(0, 0, -1));
            // The result is ignored, because the next poll tries again anyway.
            valley.DoAction(Com_Actions.Attack, beast);
            return false;
        });
    });

    /// <summary>
    /// Covers three ways to pick a target: the attack button, which must skip a peaceful animal, a
    /// click without a weapon, and a click with one.
    /// </summary>
    [Fact]
    public void PeacefulAnimal_IsOnlyAttackedOnPurpose() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            new Vector2(0, 5), """ "belongings": { "bag": [{ "kind": "axe", "place": 1 }] } """, room: """{ "seconds": 100 }""");
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var actions = GameApp.Instance.InteractionManager;
        uint animal = 0;
        PassTimeUntil(() => (animal = valley.Entities.FirstOrDefault(entity => entity.Value.Prefab == "bramblehog").Key) != 0);
        // This object is updated in place, so later reads show the current health. The number
        // below is a copy for comparison.
        var properties = GameApp.Instance.UnitManager.GetUnitByObjId(animal)!.Data!.Prop;
        int health = properties[ValueType.PropHealthCurrent];
        actions.PressBtn(InteractionManager.AttackButton);
        Step(1);
        actions.ReleaseBtn(InteractionManager.AttackButton);
        // Zero means that no target is locked, so the button found nothing to attack.
        Assert.Equal(0u, actions.CurrentLockObjectID);
        actions.ClickUnit(animal);
        Step(2);
        // The click selects the animal, but without a weapon in hand it does no harm.
        Assert.Equal((animal, health), (actions.CurrentLockObjectID, properties[ValueType.PropHealthCurrent]));
        WindowTests.Press(Key.Digit4); // takes the axe
        actions.ClickUnit(animal);
        PassTimeUntil(() => properties[ValueType.PropHealthCurrent] < health);
        // Once it has been hit, the attack button chooses the animal as well, which it didn't do
        // at the start.
        PassTimeUntil(() => actions.GetTargetID(InteractionManager.AttackButton) == animal); // Now it fights.
    });

    [Fact]
    public void HelperWhoWalksAway_EndsTheRescue() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(roleParts: """ "body": { "health": 0, "ghost": true } """);
        valley.Player.Enter();
        var bobRole = valley.Realm.Players.Create("Bob", new Role_Base_Info { Name = "Bob" })!;
        using var bob = RemotePlayer.Enter(valley.Realm, bobRole);
        // The list must exist before Bob starts the rescue, or the first message would be missed.
        var times = Received<Server_BackToLife_Time>();
        bob.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Backtolife, TargetObjId = (int)GameApp.Instance.UnitManager.Self!.Data!.UserObjId,
        });
        PassTimeUntil(() => times.Count == 1);
        // This step takes Bob out of the rescue before it is complete, which must lead to a second
        // message.
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100 });
        PassTimeUntil(() => times.Count == 2);
        // The first message announces a positive duration. The second has none, which tells the
        // client that the rescue is over.
        Assert.Equal([true, false], times.Select(static time => time.Uptime > 0));
        Assert.True(GameApp.Instance.UnitManager.Self.IsGhost);
    });

    /// <summary>Bob is freezing. Ann is beside him, Tom is too far away to help, and Eve has fallen, too.</summary>
    [Fact]
    public void FallenPlayer_IsReportedToPlayersNearby() => FreshClient.Run(static () =>
    {
        // This is the id of the notice, whose first parameter is the name of the fallen player.
        const int HasFallen = 85041;
        // With 1 health and a warmth of -99, Bob falls soon after he enters, without any fight.
        using var world = new TestRealm(TestRealm.Ann, ("roles/7002", """
            { "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "body": { "health": 1, "warmth": -99 } }
            """), ("roles/7003", """{ "account": "tom", "card": { "roleId": "7003", "name": "Tom" }, "room": "meadow", "x": 20000, "z": 0 }"""),
            ("roles/7004", """
                { "account": "eve", "card": { "roleId": "7004", "name": "Eve" }, "room": "meadow", "body": { "health": 0, "ghost": true } }
                """));
        var (messages, farAway, fallen) = (new ReceivedMessages(), new ReceivedMessages(), new ReceivedMessages());
        using var tom = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7003)!, farAway);
        using var eve = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7004)!, fallen);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        // Bob enters last, so the other three are already in the room when he falls.
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!);
        PassTimeUntil(() => messages.Has(ServerMessageID.ServerToastNtf));
        var notice = messages.Last(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser)!;
        Assert.Equal((HasFallen, "Bob"), (notice.ToastId, notice.Para[0].Value));
        // Tom and Eve first wait for the room. Otherwise, a missing notice could simply mean that
        // it hasn't arrived yet.
        tom.AwaitRoom();
        eve.AwaitRoom();
        Assert.False(farAway.Has(ServerMessageID.ServerToastNtf) || fallen.Has(ServerMessageID.ServerToastNtf));
    });

    [Fact]
    public void NextLevel_RaisesTheMaximumHealth() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var properties = GameApp.Instance.UnitManager.Self!.Data!.Prop;
        int before = properties[ValueType.PropHealthMax];
        // The experience is given inside the realm's database run rather than through a message.
        // Single requires that exactly one player is in the realm's games. The 100 points are
        // enough for level 2.
        client.Realm.Database.Run(() => Servers.Experience.Gain(client.Realm.Games.SelectMany(static game => game.Players).Single(), 100));
        Until(() => properties[ValueType.PropNewLevel] == 2);
        // The maximum is read as soon as the new level is known, so it must not arrive later than
        // the level.
        Assert.True(properties[ValueType.PropHealthMax] > before);
    });

    [Fact]
    public void ChasingCreature_ReturnsHome() => FreshClient.Run(static () =>
    {
        // The large health keeps the player alive during the long chase.
        using var valley = new PopulatedValley(new Vector2(-7, 7), """ "body": { "health": 9000 } """, room: """{ "seconds": 100 }""");
        valley.Player.Enter();
        uint beast = 0;
        PassTimeUntil(() => (beast = valley.Entities.FirstOrDefault(entity => entity.Value.Prefab == "bramblehog").Key) != 0);
        var movements = Received<Server_Pos_Sync>();
        valley.DoAction(Com_Actions.Attack, beast);
        PassTimeUntil(() => IsHunted());
        Assert.Equal([beast], GameApp.Instance.InteractionManager.HatredLst); // attacked before animals that are nearer

        // After half a minute, the client ends the fight by itself. The server reports that it goes on.
        GameApp.Instance.UnitManager.Self!.Data!.Prop[ValueType.PropFightState] = 0;
        // The line above imitates the client's own timeout by clearing the state. It can become 1
        // again only if the server repeats it.
        PassTimeUntil(() => IsHunted());
        valley.WalkTo(new Vector3(-33, 0, 7));
        PassTimeUntil(() => !IsHunted());
        // The creature also ran while it was chasing, so older movements have to go before the way
        // back is checked.
        movements.Clear();
        // The creature runs back.
        PassTimeUntil(() => movements.Exists(movement => movement.ObjId == beast && movement is { Action: "run_loop", Speed: > 200 }));

        static bool IsHunted() => GameApp.Instance.UnitManager.Self!.Data!.Prop[ValueType.PropFightState] == 1;
    });

    /// <summary>This creature is so slow that the player is out of sight before it gives up.</summary>
    [Fact]
    public void PlayerWhoEscapesASlowCreature_IsNoLongerFighting() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(9, -4), """ "body": { "health": 9000 } """, room: """{ "seconds": 100 }""");
        valley.Player.Enter();
        uint beast = 0;
        // The search goes by kind and position, and gives 0 until the creature is known to the
        // client.
        PassTimeUntil(() => (beast = valley.EntityAt("mossback", 10.6f, -2.8f)) != 0);

        // The client's own state isn't enough, because the client ends long fights by itself until the server sends the state again.
        var changes = Received<Server_Prop_Change>();
        valley.DoAction(Com_Actions.Attack, beast);
        PassTimeUntil(() => HasReceived(fightState: 1));
        // The walk from x = 9 to x = -55 takes the player 64 units away.
        valley.WalkTo(new Vector3(-55, 0, -4));
        PassTimeUntil(() => HasReceived(fightState: 0));

        // Searches what has been received since just before the attack. A state therefore counts
        // even if a later message has already replaced it, which the client's current value
        // wouldn't show.
        bool HasReceived(int fightState) => changes.Exists(change => change.Prop.PropertyInt.Any(
            property => property.Type == ValueType.PropFightState && property.Value == fightState));
    });

    [Fact]
    public void NocturnalCreature_AvoidsLamps() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            new Vector2(-11, 12),
            """
            "body": { "health": 9000 }, "belongings": { "bag": [{ "kind": "torch", "place": 1 }] }
            """,
            room: """{ "days": 850 }"""); // at night
        valley.Player.Enter();
        var self = GameApp.Instance.UnitManager.Self!;

        // The creature gives the player time to see the room before it attacks.
        double entered = Time.Seconds;
        PassTimeUntil(() => IsHunted());
        // The time is measured from the moment after entering, in game seconds.
        Assert.True(Time.Seconds - entered > 2);
        // The torch must be in the hand to keep the creature away; carrying it in the bag isn't
        // enough, as the first attack shows.
        Hold(torch: true);
        PassTimeUntil(() => !IsHunted());
        Hold(torch: false);
        PassTimeUntil(() => IsHunted());

        // At this position, the map has a lamp of its own.
        valley.WalkTo(new Vector3(-5, 0, 10));
        // The torch has been put away by now, so the lamp on the map must be what ends the hunt.
        PassTimeUntil(() => !IsHunted());

        bool IsHunted() => self.Data!.Prop[ValueType.PropFightState] == 1;

        // Looks up the torch's id anew for each request. The item list has to contain exactly one
        // torch, whether it is in the hand or in the bag.
        static void Hold(bool torch) => GameApp.Instance.ConnectManager.SendNetMessage(new Client_Play_Action_Req
        {
            ActionType = torch ? Com_Actions.Equip : Com_Actions.Unequip,
            CondItemObjId = GameApp.Instance.GameData.Self.BagData.GetItemList().Single(item => item.Prefab == "torch").ItemObjId,
        });
    });

    [Fact]
    public void KilledCreature_StaysDeadAfterARestart()
    {
        // The two runs stand for the time before and after the restart. Their static lambdas can't
        // share local variables, so the room record passes through AppContext.
        FreshClient.Run(static () =>
        {
            using (var valley = new PopulatedValley(roleParts: """
                "belongings": { "bag": [{ "kind": "arrow", "place": 1, "count": 9 }], "worn": [{ "kind": "bow", "place": 1 }] }
                """))
            {
                valley.Player.Enter();
                var movements = Received<Server_Pos_Sync>();
                uint bird = 0;
                PassTimeUntil(() => (bird = Find(valley)) != 0);
                // The attack is repeated until the health reaches 0, because a single arrow may
                // miss its chance or not be enough. Nine arrows are in the bag.
                PassTimeUntil(() =>
                {
                    valley.DoAction(Com_Actions.Attack, bird);
                    return GameApp.Instance.UnitManager.GetUnitByObjId(bird)!.Data!.Prop[ValueType.PropHealthCurrent] == 0;
                });

                // Players who arrive now only see the body.
                var messages = new ReceivedMessages();
                var bob = valley.Realm.Players.Create("Bob", new Role_Base_Info { Name = "Bob" })!;
                // Bob stays just for this block. He has to arrive while the body is still there,
                // before the wait below sees it removed.
                using (RemotePlayer.Enter(valley.Realm, bob, messages))
                {
                    Assert.Equal("death", messages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)
                        .Single(message => message.Creature.UserObjId == bird).Creature.Animname);
                }
                PassTimeUntil(() => !valley.Entities.ContainsKey(bird));

                // Otherwise, the body of a running creature would slide on.
                Assert.NotEqual(MOVE_TYPE.NOARMAL, movements.Last(movement => movement.ObjId == bird).Type);
            }
            // The record is taken after the using block has closed the valley, so it describes the
            // room as it was left.
            AppContext.SetData("room", RoomRecord);
        });
        FreshClient.Run(static () =>
        {
            using var valley = new PopulatedValley(room: (string)AppContext.GetData("room")!);
            valley.Player.Enter();
            // This neighbor is alive, so its appearance shows that the client has begun to receive
            // creatures. Without this wait, the missing bird would prove nothing.
            PassTimeUntil(() => valley.EntityAt("barleytail", 1.4f, -4.4f) != 0);
            // After any response, the client knows all creatures that are alive.
            valley.DoAction(Com_Actions.Attack, target: 0);
            Assert.Equal(0u, Find(valley));

            // After some time, it respawns.
            Time.Advance(600);
            // The jump of 600 seconds covers the respawn delay, and the loop then waits until the
            // client hears of the bird.
            PassTimeUntil(() => Find(valley) != 0);
        });

        // Another bird of the same kind lives nearby, so the position has to tell them apart.
        static uint Find(PopulatedValley valley) => valley.EntityAt("barleytail", 3, -3.2f);
    }

    /// <summary>
    /// Follows one player through arrows, casts, cooldowns and buffs. The steps build on each
    /// other: cooldowns and buffs from earlier casts are still running when later ones are checked,
    /// so their order matters.
    /// </summary>
    [Fact]
    public void Skills_CoolDownAndGiveBuffs() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            default,
            """
            "belongings": { "bag": [{ "kind": "arrow", "place": 1, "count": 1 }], "worn": [{ "kind": "bow", "place": 1 }] }
            """,
            room: """{ "seconds": 100 }""");
        valley.Player.Enter();
        uint hare = 0;
        PassTimeUntil(() => (hare = valley.Entities.FirstOrDefault(entity => entity.Value.Prefab == "dockhare").Key) != 0);
        Assert.Equal(0, valley.DoAction(Com_Actions.Attack, hare));
        // One arrow leaves the hare with 6 health. It must survive, because the next steps attack
        // it without arrows and then watch it heal to 20.
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByObjId(hare)!.Data!.Prop[ValueType.PropHealthCurrent] == 6);
        Assert.Equal(0, GameApp.Instance.GameData.Self.BagData.FindItem("arrow"));

        // Without arrows, the player learns why nothing happens.
        const int NoArrows = 85019;
        var notices = Received<Server_Toast_Ntf>();
        PassTimeUntil(() =>
        {
            valley.DoAction(Com_Actions.Attack, hare); // The hare may be too far away.
            return notices.Exists(static notice => notice.ToastId == NoArrows);
        });

        // Animals that don't fight back heal, too.
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByObjId(hare)?.Data?.Prop[ValueType.PropHealthCurrent] == 20);

        // The bow has a skill of its own, with a cast time. All players have the other two skills.
        const int ArrowRain = 5;
        const int Healing = 2;
        const int BattleCry = 3;
        // The order is part of the check: the bow's skill comes before the common ones.
        Assert.Equal([ArrowRain, Healing, BattleCry], GameApp.Instance.UnitManager.Self!.SkillContrainer.Select(skill => skill!.ID));
        Assert.Equal(0, Cast(ArrowRain));
        // The cast was accepted, but the cooldown starts only when the cast is complete.
        Assert.Equal(0, GameApp.Instance.CdManager.GetRemainCd(ArrowRain, type: 0));

        // A step interrupts it, and the player presses the key again at once.
        FrameWithServer(0.1);
        // The move comes after 0.1 seconds, well within the cast time of 1.2. The next cast is
        // accepted, so the interrupted one has neither blocked the player nor started a cooldown.
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Role_Move { X = 10, IsIdle = true });
        Assert.Equal(0, Cast(ArrowRain));
        PassTimeUntil(() => GameApp.Instance.CdManager.GetRemainCd(ArrowRain, type: 0) > 5);

        // The fire gives a buff, and so does a skill. While the skill cools down, it is rejected.
        const int WarmBuff = 3;
        // Buffs and skills are numbered separately: 3 is the battle cry among skills, but the
        // warmth among buffs.
        const int StrongBuff = 4;
        PassTimeUntil(() => Has(WarmBuff));
        // The buff must be missing first, so that its later arrival can be put down to the battle
        // cry.
        Assert.False(Has(StrongBuff));
        Assert.Equal(0, Cast(BattleCry));
        PassTimeUntil(() => Has(StrongBuff) && GameApp.Instance.CdManager.GetRemainCd(BattleCry, type: 0) > 20);
        Assert.Equal(1, Cast(BattleCry));

        // The player takes the cooldown to other rooms.
        foreach (string journey in new[] { "GoHome()", "ChangeRoom 'meadow'" })
        {
            valley.Player.CallAndAwait(journey, "entering");
            valley.Player.Await("room");
        }
        // The journeys take time, so a lower limit applies than the 20 seconds above.
        PassTimeUntil(() => GameApp.Instance.CdManager.GetRemainCd(BattleCry, type: 0) > 5);
        // The server rejects the skill as well, so the cooldown isn't merely something that the
        // client displays.
        Assert.Equal(1, Cast(BattleCry));
        // Cooldowns belong to single skills: healing works while the battle cry is still cooling
        // down.
        Assert.Equal(0, Cast(Healing));
        Until(() =>
        {
            FrameWithServer(0.5);
            return !Has(StrongBuff);
        });

        // A player who puts the bow away during the cast doesn't shoot.
        PassTimeUntil(() => GameApp.Instance.CdManager.GetRemainCd(ArrowRain, type: 0) == 0);
        Assert.Equal(0, Cast(ArrowRain));
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Unequip, CondItemObjId = GameApp.Instance.GameData.Self.BagData.GetCurrentWeapon()!.ItemObjId,
        });
        const double CastTime = 1.2;
        double begun = Time.Seconds;
        // Twice the cast time, 2.4 seconds, is enough for the shot to happen if the cast were
        // still going on.
        PassTimeUntil(() => Time.Seconds - begun > 2 * CastTime);
        // A completed cast would have started the cooldown, so 0 shows that the skill wasn't used.
        Assert.Equal(0, GameApp.Instance.CdManager.GetRemainCd(ArrowRain, type: 0));

        static bool Has(int buff) => GameApp.Instance.GameData.BuffData.GetPlayerBuffs().Exists(uiBuff => uiBuff.buffTemplateID == buff);

        // Sends a skill request and returns the server's result: 0 if it is accepted, 1 while the
        // skill cools down. The receiver is added before sending, so the answer can't be missed,
        // and removed afterwards, so that repeated casts don't pile up receivers.
        static int Cast(int skill)
        {
            int? result = null;
            void OnMessage(GEvent e) => result = ((Server_Player_Attack_Rsp)e.Data!).Result;
            GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPlayerAttackRsp, OnMessage);
            GameApp.Instance.ConnectManager.SendNetMessage(new Client_Player_Attack_Req { Skillid = skill });
            Until(() => result != null);
            GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerPlayerAttackRsp, OnMessage);
            return result!.Value;
        }
    });
}
