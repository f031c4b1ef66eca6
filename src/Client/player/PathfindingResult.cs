namespace Game;

/// <summary>How a walk has ended. The record is the same for each walk of a unit.</summary>
[ForScripts]
public sealed class PathfindingResult
{
    public const int Blocked = 1;
    public const int NoPath = 2;
    public const int TargetGone = 3;
    public const int TargetTooHigh = 4;

    public bool ReachTarget { get; internal set; }

    /// <summary>0: none.</summary>
    public int ErrorCode { get; internal set; }
}
