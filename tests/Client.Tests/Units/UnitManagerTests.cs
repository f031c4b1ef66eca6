/*
 * Checks what the unit manager does across units: searching by area, reporting nearness and
 * property changes, clearing a level, and fading units that cover the player. Most tests build
 * their units with UnitStage after UnitStage.Start; the fading test uses a ClientInRoom instead,
 * whose messages create the units. Positions are set directly on the skins, and where the manager
 * reacts once per frame, a call of Headless.Frame has to follow before the result is read.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class UnitManagerTests
{
    [Fact]
    public void Ghost_IsNotifiedOnceNearAResurrector() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var resurrector = UnitStage.Create(
            new Common_Creature { UserObjId = 9, Prefab = "dockhare", Actions = { Com_Actions.Remoteresurrect } });
        // Gives both the names to listen for and the order in which they are expected.
        string[] events = [GameMessage.Death_OnEnterReborn, GameMessage.Death_OnExitReborn];
        var received = new List<string>();
        foreach (string name in events)
            GameApp.Instance.AddEventListener(name, e => received.Add(e.Type!));
        // The resurrector comes closer, down to 3, and leaves again in small steps. Distances near
        // the limit must not repeat an event, so the whole way gives one enter and one exit.
        foreach (float distance in new[] { 5, 3.1f, 3, 3.2f, 4 })
        {
            resurrector.Skin!.Position = new(distance, 0, 0);
            Headless.Frame(0.03);
        }
        Assert.Equal(events, received);

        // If the resurrector disappears, the ghost is notified, too.
        resurrector.Skin!.Position = default;
        // This frame lets the ghost enter again. Without it, there would be nothing to leave when
        // the unit is destroyed.
        Headless.Frame(0.03);
        UnitStage.Units.DestroyById(9);
        Headless.Frame(0.03);
        Headless.Frame(0.03);
        Assert.Equal([.. events, .. events], received);
    });

    /// <summary>
    /// The area starts at the attacker and reaches 4 ahead and less than 2 to each side. The far
    /// edge counts (4 is found), but the side edge (2) and the attacker's own position don't.
    /// </summary>
    [Fact]
    public void UnitsInFrontOfAnAttacker_AreFound() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var hare = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare" });
        var attacker = new SceneObject("").Transform;
        foreach (bool isTilted in new[] { false, true })
        {
            // Looking down must not change the result. Even measured along the tilted direction, a
            // unit 4.3 ahead is 4.3 × cos 0.3 ≈ 4.11 away, still beyond 4.
            attacker.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, isTilted ? 0.3f : 0);
            foreach (var (aside, ahead, found) in new[] { (0f, 4f, true), (1.9f, 1, true), (2, 1, false), (0, 4.3f, false), (0, 0, false) })
            {
                hare.Skin!.Position = new(aside, 0, ahead);
                // The search through the units and the check of a single point have to agree.
                Assert.Equal(found, UnitStage.Units.GetObjIdListRectRange(attacker, length: 4, halfWidth: 2).Contains(hare));
                Assert.Equal(found, UnitStage.Units.RectRange(attacker, hare.Skin.Position, length: 4, halfWidth: 2));
            }
        }
    });

    [Fact]
    public void InitialProperty_IsNotAChange() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var changes = new List<bool>();
        // Registered before unit 9 exists, so the listener also hears the initial value.
        // IsPropChanged tells the two apart: false for the initial 3, true for the change to 4.
        GameApp.Instance.AddOnePropChangeEventWithData(
            ValueType.PropLevel, _ => changes.Add(UnitStage.Units.IsPropChanged(9)), 9u);
        var properties = new Server_Prop { ObjId = 9 };
        properties.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropLevel, Value = 3 });
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = properties });
        unit.Data!.Prop[ValueType.PropLevel] = 4;
        Assert.Equal([false, true], changes);
        Assert.Equal(4, unit.Level);
    });

    [Fact]
    public void EndOfTheLevel_DestroysAllUnits() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Create(new Common_Creature { UserObjId = 8, Type = (int)UnitType.VirtualUnit });
        UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare" });
        UnitStage.Units.DestroyExceptSelf(); // also keeps virtual units
        Assert.Equal([UnitStage.PlayerId, 8], UnitStage.Units.UnitLst.Select(static unit => unit.Data!.UserObjId));
        // Uses up one id. Otherwise, the last check would pass even if Destroy didn't reset the
        // counter.
        UnitStage.Units.CreateLocalUnitID();
        UnitStage.Units.Destroy();
        Assert.Equal((0, 0, null), (UnitStage.Units.UnitLst.Count, UnitStage.Units.UnitDic.Count, UnitStage.Units.Self));
        Assert.Equal(500001u, UnitStage.Units.CreateLocalUnitID()); // the first id again
    });

    /// <summary>Other players right beside the player stay opaque. Otherwise, they would look like ghosts.</summary>
    [Fact]
    public void UnitInFrontOfThePlayer_Fades() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var client = new ClientInRoom();
        const uint id = 8;
        client.SendFromServer(client.Appearing(id));
        var (self, friend) = (UnitStage.Units.Self!, UnitStage.Units.GetUnitByObjId(id)!);
        UnitStage.Show(friend);
        // Units fade only while this is switched on.
        UnitStage.Units.EnableCullingObjectCoverPlayer(enable: true);
        // Turns offsets as the camera sees them into world directions, so the cases below hold for
        // any camera angle.
        var view = Quaternion.CreateFromAxisAngle(
            Vector3.UnitY, float.DegreesToRadians(GameApp.Instance.LevelManager!.CameraTargetRotation));
        // Only a unit nearly in line with the player and at most slightly in front of it fades. It
        // stays opaque at 2 in front, at 0.5 behind, or at 1 to the side.
        foreach (var (right, inFront, fades) in new[]
        {
            (0, 0, true), (0, 0.5f, true), (0, 2, false), (0, -0.5f, false), (1, 0, false), (1, 0.5f, false), (0.1f, 0.5f, true), (20, 0, false),
        })
        {
            friend.Skin!.Position = self.Skin!.Position + Vector3.Transform(new Vector3(right, 0, -inFront), view);
            Headless.Frame(0.03);
            // The offsets stand on both sides so that a failure shows which case it was.
            Assert.Equal((right, inFront, fades), (right, inFront, friend.Skin.TargetMutiColor.A < 1));
        }

        // The player can click on what stands behind it, except where it stands on the ground, and unless it is a player or an animal.
        const uint behind = 9;
        client.SendFromServer(client.Appearing(behind));
        var other = UnitStage.Units.GetUnitByObjId(behind)!;
        UnitStage.Show(other);
        // A type that can be clicked through. The checks below switch to a player, and then to a
        // unit with an attack action, which can't.
        friend.Data!.NewType = NewUnitType.Others;
        foreach (bool fades in new[] { false, true })
        {
            UnitStage.Units.EnableCullingObjectCoverPlayer(fades);
            friend.Skin!.Position = self.Skin!.Position + Vector3.Transform(new Vector3(0, 0, -0.5f), view);
            other.Skin!.Position = self.Skin.Position + Vector3.Transform(new Vector3(0, 0, 0.5f), view);
            // The click depends on the fading, which is brought up to date by a frame.
            Headless.Frame(0.03);
            Assert.Same(fades ? other : friend, UnitStage.Units.GetSeen(other.Skin.Position + Vector3.UnitY));
        }
        Assert.Same(friend, UnitStage.Units.GetSeen(friend.Skin!.Position + Vector3.UnitY * 0.5f));
        friend.Data.NewType = NewUnitType.Player;
        Assert.Same(friend, UnitStage.Units.GetSeen(other.Skin!.Position + Vector3.UnitY));
        friend.Data.NewType = NewUnitType.Others;
        friend.Data.actions.Add(Com_Actions.Attack);
        Assert.Same(friend, UnitStage.Units.GetSeen(other.Skin.Position + Vector3.UnitY));
        client.SendFromServer((ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = behind }));

        // A hidden unit stays hidden when it no longer covers the player.
        friend.Skin!.Position = self.Skin!.Position;
        Headless.Frame(0.03);
        // Hides the unit while it covers the player. Moving it away ends the fading, which must
        // not bring back the opaque colour.
        friend.Skin.DoLocalColorAnim(1, Color.Clear);
        friend.Skin.Position += new Vector3(20, 0, 0);
        Headless.Frame(0.03);
        Assert.Equal(Color.Clear, friend.Skin.TargetMutiColor);
    });
}
