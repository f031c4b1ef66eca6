using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Which units stand somewhere.</summary>
public partial class UnitManager
{
    /// <summary>Those that nobody carries, in no order.</summary>
    public List<UnitBase> GetUnitListCircleRange(Vector3 center, float radius) =>
        Find((center, radius), static (place, circle) => Vector3.Distance(place, circle.center) <= circle.radius);

    /// <summary>Those in a rectangle on the ground that begins at a place and leads away from it.</summary>
    /// <param name="way">One unit long.</param>
    public List<UnitBase> GetUnitListRectRange(Vector3 start, Vector3 way, float length, float halfWidth) =>
        Find((start, way, length, halfWidth), static (place, area) =>
            IsInRectangle(place, area.start, area.way, area.length, area.halfWidth));

    /// <summary>For scripts: the same, as an attacker sees it.</summary>
    public List<UnitBase> GetUnitListRectRange(Transform attacker, float length, float halfWidth) =>
        GetUnitListRectRange(attacker.Position, attacker.Forward, length, halfWidth);

    /// <summary>The same by another name; they are units, whatever that says.</summary>
    public List<UnitBase> GetObjIdListRectRange(Transform attacker, float length, float halfWidth) =>
        GetUnitListRectRange(attacker, length, halfWidth);

    /// <summary>For scripts: whether a place lies in that rectangle.</summary>
    public bool RectRange(Transform attacker, Vector3 place, float length, float halfWidth) =>
        IsInRectangle(place, attacker.Position, attacker.Forward, length, halfWidth);

    /// <summary>For scripts: the numbers of those that nobody carries.</summary>
    public List<uint> GetObjIdListCircleRange(Vector3 center, float radius) =>
        [.. GetUnitListCircleRange(center, radius).Select(static unit => unit.Data!.UserObjId)];

    /// <summary>The one next to the player, without himself; none while he isn't there.</summary>
    internal UnitBase? FindNearest(Func<UnitBase, bool> holds)
    {
        UnitBase? nearest = null;
        if (UnitBase.IsDestroyed(Self))
            return null;
        foreach (var unit in UnitLst)
        {
            if (unit.Alive && unit != Self && holds(unit) && !(unit.SqrLengthWithHost >= nearest?.SqrLengthWithHost))
                nearest = unit;
        }
        return nearest;
    }

    static bool IsInRectangle(Vector3 place, Vector3 start, Vector3 way, float length, float halfWidth)
    {
        var offset = place - start;
        float ahead = Vector3.Dot(offset, way);
        float aside = Vector3.Dot(offset, new Vector3(way.Z, 0, -way.X));
        return ahead > 0 && ahead <= length && Math.Abs(aside) < halfWidth;
    }

    List<UnitBase> Find<T>(T area, Func<Vector3, T, bool> holds)
    {
        var found = new List<UnitBase>();
        foreach (var unit in UnitLst)
        {
            if (unit is { Alive: true, HasOwner: false } && holds(unit.Skin.Position, area))
                found.Add(unit);
        }
        return found;
    }
}
