using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Logs which way a unit at this position would face to look at a moving object.</summary>
public sealed class RotationTest : Component
{
    Vector3 targetObjectPos;

    /// <summary>The moving object.</summary>
    public Transform? Follower { get; set; }

    /// <summary>Added to the direction, in degrees. 270 is what units use.</summary>
    public int OffSet { get; set; } = 270;

    /// <summary>The camera's last heading, in degrees.</summary>
    public int cameraRot { get; private set; }

    protected override void OnFrame()
    {
        if (Follower == null || Follower.Position == targetObjectPos)
            return;
        targetObjectPos = Follower.Position;
        float angle = UnitBase.GetAngleToPoint(Transform.Position, targetObjectPos);
        cameraRot = (int)(Camera.Main?.Transform.EulerAngles.Y ?? 0);

        // FaceOf already adds 270.
        Log.Info($"{(int)angle} degrees: {UnitBase.FaceOf(angle + OffSet - 270, FACEING_MODEL.FACING_MODEL_FOUR, cameraRot)}");
    }
}
