using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Searches for units in an area.</summary>
public partial class UnitManager
{
    /// <summary>The units in a circle, except those that another unit carries.</summary>
    public List<UnitBase> GetUnitListCircleRange(Vector3 center, float radius) =>
        Find((center, radius), static (position, circle) => Vector3.Distance(position, circle.center) <= circle.radius);

    /// <summary>The units in a rectangle on the ground, except those that another unit carries.</summary>
    /// <param name="start">The middle of the rectangle's near side.</param>
    /// <param name="direction">From the near side to the far side, level and with length 1.</param>
    public List<UnitBase> GetUnitListRectRange(Vector3 start, Vector3 direction, float length, float halfWidth) =>
        Find((start, direction, length, halfWidth), static (position, area) => IsInRectangle(
            position - area.start, area.direction, new Vector3(area.direction.Z, 0, -area.direction.X), area.length, area.halfWidth));

    /// <summary>For scripts: the units in a rectangle in front of an attacker.</summary>
    public List<UnitBase> GetUnitListRectRange(Transform attacker, float length, float halfWidth) =>
        Find((attacker, length, halfWidth, units: this), static (position, area) =>
            area.units.RectRange(area.attacker, position, area.length, area.halfWidth));

    /// <summary>For scripts. Despite its name, it returns units, not ids.</summary>
    public List<UnitBase> GetObjIdListRectRange(Transform attacker, float length, float halfWidth) =>
        GetUnitListRectRange(attacker, length, halfWidth);

    /// <summary>For scripts: whether a position is in a rectangle in front of an attacker.</summary>
    public bool RectRange(Transform attacker, Vector3 position, float length, float halfWidth) =>
        IsInRectangle(position - attacker.Position, attacker.Forward, attacker.Right, length, halfWidth);

    /// <summary>For scripts: the ids of the units in a circle.</summary>
    public List<uint> GetObjIdListCircleRange(Vector3 center, float radius) =>
        [.. GetUnitListCircleRange(center, radius).Select(static unit => unit.Data!.UserObjId)];

    /// <summary>The matching unit nearest to the player. Null if there is none, or while the player has no unit.</summary>
    internal UnitBase? FindNearest(Func<UnitBase, bool> matches)
    {
        UnitBase? nearest = null;
        if (UnitBase.IsDestroyed(Self))
            return null;
        foreach (var unit in UnitLst)
        {
            // The first match counts as nearer, because comparisons with null are false.
            if (unit.Alive && unit != Self && matches(unit) && !(unit.SqrLengthWithHost >= nearest?.SqrLengthWithHost))
                nearest = unit;
        }
        return nearest;
    }

    static bool IsInRectangle(Vector3 offset, Vector3 ahead, Vector3 right, float length, float halfWidth) =>
        Vector3.Dot(offset, ahead) is var distance && distance > 0 && distance <= length && Math.Abs(Vector3.Dot(offset, right)) < halfWidth;

    List<UnitBase> Find<T>(T area, Func<Vector3, T, bool> matches)
    {
        var found = new List<UnitBase>();
        foreach (var unit in UnitLst)
        {
            if (unit is { Alive: true, HasOwner: false } && matches(unit.Skin.Position, area))
                found.Add(unit);
        }
        return found;
    }
}
