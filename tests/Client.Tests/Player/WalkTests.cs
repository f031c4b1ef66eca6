using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using Tovrin;

namespace Game.Tests;

/// <summary>The player moves in the direction of the stick, and the server receives the position.</summary>
public sealed class WalkTests
{
    const float FrameTime = 1 / 32f;

    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    static Vector3 Position => Self.Skin!.Position;

    [Fact]
    public void Walk_NeedsFewMessages() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Headless.Frame(FrameTime);
        client.SentMessages.Clear();
        Assert.Equal((Vector3.Zero, 6), (Position, Self.Data!.Prop.Speed));

        // The camera looks to the north-east, so down is south-west, where there are no obstacles.
        Hold(-Vector3.UnitZ, seconds: 1);

        // The first footstep is heard at once, then three per second.
        Assert.Equal(4, StepsHeard(Self.Skin!));
        Assert.Equal(6, Position.Length(), 0.25);
        Assert.Equal(Position.X, Position.Z, 0.2);
        Assert.Equal(("run_loop", ActorFaceEnum.FACING_DOWN), (Self.Skin!.WexaAnimRender!.AnimName, Self.Skin.FaceDirection));
        Hold(-Vector3.UnitZ, seconds: 0.5f);
        Hold(-Vector3.UnitX, seconds: 0.5f);
        Assert.Equal(ActorFaceEnum.FACING_LEFT, Self.Skin.FaceDirection);
        Hold(Vector3.Zero, seconds: 1);
        Assert.Equal("idle_loop", Self.Skin.WexaAnimRender.AnimName);
        int steps = StepsHeard(Self.Skin);
        Hold(Vector3.Zero, seconds: 1);
        Assert.Equal(steps, StepsHeard(Self.Skin));

        Headless.Until(() => client.Role.X == (int)(Position.X * 100) && client.Role.Z == (int)(Position.Z * 100));

        // One message each for start, turns and stop, and one every two seconds in between.
        Assert.InRange(client.SentMessages.Requests(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser).Length, 3, 5);
    });

    [Fact]
    public void PlayerAtAShore_FollowsItAndStaysOnLand() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var map = GameApp.Instance.LevelManager!.WorldMap!;
        foreach (var direction in new[] { Vector3.UnitX, new Vector3(1, 0, -1), -Vector3.UnitZ, new Vector3(-1, 0, -1) })
        {
            for (int second = 0; second < 20; second++)
            {
                var before = Position;
                Hold(direction, seconds: 1);

                // Game time runs fast here, and the server would move back a player who seems too fast.
                Headless.Until(() => Vector3.Distance(new Vector3(client.Role.X, 0, client.Role.Z) / 100, Position) < 13);
                Assert.True(WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(Position)));
                Assert.InRange(Vector3.Distance(before, Position), 0, 6.3f);
            }
        }
        Assert.InRange(Position.Length(), 20, 500);
    });

    [Fact]
    public void LockedPlayer_StandsStill() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Hold(-Vector3.UnitZ, seconds: 0.5f);
        Lock(isLocked: true);
        var position = Position;
        Hold(-Vector3.UnitX, seconds: 0.5f);
        Assert.Equal((position, "idle_loop"), (Position, Self.Skin!.WexaAnimRender!.AnimName));

        // The client ignores this message, because the server doesn't control the unit.
        var halt = new Server_Pos_Sync { ObjId = Self.Data!.UserObjId, X = 900, Type = MOVE_TYPE.STOP };
        client.SendFromServer((ServerMessageID.ServerPosSync, halt));
        Hold(-Vector3.UnitX, seconds: 0.1f);
        Assert.Equal(position, Position);

        Lock(isLocked: false);
        Hold(-Vector3.UnitX, seconds: 0.5f);
        Assert.InRange(Vector3.Distance(position, Position), 2, 4);

        static void Lock(bool isLocked) => Self.Data!.Prop[ValueType.PropLock] = isLocked ? 1 : 0;
    });

    [Fact]
    public void RunningPlayer_StopsDuringAPauseAndWhenTheStickIsReleased() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Hold(-Vector3.UnitZ, seconds: 0.5f);
        var level = (LevelManager)GameApp.Instance.LevelManager!;
        level.isPause = true;
        Headless.Frame();
        AssertStands(-Vector3.UnitZ);
        level.isPause = false;
        Hold(-Vector3.UnitZ, seconds: 0.5f);

        // The stick is released while a request locks the player.
        Self.SetTimeOutOperationLock(0.3f);
        AssertStands(Vector3.Zero);

        static void AssertStands(Vector3 stick)
        {
            var position = Position;
            Hold(stick, seconds: 0.5f);
            Assert.Equal((position, "idle_loop"), (Position, Self.Skin!.WexaAnimRender!.AnimName));
        }
    });

    [Fact]
    public void OtherPlayers_RunAndStopAsTheServerReports() => FreshClient.Run(static () =>
    {
        const uint OtherPlayer = 2000;
        using var client = new ClientInRoom();
        client.SendFromServer(client.Appearing(OtherPlayer));
        var skin = GameApp.Instance.UnitManager.GetUnitByObjId(OtherPlayer)!.Skin!;
        Headless.Until(() => skin.WexaAnimRender!.AnimName == "idle_loop");
        Assert.Equal(Self.Skin!.FaceDirection, skin.FaceDirection);

        Move(MOVE_TYPE.NOARMAL, x: 0);
        Assert.Equal((6, "run_loop"), (MathF.Round(skin.Position.X, 1), skin.WexaAnimRender!.AnimName));
        Assert.InRange(StepsHeard(skin), 3, 4);
        Move(MOVE_TYPE.STOP, x: 500);
        Move(MOVE_TYPE.SKILL, x: 500);
        Assert.Equal((new Vector3(5, 0, 0), "idle_loop"), (skin.Position, skin.WexaAnimRender.AnimName));
        Assert.InRange(StepsHeard(skin), 3, 4);

        void Move(int type, int x)
        {
            client.SendFromServer(
                (ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = OtherPlayer, X = x, Speed = 600, Type = type }));
            for (float time = 0; time < 1; time += FrameTime)
                Headless.FrameWithServer(FrameTime);
        }
    });

    [Fact]
    public void PlayerWhoReconnects_StandsWhereTheConnectionBroke() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        var start = Position;
        Hold(-Vector3.UnitZ, seconds: 1.7f);
        float distance = Vector3.Distance(start, Position);

        // Wait for all earlier messages to arrive, because a broken connection loses them.
        bool played = false;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPlayActionRsp, _ => played = true);
        GNetUtil.SendNetMessage(new Client_Play_Action_Req(), GGameTcpConnect.Name);
        Headless.Until(() => played);
        world.DropAll();
        player.Await("reconnecting");
        player.Await("room");

        // For the server, the player may not have run quite as far yet, or runs on until it notices the broken connection. Both depend on how
        // busy the machine is.
        Assert.InRange(Vector3.Distance(start, Position), distance - 2, 2 * distance);
    });

    [Fact]
    public void MovementKeys_AreIgnoredWhileThePlayerTypes() => FreshClient.Run(static () =>
    {
        var window = new ScriptedWindow(640, 360, new NullGpu());
        Screen.Open(window);
        using var client = new ClientInRoom();
        Screen.TargetFrameRate = 0;
        Assert.True(Walks(InputKind.KeyDown, Key.W));
        Assert.True(Walks(InputKind.KeyDown, Key.A));
        Stage.Instance.Focus = new GTextInput();
        Assert.False(Walks(InputKind.KeyDown, Key.D));
        Stage.Instance.Focus = null;
        Assert.True(Walks(InputKind.KeyUp, Key.A));
        Assert.False(Walks(InputKind.KeyUp, Key.D, Key.W));

        // Q and X turn the camera.
        var camera = GameApp.Instance.LevelManager!.CameraCtrl!;
        float before = camera.CameraTargetRotation;
        Assert.Equal([45, 90, 45], new[] { Key.Q, Key.Q, Key.X }.Select(key =>
        {
            Walks(InputKind.KeyDown, key);
            Walks(InputKind.KeyUp, key);
            return (int)(camera.CameraTargetRotation - before);
        }));

        // The camera also zooms if the key is released in the same frame.
        float distance = camera.CameraMove!.CurrentDistance;
        window.Enqueue(new Engine.Display.InputEvent(InputKind.KeyDown, Code: (int)Key.Minus));
        Walks(InputKind.KeyUp, Key.Minus);
        Assert.True(camera.CameraMove.CurrentDistance < distance);

        // Keys that were typed in a slow frame don't move the player, even if the typing ends in the same frame.
        var field = new GTextInput();
        field.On(UIEvent.Submit).Add(_ => Stage.Instance.Focus = null);
        Stage.Instance.Focus = field;
        Assert.False(Walks(InputKind.KeyDown, Key.Q, Key.W, Key.Enter));
        Assert.Equal((null, 45), (Stage.Instance.Focus, (int)(camera.CameraTargetRotation - before)));
        Walks(InputKind.KeyUp, Key.Q, Key.W, Key.Enter);

        // Keys are also ignored behind a modal window, and while a script points at something.
        var modal = new Window { Modal = true };
        modal.Show();
        AssertCameraIgnoresKeys();
        modal.Dispose();
        GRoot.Instance.AddChild(new GComponent { Name = "Pointer" });
        AssertCameraIgnoresKeys();

        void AssertCameraIgnoresKeys()
        {
            Walks(InputKind.KeyDown, Key.Q);
            Walks(InputKind.KeyUp, Key.Q);
            Assert.Equal(45, camera.CameraTargetRotation - before);
        }

        // Sends key events to the window, and returns whether the player then moves.
        bool Walks(InputKind kind, params Key[] keys)
        {
            foreach (var key in keys)
                window.Enqueue(new Engine.Display.InputEvent(kind, Code: (int)key));
            GameLoop.Step();
            GameLoop.Step();
            var before = Position;
            Headless.Step(FrameTime);
            return Position != before;
        }
    });

    /// <summary>The number of footsteps in the last few seconds, on any ground.</summary>
    static int StepsHeard(UnitSkinBase skin) => SoundManager.Instance.GetEventInstanceDic(skin.SkinObj)?
        .Where(static sounds => sounds.Key.StartsWith("movement/")).Sum(static sounds => sounds.Value.Count) ?? 0;

    static void Hold(Vector3 stick, float seconds)
    {
        GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_LeftStick, stick);
        for (float time = 0; time < seconds; time += FrameTime)
            Headless.FrameWithServer(FrameTime);
    }
}
