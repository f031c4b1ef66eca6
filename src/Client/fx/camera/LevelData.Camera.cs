using System.Numerics;

namespace Game;

public sealed partial class LevelData
{
    /// <summary>The unit that the camera shows instead of the player, at <see cref="NewTargetPos"/>.</summary>
    public object? CameraNewTarget
    {
        get;
        set
        {
            field = value;
            if (value == null)
                NewTargetPos = Vector3.Zero;
        }
    }

    public Vector3 NewTargetPos { get; set; }

    /// <summary>The initial direction of the camera, in degrees.</summary>
    public int camera_rotation { get; set; } = 45;
}
