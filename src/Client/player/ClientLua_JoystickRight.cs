using System.Numerics;

namespace Tovrin;

/// <summary>The player aims, casts or cancels a skill.</summary>
[ForScripts]
public sealed class ClientLua_JoystickRight
{
    public const int Aiming = 0;
    public const int Cast = 1;
    public const int Cancelled = 2;

    /// <summary>Right is x, up is z. The length is at most 1.</summary>
    public Vector3 Direction { get; set; }

    public int ReleaseState { get; set; }

    public int SkillID { get; set; }
}
