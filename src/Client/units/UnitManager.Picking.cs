using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Which unit the player points at.</summary>
public partial class UnitManager
{
    /// <summary>The nearest one that is seen over a point of the ground. What somebody else carries is that one.</summary>
    public UnitBase? getTouchedObjectByPosition(Vector3 worldPos)
    {
        if (Camera.Main is not { } camera)
            return null;
        var seen = camera.WorldToScreen(worldPos);
        var ray = camera.RayThrough(new Vector2(seen.X, seen.Y));
        UnitBase? touched = null;
        float nearest = float.PositiveInfinity;
        foreach (var unit in UnitLst)
        {
            if (!unit.Alive || unit == Self || !unit.Skin.Show || !IsHit(unit.Skin, ray, out float distance) || distance > nearest
                || !InteractionHelper.CheckInLightArea(unit))
                continue;
            (touched, nearest) = (CarrierOf(unit), distance);
        }
        return touched;
    }

    static bool IsHit(UnitSkinBase skin, Ray ray, out float distance)
    {
        distance = 0;
        if (skin.PrefabRootObj?.Transform is not { } place || skin.WexaAnimRender is not { } picture)
            return false;
        var local = new Ray(place.PointFromWorld(ray.Origin), place.DirectionFromWorld(ray.Direction));
        return picture.mBoundBox.Hit(local, out distance);
    }

    /// <summary>What the player carries himself stays a thing of its own.</summary>
    UnitBase CarrierOf(UnitBase unit)
    {
        while (unit.Owner is { Alive: true } owner && owner != Self)
            unit = owner;
        return unit;
    }
}
