namespace Game;

/// <summary>The ways in which the server moves units.</summary>
[ForScripts]
public static class MOVE_TYPE
{
    /// <summary>Normal movement, such as walking.</summary>
    public const int NOARMAL = 0;

    public const int TELEPORTING = 1;
    public const int STOP = 2;

    /// <summary>In a straight line to a position.</summary>
    public const int SKILL = 3;

    /// <summary>In an arc to a position.</summary>
    public const int PARABOLA = 4;
    public const int BULLET = 4;
}
