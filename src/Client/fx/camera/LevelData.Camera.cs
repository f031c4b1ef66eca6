using System.Numerics;

namespace Game;

public sealed partial class LevelData
{
    /// <summary>A unit that the camera follows instead of the player's, at <see cref="NewTargetPos"/>.</summary>
    public object? CameraNewTarget { get; set; }

    public Vector3 NewTargetPos { get; set; }

    /// <summary>Degrees about the vertical axis with which the camera begins.</summary>
    public int camera_rotation { get; set; } = 45;
}
