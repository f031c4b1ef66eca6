using System.Numerics;
using Engine;

namespace Game;

/// <summary>One move of a unit, from which follows where it is at any time. Times are wall-clock ticks.</summary>
public struct PosSyncPackage
{
    /// <summary>Below that, the server's point is no place to go to.</summary>
    const float Depth = -1;

    public bool InitialFlag;
    public int CurrentMoveType;

    /// <summary>Where the picture stood at the start.</summary>
    public Vector3 Point;

    /// <summary>The server's point.</summary>
    public Vector3 StopPoint;

    /// <summary>In degrees.</summary>
    public float MoveDir_deg;

    /// <summary>The way of a skill or an arc; of length 1 on the ground.</summary>
    public Vector3 DirPoint;

    public float CurrentSpeed;
    public float CurrentSpeedY;

    /// <summary>What bends an arc.</summary>
    public float Current_g;

    /// <summary>From the picture to the server's point; an ordinary move makes up for it within a second.</summary>
    public Vector3 ModifyOffset;

    public long CurrentPackTime;

    /// <summary>When a skill or an arc ends.</summary>
    public long StopTime;

    /// <summary>Ordinary moves go on until the next word of the server.</summary>
    public readonly bool Ends => CurrentMoveType is MOVE_TYPE.SKILL or MOVE_TYPE.PARABOLA;

    /// <summary>For whoever looks for a fault: writes down how two moves of a unit fit together.</summary>
    public static void Diff(int unitId, PosSyncPackage before, PosSyncPackage after)
    {
        float seconds = (after.CurrentPackTime - before.CurrentPackTime) / (float)TimeSpan.TicksPerSecond;
        var expected = before.PlaceAt(after.CurrentPackTime, out _);
        Log.Info($"Unit {unitId}: {seconds} s, {Vector3.Distance(expected, after.Point)} from where it was expected, "
            + $"{Vector3.Distance(expected, after.StopPoint)} from where the server has it\n{before}\n{after}");
    }

    /// <summary>As one that stands.</summary>
    public void Reset() => this = new PosSyncPackage { CurrentMoveType = MOVE_TYPE.STOP };

    public override readonly string ToString() =>
        $"Pack:|CurrentMoveType:{CurrentMoveType}|Point:{Point}|StopPoint:{StopPoint}|CurrentSpeed:{CurrentSpeed}"
        + $"|MoveDirection:{MoveDir_deg}|CurrentTime:{CurrentPackTime} ";

    public readonly Vector3 PlaceAt(long time, out bool complete)
    {
        complete = Ends && time >= StopTime;
        if (complete)
            return StopPoint;
        float t = (time - CurrentPackTime) / (float)TimeSpan.TicksPerSecond;
        float way = CurrentSpeed * t;
        if (CurrentMoveType == MOVE_TYPE.SKILL)
            return Point + way * DirPoint;
        if (CurrentMoveType == MOVE_TYPE.PARABOLA)
            return Point + way * DirPoint + new Vector3(0, CurrentSpeedY * t + Current_g * t * t / 2, 0);
        float angle = float.DegreesToRadians(MoveDir_deg);
        var moved = new Vector3(way * MathF.Cos(angle), CurrentSpeedY * t, -way * MathF.Sin(angle));
        var place = StopPoint.Y + moved.Y < Depth ? Point : Point + moved;
        return place + ModifyOffset * Math.Clamp(t, 0, 1);
    }
}
