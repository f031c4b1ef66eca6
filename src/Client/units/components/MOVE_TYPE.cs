namespace Game;

/// <summary>The ways in which the server moves a unit.</summary>
[ForScripts]
public static class MOVE_TYPE
{
    public const int NOARMAL = 0;
    public const int TELEPORTING = 1;
    public const int STOP = 2;

    /// <summary>Straight to a point.</summary>
    public const int SKILL = 3;

    /// <summary>In an arc to a point.</summary>
    public const int PARABOLA = 4;
    public const int BULLET = 4;
}
