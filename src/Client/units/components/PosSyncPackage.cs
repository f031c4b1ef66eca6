using System.Numerics;
using Engine;

namespace Game;

/// <summary>A movement of a unit, from which its position at any time can be calculated. Times are in ticks.</summary>
public struct PosSyncPackage
{
    /// <summary>If a movement leads lower than this, the figure stays where the movement started.</summary>
    const float LowestHeight = -1;

    /// <summary>Whether the movement has started and not ended yet.</summary>
    public bool InitialFlag;
    public int CurrentMoveType;

    /// <summary>The position of the figure when the movement started.</summary>
    public Vector3 Point;

    /// <summary>The position that the server sent. A skill or an arc ends there.</summary>
    public Vector3 StopPoint;

    /// <summary>In degrees.</summary>
    public float MoveDir_deg;

    /// <summary>The direction of a skill, or the horizontal direction of an arc. Its length is 1.</summary>
    public Vector3 DirPoint;

    public float CurrentSpeed;
    public float CurrentSpeedY;

    /// <summary>The vertical acceleration in an arc.</summary>
    public float Current_g;

    /// <summary>The server's position relative to the figure's. Ordinary movements correct it within a second.</summary>
    public Vector3 ModifyOffset;

    /// <summary>When the movement started.</summary>
    public long CurrentPackTime;

    /// <summary>When the movement ends. An ordinary one has no end until something is in its way.</summary>
    public long StopTime;

    /// <summary>Ordinary movements continue until the server sends the next message.</summary>
    public readonly bool Ends => CurrentMoveType is MOVE_TYPE.SKILL or MOVE_TYPE.PARABOLA;

    /// <summary>For debugging: logs how well two successive movements of a unit fit together.</summary>
    public static void Diff(int unitId, PosSyncPackage before, PosSyncPackage after)
    {
        float seconds = (after.CurrentPackTime - before.CurrentPackTime) / (float)TimeSpan.TicksPerSecond;
        var expected = before.PositionAt(after.CurrentPackTime, out _);
        Log.Info($"Unit {unitId}: {seconds} s, {Vector3.Distance(expected, after.Point)} from its expected position, "
            + $"{Vector3.Distance(expected, after.StopPoint)} from its position on the server\n{before}\n{after}");
    }

    public void Reset() => this = new PosSyncPackage { CurrentMoveType = MOVE_TYPE.STOP };

    public override readonly string ToString() =>
        $"Pack:|CurrentMoveType:{CurrentMoveType}|Point:{Point}|StopPoint:{StopPoint}|CurrentSpeed:{CurrentSpeed}"
        + $"|MoveDirection:{MoveDir_deg}|CurrentTime:{CurrentPackTime} ";

    public readonly Vector3 PositionAt(long time, out bool complete)
    {
        complete = Ends && time >= StopTime;
        if (complete)
            return StopPoint;
        float t = (time - CurrentPackTime) / (float)TimeSpan.TicksPerSecond;
        float distance = CurrentSpeed * t;
        if (CurrentMoveType == MOVE_TYPE.SKILL)
            return Point + distance * DirPoint;
        if (CurrentMoveType == MOVE_TYPE.PARABOLA)
            return Point + distance * DirPoint + new Vector3(0, CurrentSpeedY * t + Current_g * t * t / 2, 0);
        var moved = StepAt(time);
        var position = StopPoint.Y + moved.Y < LowestHeight ? Point : Point + moved;
        return position + ModifyOffset * Math.Clamp(t, 0, 1);
    }

    /// <summary>How far an ordinary movement leads.</summary>
    public readonly Vector3 StepAt(long time)
    {
        float t = (Math.Min(time, StopTime) - CurrentPackTime) / (float)TimeSpan.TicksPerSecond;
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(MoveDir_deg));
        return new Vector3(CurrentSpeed * t * cos, CurrentSpeedY * t, -CurrentSpeed * t * sin);
    }
}
