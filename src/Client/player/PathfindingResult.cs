namespace Game;

/// <summary>How a walk has ended. Each unit reuses its record.</summary>
[ForScripts]
public sealed class PathfindingResult
{
    public const int Blocked = 1;
    public const int NoPath = 2;
    public const int TargetGone = 3;
    public const int TargetTooHigh = 4;

    public bool ReachTarget { get; internal set; }

    /// <summary>0 if there is none.</summary>
    public int ErrorCode { get; internal set; }
}
