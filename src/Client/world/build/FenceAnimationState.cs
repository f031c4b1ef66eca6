/*
 * Turns the rotation of a fence and the yaw of the camera into one of eight facings, by wrapping
 * their difference into -180 to 179 and looking it up.
 */
namespace Game;

/// <summary>Chooses the animation of a fence for the current view.</summary>
public static class FenceAnimationState
{
    const int Eighth = 45;

    /// <returns>From -180 to 179.</returns>
    public static int ReCalcuRotation(int rotation) => (rotation % 360) switch
    {
        >= 180 and var over => over - 360,
        < -180 and var under => under + 360,
        var fine => fine,
    };

    /// <param name="cameraYaw">In degrees.</param>
    public static ActorFaceEnum GetTargetAnimation(int rotation, float cameraYaw)
    {
        int yaw = Eighth * (int)MathF.Round(cameraYaw / Eighth);
        // Other values than multiples of 45 give FACING_NONE, such as a rotation of 30. With
        // rotation 0 and a camera yaw of 50, yaw becomes 45, and 225 wraps to -135:
        // FACING_UPRIGHT.
        return ReCalcuRotation(rotation - yaw + 270) switch
        {
            -180 => ActorFaceEnum.FACING_UP,
            -135 => ActorFaceEnum.FACING_UPRIGHT,
            -90 => ActorFaceEnum.FACING_RIGHT,
            -45 => ActorFaceEnum.FACING_DOWNRIGHT,
            0 => ActorFaceEnum.FACING_DOWN,
            45 => ActorFaceEnum.FACING_DOWNLEFT,
            90 => ActorFaceEnum.FACING_LEFT,
            135 => ActorFaceEnum.FACING_UPLEFT,
            _ => ActorFaceEnum.FACING_NONE,
        };
    }
}
