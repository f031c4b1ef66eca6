/*
 * Checks how a unit's rotation becomes one of the named facings, and the angle helpers in
 * UnitBase. The first test needs a running client and reuses the player's unit, changing its model
 * and the camera before each series. The second calls static functions only.
 */
using static Game.ActorFaceEnum;

namespace Game.Tests;

public sealed class FacingTests
{
    [Fact]
    public void Direction_DependsOnRotationCameraAndModel() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Units.Self!;
        Check(FACEING_MODEL.FACING_MODEL_EIGHT, camera: 0, step: 45,
            FACING_RIGHT, FACING_DOWNRIGHT, FACING_DOWN, FACING_DOWNLEFT, FACING_LEFT, FACING_UPLEFT, FACING_UP, FACING_UPRIGHT);
        // Camera rotation is subtracted: 0 becomes -45, which is up-right. The offset also keeps
        // the angles 15 degrees away from the borders of the 60-degree sectors.
        Check(FACEING_MODEL.FACING_MODEL_SIX, camera: 45, step: 30,
            FACING_UPRIGHT, FACING_RIGHT, FACING_RIGHT, FACING_DOWNRIGHT, FACING_DOWNRIGHT, FACING_DOWNLEFT,
            FACING_DOWNLEFT, FACING_LEFT, FACING_LEFT, FACING_UPLEFT, FACING_UPLEFT, FACING_UPRIGHT);
        Check(FACEING_MODEL.FACING_MODEL_FOUR, camera: 0, step: 90, FACING_RIGHT, FACING_DOWN, FACING_LEFT, FACING_UP);
        Check(FACEING_MODEL.FACING_MODEL_TWO, camera: 0, step: 180, FACING_RIGHT, FACING_LEFT);
        Check(FACEING_MODEL.FACING_MODEL_NONE, camera: 0, step: 90, FACING_DOWN, FACING_DOWN);
        Check(FACEING_MODEL.FACING_MODEL_EIGHT, camera: 45, step: 45, FACING_UPRIGHT, FACING_RIGHT);

        void Check(FACEING_MODEL model, float camera, int step, params ActorFaceEnum[] expected)
        {
            unit.Data!.FACEING = model;
            GameApp.Instance.LevelManager!.CameraCtrl!.CameraTargetRotation = camera;
            Assert.Equal(expected, expected.Select((_, i) => unit.SetRotation(i * step)));
        }
    });

    [Fact]
    public void Angles_AreNormalized()
    {
        // Equality is exact, so 6.2832, slightly over a full turn, must become 0. Half a turn
        // wraps to the negative end.
        Assert.Equal([-3.142f, 0, 1, -1], new[] { 3.1415927f, 6.2832f, 1 + MathF.Tau, -1 }.Select(UnitBase.reduceAngle));
        Assert.Equal([0, 90, -90], new[] { (1f, 0f), (0, -1), (0, 1) }.Select(static to =>
            UnitBase.GetAngleToPoint(default, new(to.Item1, 0, to.Item2))));
        Assert.Equal([FACING_UP, FACING_RIGHT, FACING_DOWN, FACING_LEFT],
            new[] { 45f, 46, 190, -90 }.Select(UnitBase.ConvertDiretionClientAngle2Face));
    }
}
