/*
 * Gives numeric variables their operators. Each operator reads both values, computes a result and
 * wraps it with Create, so the operands stay unchanged. Division, remainder and equality go
 * through virtual methods of the left operand, which subclasses replace to handle special cases.
 */
using System.Numerics;

namespace ZERur;

/// <summary>A number with arithmetic operators. Each result is a new variable.</summary>
public abstract class ZERurSharedNumber<TSelf, T> : ZERurShardVariable<T>
    where TSelf : ZERurSharedNumber<TSelf, T>, new()
    where T : struct, INumber<T>
{
    /// <summary>
    /// Integers wrap around instead of throwing: for int, 2147483647 + 1 gives -2147483648. The
    /// right operand has the concrete type, so a plain number there is converted by that type's
    /// implicit operator.
    /// </summary>
    public static TSelf operator +(ZERurSharedNumber<TSelf, T> left, TSelf right) => Create(unchecked(left.Value + right.Value));

    public static TSelf operator -(ZERurSharedNumber<TSelf, T> left, TSelf right) => Create(unchecked(left.Value - right.Value));

    public static TSelf operator *(ZERurSharedNumber<TSelf, T> left, TSelf right) => Create(unchecked(left.Value * right.Value));

    public static TSelf operator /(ZERurSharedNumber<TSelf, T> left, TSelf right) => Create(left.Quotient(left.Value, right.Value));

    public static TSelf operator %(ZERurSharedNumber<TSelf, T> left, TSelf right) => Create(left.Remainder(left.Value, right.Value));

    /// <summary>
    /// Two nulls are equal, and a single null equals nothing. The null checks must come before the
    /// values are read.
    /// </summary>
    public static bool operator ==(ZERurSharedNumber<TSelf, T>? left, TSelf? right) =>
        ReferenceEquals(left, right) || left is not null && right is not null && left.AreEqual(left.Value, right.Value);

    public static bool operator !=(ZERurSharedNumber<TSelf, T>? left, TSelf? right) => !(left == right);

    /// <summary>
    /// Compares instances, unlike ==: two variables that both hold 5 are == but not Equal, so
    /// collections that use Equals keep them apart.
    /// </summary>
    public override bool Equals(object? obj) => ReferenceEquals(this, obj);

    public override int GetHashCode() => base.GetHashCode();

    protected static TSelf Create(T value) => new() { Value = value };

    protected virtual T Quotient(T left, T right) => left / right;

    protected virtual T Remainder(T left, T right) => left % right;

    protected virtual bool AreEqual(T left, T right) => left == right;
}

/// <summary>
/// An integer. Division by zero and overflows return a result instead of an exception, so that graphs can't crash the game.
/// </summary>
public abstract class ZERurSharedWhole<TSelf, T> : ZERurSharedNumber<TSelf, T>
    where TSelf : ZERurSharedWhole<TSelf, T>, new()
    where T : struct, IBinaryInteger<T>
{
    /// <summary>
    /// The smallest integer divided by -1 would throw, because its positive counterpart doesn't
    /// fit. The unchecked negation returns the smallest integer itself.
    /// </summary>
    protected override T Quotient(T left, T right) =>
        right == T.Zero ? T.Zero : right == -T.One ? unchecked(-left) : left / right;

    /// <summary>
    /// Matches Quotient: 7 / 0 gives 0 and 7 % 0 gives 7, so quotient times divisor plus remainder
    /// is still 7.
    /// </summary>
    protected override T Remainder(T left, T right) =>
        right == T.Zero ? left : right == -T.One ? T.Zero : left % right;
}
