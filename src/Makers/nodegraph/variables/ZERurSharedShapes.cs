/*
 * Defines variables for vectors, colours, rectangles, bounds and matrices. SetValue of the base
 * class calls Differs, which most of them answer by packing their floats into Vector4 values and
 * comparing the squared distance with a limit. LuaValue supplies the text for the Lua table. The
 * implicit operators wrap a value in a new variable without calling ValueChanged.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace ZERur;

/// <summary>A value that consists of several floats. Tiny differences don't count as changes.</summary>
public abstract class ZERurSharedShape<T> : ZERurShardVariable<T> where T : struct
{
    /// <summary>About 0.00001 squared.</summary>
    const float MinSquaredDistance = 9.99999944e-11f;

    /// <summary>True if one of them isn't a number. Otherwise, the variable would keep that value forever.</summary>
    protected static bool Differ(Vector4 one, Vector4 other) => !(Vector4.DistanceSquared(one, other) < MinSquaredDistance);
}

public sealed class ZERurSharedVector2 : ZERurSharedShape<Vector2>
{
    public static implicit operator ZERurSharedVector2(Vector2 value) => new() { Value = value };

    /// <summary>
    /// The zeros fill the unused components and add nothing to the distance. A rejected value isn't
    /// stored, so small steps add up against the held one: from 0, a step to 0.000008 is ignored,
    /// but the next one to 0.000016 counts.
    /// </summary>
    protected override bool Differs(Vector2 held, Vector2 given) => Differ(new(held, 0, 0), new(given, 0, 0));

    protected override string LuaValue() => LuaText.Table(Value.X, Value.Y);
}

public sealed class ZERurSharedVector3 : ZERurSharedShape<Vector3>
{
    public static implicit operator ZERurSharedVector3(Vector3 value) => new() { Value = value };

    protected override bool Differs(Vector3 held, Vector3 given) => Differ(new(held, 0), new(given, 0));

    protected override string LuaValue() => LuaText.Table(Value.X, Value.Y, Value.Z);
}

public sealed class ZERurSharedVector4 : ZERurSharedShape<Vector4>
{
    public static implicit operator ZERurSharedVector4(Vector4 value) => new() { Value = value };

    /// <summary>
    /// An infinite component counts as a change even if it stays the same, because infinity minus
    /// infinity is NaN.
    /// </summary>
    protected override bool Differs(Vector4 held, Vector4 given) => Differ(held, given);

    protected override string LuaValue() => LuaText.Table(Value.X, Value.Y, Value.Z, Value.W);
}

public sealed class ZERurSharedColor : ZERurSharedShape<Color>
{
    public static implicit operator ZERurSharedColor(Color value) => new() { Value = value };

    protected override bool Differs(Color held, Color given) => Differ(held.ToVector(), given.ToVector());

    protected override string LuaValue() => LuaText.Table(Value.R, Value.G, Value.B);
}

/// <summary>
/// Compares exactly, because it doesn't derive from ZERurSharedShape.
/// </summary>
public sealed class ZERurSharedRect : ZERurShardVariable<Rect>
{
    public static implicit operator ZERurSharedRect(Rect value) => new() { Value = value };

    /// <summary>
    /// Doubled braces produce single ones in the text. The entries have names here, unlike those of
    /// the vectors.
    /// </summary>
    protected override string LuaValue() => string.Create(System.Globalization.CultureInfo.InvariantCulture,
        $"{{x = {Value.X}, y = {Value.Y}, width = {Value.Width}, height = {Value.Height}}}");
}

public sealed class ZERurSharedBounds : ZERurSharedShape<Bounds>
{
    public static implicit operator ZERurSharedBounds(Bounds value) => new() { Value = value };

    /// <summary>
    /// Centre and half size are checked separately, each against the full limit. Halving makes the
    /// size less sensitive: a change of 0.000015 on one axis counts for the centre but not for the
    /// size.
    /// </summary>
    protected override bool Differs(Bounds held, Bounds given) =>
        Differ(new(held.Center, 0), new(given.Center, 0)) || Differ(new(held.Size / 2, 0), new(given.Size / 2, 0));

    protected override string LuaValue()
    {
        var (center, size) = (Value.Center, Value.Size);
        // Writes the full size, not the half that Differs compares.
        return $"{{ center =  {LuaText.Table(center.X, center.Y, center.Z)}, size = {LuaText.Table(size.X, size.Y, size.Z)}}}";
    }
}

public sealed class ZERurSharedMatrix4x4 : ZERurSharedShape<Matrix4x4>
{
    public static implicit operator ZERurSharedMatrix4x4(Matrix4x4 value) => new() { Value = value };

    protected override bool Differs(Matrix4x4 held, Matrix4x4 given)
    {
        // Each row is compared on its own, so small differences in several rows don't add up to a
        // change.
        for (int i = 0; i < 4; i++)
        {
            if (Differ(held[i], given[i]))
                return true;
        }
        return false;
    }
}
