/*
 * Checks how the camera controller follows the player, zooms, turns and shakes, and that a wide
 * window keeps its horizontal field of view. Start builds a controller over test units, whose
 * PlayerAt the tests move. The controller moves only when Update is called, so Step first passes
 * 0.03 seconds of the manual clock and then updates it. LooksAt and AssertShakes turn the camera's
 * transform into values to compare: the point it looks at, and how far a shake displaces it.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class CameraCtrlTests
{
    [Fact]
    public void Camera_LooksFlatterFromNearby() => FreshClient.Run(static () =>
    {
        var (camera, _, _) = Start();
        // Each case is a distance, the expected pitch and the height of the point looked at.
        // Between 10 and 31 the pitch is the distance plus 16, for example 24 + 16 = 40. The
        // distances 99 and 1 must look like the limits 31 and 10.
        foreach (var (distance, pitch, lift) in new[] { (10f, 26f, 0.6f), (24, 40, 0), (31, 47, 0), (99, 47, 0), (1, 26, 0.6f) })
        {
            camera.CameraMove!.CurrentDistance = distance;
            var transform = camera.CameraTransf!;
            Assert.Equal(pitch, transform.EulerAngles.X, 3);
            // The camera itself stays between 10 and 31 units away, so the distance 99 has to be
            // measured as 31 here.
            var target = transform.Position + transform.Forward * Math.Clamp(distance, 10, 31);
            Assert.Equal(lift, target.Y, 3);
        }
        Assert.Equal(1 / 24f, camera.CameraMove!.DistanceScale, 5);
    });

    /// <summary>Stories wait until the camera has exactly the distance that they have set.</summary>
    [Fact]
    public void Zoom_EndsExactlyAtItsTarget() => FreshClient.Run(static () =>
    {
        var (camera, _, _) = Start();
        // Adding 0.1 repeatedly gathers rounding errors, so this also tries distances that aren't
        // round numbers. The comparison has no tolerance.
        for (float distance = CameraMove.MIN_DISTANCE; distance < CameraMove.MAX_DISTANCE; distance += 0.1f)
        {
            camera.CameraMove!.CurrentDistance = distance;
            Assert.Equal(distance, camera.CameraMove.CurrentDistance);
        }
    });

    [Fact]
    public void Camera_FollowsWithALittleLag() => FreshClient.Run(static () =>
    {
        var (camera, units, _) = Start();

        // There is no lag in the first two seconds.
        units.PlayerAt = new Vector3(3, 0, 0);
        Step(camera);
        Assert.Equal(3, LooksAt(camera).X, 3);
        // 70 steps of 0.03 seconds are 2.1 seconds, just more than the time without lag.
        for (int i = 0; i < 70; i++)
            Step(camera);

        // Later, the camera is at most 2 units behind.
        units.PlayerAt = new Vector3(13, 0, 0);
        // No time passes in this frame, so only the limit can pull the camera along: 13 - 2 = 11.
        // With Step, it could already be closer.
        Headless.Frame();
        camera.Update();
        Assert.Equal(11, LooksAt(camera).X, 3);
        for (int i = 0; i < 70; i++)
            Step(camera);
        Assert.Equal(13, LooksAt(camera).X, 2);
    });

    [Fact]
    public void Camera_TurnsZoomsAndShakes() => FreshClient.Run(static () =>
    {
        var (camera, units, level) = Start();
        Assert.Equal(level.camera_rotation, camera.CurRotation);
        Step(camera);
        int turned = units.Turned;
        camera.CameraTargetRotation = 135;
        Step(camera);
        // A single step must neither leave the camera where it was nor finish the turn to 135.
        Assert.InRange(camera.CurRotation, 50, 100);
        Assert.Equal(turned + 1, units.Turned);
        // The target of 20 is below the minimum, so the zoom has to end at 22.
        camera.CameraMove!.ChangeDistance(target: 20, min: 22, max: 31);
        for (int i = 0; i < 60; i++)
            Step(camera);
        Assert.Equal((135, 22), (camera.CurRotation, camera.CameraMove.CurrentDistance));
        // Units are turned only in steps in which the camera's rotation changes, so the count must
        // stand still from now on.
        turned = units.Turned;
        for (int i = 0; i < 60; i++)
            Step(camera);
        Assert.Equal(turned, units.Turned);

        AssertShakes(camera, 0.5f, () => camera.ShakeCamera(time: 0.05f, streng: 0.5f));
    });

    [Fact]
    public void Server_CanShakeTheCamera() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var camera = GameApp.Instance.LevelManager!.CameraCtrl!;
        Step(camera);
        var message = new Server_ShakeCamera_Res { Duration = 40, Speed = 300 };
        AssertShakes(camera, 0.3f, () => UnitStage.Receive(ServerMessageID.ServerShakeCameraRes, message));
    });

    [Fact]
    public void WideWindow_KeepsTheHorizontalFieldOfView() => FreshClient.Run(static () =>
    {
        AssetFolders.Start();
        Screen.Open(new ScriptedWindow(2400, 1080, new NullGpu()));
        var camera = new SceneObject("Main Camera").Add<Camera>();
        // The component is on a different object than the camera, so it has to find the camera by
        // itself.
        new SceneObject("view").Add<VertMinusCameraFOV>();
        Headless.Frame();
        Assert.Equal(49.6f, camera.FieldOfView, 0.1f);

        // The field of view is only adjusted when the size of the window changes.
        camera.FieldOfView = 30;
        Headless.Frame();
        Assert.Equal(30, camera.FieldOfView);
    });

    static (CameraCtrl Camera, TestUnits Units, LevelData Level) Start()
    {
        AssetFolders.Start();
        Dice.Seed(1);
        new SceneObject("Main Camera").Add<Camera>();
        Headless.Frame(0.03);
        var level = new LevelData();
        var units = new TestUnits { PlayerAt = Vector3.Zero };
        return (new CameraCtrl(level, units), units, level);
    }

    /// <summary>The camera shakes for a frame, then returns to its place.</summary>
    static void AssertShakes(CameraCtrl camera, float maxOffset, Action shake)
    {
        var still = camera.CameraTransf!.Position;
        shake();
        Step(camera);
        // The lower limit proves that the camera moved at all. Both shakes must still run after
        // 0.03 seconds, and be over after 0.09.
        Assert.InRange(Vector3.Distance(still, camera.CameraTransf.Position), 0.001f, maxOffset);
        Step(camera);
        Step(camera);
        Assert.Equal(still, camera.CameraTransf.Position);
    }

    static void Step(CameraCtrl camera)
    {
        Headless.Frame(0.03);
        camera.Update();
    }

    static Vector3 LooksAt(CameraCtrl camera)
    {
        var transform = camera.CameraTransf!;
        return transform.Position + transform.Forward * camera.CameraMove!.CurrentDistance;
    }
}
