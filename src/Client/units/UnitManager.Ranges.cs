using System.Numerics;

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
        {
            var offset = place - area.start;
            float ahead = Vector3.Dot(offset, area.way);
            float aside = Vector3.Dot(offset, new Vector3(area.way.Z, 0, -area.way.X));
            return ahead > 0 && ahead <= area.length && Math.Abs(aside) < area.halfWidth;
        });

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
