using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Which unit the player points at.</summary>
public partial class UnitManager
{
    /// <summary>The nearest visible unit over a position on the ground, or that unit's carrier.</summary>
    public UnitBase? getTouchedObjectByPosition(Vector3 worldPos) => FindTouched(worldPos, static _ => true);

    /// <summary>
    /// Prefers units that are drawn under the pointer to those that only surround it, such as a bench with gaps. Units that are faded,
    /// because they cover the player, come last.
    /// </summary>
    /// <param name="matches">Other units are ignored.</param>
    /// <param name="onlyDrawn">Ignore units that only surround the pointer.</param>
    /// <param name="carried">Find carried units, such as players on a bench, instead of what carries them.</param>
    /// <param name="inDarkness">Find units that are too dark to use, instead of all others. Null finds both.</param>
    internal UnitBase? FindTouched(
        Vector3 worldPos, Func<UnitBase, bool> matches, bool onlyDrawn = false, bool carried = false, bool? inDarkness = false)
    {
        if (RayTo(worldPos) is not { } ray)
            return null;
        UnitBase? touched = null;
        var best = (IsFaded: true, Surrounds: true, Distance: float.PositiveInfinity);
        foreach (var unit in UnitLst)
        {
            if (!IsUnder(unit, ray, out float distance) || InteractionHelper.CheckInLightArea(unit) == inDarkness
                || (carried ? unit : CarrierOf(unit)) is not { } candidate || !matches(candidate))
                continue;
            var found = (IsFaded: objectsCulled.Contains(unit), Surrounds: !unit.Skin!.WexaAnimRender!.IsDrawnAt(ray), distance);
            if (!(onlyDrawn && found.Surrounds) && found.CompareTo(best) <= 0)
                (touched, best) = (candidate, found);
        }
        return touched;
    }

    public UnitBase? getTouchedObjectByPosition(float x, float y, float z) => getTouchedObjectByPosition(new Vector3(x, y, z));

    /// <summary>All visible units over a position. Contains a carrier once for each carried unit.</summary>
    public List<UnitBase> getTouchedObjectLstByPosition(Vector3 worldPos) => RayTo(worldPos) is { } ray
        ? [.. UnitLst.Where(unit => IsUnder(unit, ray, out _) && InteractionHelper.CheckInLightArea(unit)).Select(CarrierOf)]
        : [];

    /// <summary>The area of a unit on the screen, in pixels from the bottom left.</summary>
    public Rect GetUnitBaseTouchedRect(UnitBase unit)
    {
        if (!unit.Alive || Camera.Main is not { Transform: var view } camera
            || DBManager.Getinstance().GetResprefabradiusList().GetEntity(unit.Data.Prefab) is not { SelectRange: var radius })
            return default;
        var corner = (view.Right + view.Up) * radius;
        var from = camera.WorldToScreen(unit.Skin.Position - corner);
        var to = camera.WorldToScreen(unit.Skin.Position + corner);
        return new Rect(from.X, from.Y, to.X - from.X, to.Y - from.Y);
    }

    /// <summary>For scripts: an empty record, whatever the action.</summary>
    public PathfindingTargetInfo getInteractiveTarget(game_action_type action) => new();

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void RefreshDebugRect(Texture texture) { }

    static Ray? RayTo(Vector3 worldPos)
    {
        if (Camera.Main is not { } camera)
            return null;
        var screenPosition = camera.WorldToScreen(worldPos);
        return camera.RayThrough(new Vector2(screenPosition.X, screenPosition.Y));
    }

    /// <summary>Whether the ray hits a unit, even in the dark. Never true for the player's own unit.</summary>
    bool IsUnder(UnitBase unit, Ray ray, out float distance)
    {
        distance = 0;
        if (!unit.Alive || unit == Self || !unit.Skin.Show
            || unit.Skin is not { PrefabRootObj.Transform: { } transform, WexaAnimRender: { } picture })
            return false;
        var local = new Ray(transform.PointFromWorld(ray.Origin), transform.DirectionFromWorld(ray.Direction));
        return picture.mBoundBox.Hit(local, out distance);
    }

    /// <summary>The unit that carries this one, or the unit itself. Units that the local player carries count as themselves.</summary>
    UnitBase CarrierOf(UnitBase unit)
    {
        while (unit.Owner is { Alive: true } owner && owner != Self)
            unit = owner;
        return unit;
    }
}
