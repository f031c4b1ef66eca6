/*
 * Tells listeners the target angle, in degrees, whenever CameraCtrl's CameraTargetRotation is set.
 */
namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<float> LevelMsg_CameraTargetRotation = new(GameMessage.LevelMsg_CameraTargetRotation);
}
