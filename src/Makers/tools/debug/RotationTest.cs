using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Writes down, whenever something has moved, from which side a figure here would be seen that looks there.</summary>
public sealed class RotationTest : Component
{
    Vector3 targetObjectPos;

    public Transform? Follower { get; set; }

    protected override void OnFrame()
    {
        if (Follower == null || Follower.Position == targetObjectPos)
            return;
        targetObjectPos = Follower.Position;
        float angle = UnitBase.GetAngleToPoint(Transform.Position, targetObjectPos);
        float camera = Camera.Main?.Transform.EulerAngles.Y ?? 0;
        Log.Info($"{(int)angle} degrees: {UnitBase.FaceOf(angle, FACEING_MODEL.FACING_MODEL_FOUR, camera)}");
    }
}
