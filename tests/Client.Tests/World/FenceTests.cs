/*
 * Checks that a fence's picture shows the side that results from both its own rotation and the
 * camera's.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game.Tests;

public sealed class FenceTests
{
    [Fact]
    public void Fence_TurnsWithTheCamera() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var camera = new SceneObject("Main Camera").Add<Camera>().Transform;
        var fence = new SceneObject("fence");
        var picture = fence.Add<JAnimRender>();
        fence.Add<FenceAnim>().UpdateRotation(90);
        Assert.Equal(ActorFaceEnum.FACING_DOWN, picture.PlayFace);
        camera.EulerAngles = new Vector3(40, 90, 0);
        // The new camera angle only reaches the picture in the next step of the game loop.
        GameLoop.Step();
        Assert.Equal(ActorFaceEnum.FACING_RIGHT, picture.PlayFace);
    });
}
