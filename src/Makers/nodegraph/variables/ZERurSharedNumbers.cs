/*
 * Defines the concrete number variables, whose implicit operators wrap plain numbers in new
 * instances. The integers share the guarded division of ZERurSharedWhole.
 */
namespace ZERur;

public sealed class ZERurSharedInt : ZERurSharedWhole<ZERurSharedInt, int>
{
    public static implicit operator ZERurSharedInt(int value) => Create(value);
}

public sealed class ZERurSharedLong : ZERurSharedWhole<ZERurSharedLong, long>
{
    public static implicit operator ZERurSharedLong(long value) => Create(value);
}

/// <summary>
/// The tolerance applies to == only. SetValue compares exactly, so going from 1 to 1.05 is still a
/// change.
/// </summary>
public sealed class ZERurSharedFloat : ZERurSharedNumber<ZERurSharedFloat, float>
{
    public static implicit operator ZERurSharedFloat(float value) => Create(value);

    /// <summary>Small differences don't count.</summary>
    protected override bool AreEqual(float left, float right) => MathF.Abs(left - right) <= 0.1f;
}

/// <summary>
/// Has no arithmetic operators, because it doesn't derive from ZERurSharedNumber.
/// </summary>
public sealed class ZERurSharedDouble : ZERurShardVariable<double>
{
    public static implicit operator ZERurSharedDouble(double value) => new() { Value = value };
}
