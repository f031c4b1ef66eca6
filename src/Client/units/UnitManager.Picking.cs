using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Which unit the player points at.</summary>
public partial class UnitManager
{
    /// <summary>The points of a circle around the pointer. In pixels.</summary>
    static readonly Vector2[] aroundPointer =
        [new(-4, 0), new(-3, -3), new(0, -4), new(3, -3), new(4, 0), new(3, 3), new(0, 4), new(-3, 3)];

    /// <summary>The nearest unit whose bounding box covers a position, or that unit's carrier. Ignores units in the dark.</summary>
    /// <remarks>The box is larger than what players see. Use <see cref="GetSeen"/> for what they point at.</remarks>
    public UnitBase? getTouchedObjectByPosition(Vector3 worldPos) =>
        Touched(worldPos).OrderByDescending(static touched => touched.Distance).LastOrDefault().Unit;

    public UnitBase? getTouchedObjectByPosition(float x, float y, float z) => getTouchedObjectByPosition(new Vector3(x, y, z));

    /// <summary>All units whose bounding boxes cover a position. Contains a carrier once for each carried unit.</summary>
    public List<UnitBase> getTouchedObjectLstByPosition(Vector3 worldPos) => [.. Touched(worldPos).Select(static touched => touched.Unit)];

    /// <summary>
    /// What players point at: the unit that is drawn at a position, or else right beside it, even in the dark. Things that are faded, because
    /// they cover the player, are see-through: they only count where they stand on the ground. Other players and animals always count.
    /// </summary>
    /// <param name="matches">Other units are ignored. Null matches all.</param>
    public UnitBase? GetSeen(Vector3 worldPos, Func<UnitBase, bool>? matches = null)
    {
        // Such as a trunk, but not the leaves above it.
        const float HeightOnGround = 1;

        // Of several things beside the pointer, players mean the one in front.
        return SeenAt(Vector2.Zero) ?? aroundPointer.Select(SeenAt).OfType<UnitBase>().MinBy(static unit => unit.GetCameraPosition().Z);

        UnitBase? SeenAt(Vector2 offset)
        {
            if (RayTo(worldPos, offset) is not { } ray)
                return null;
            UnitBase? seen = null;
            float nearest = float.PositiveInfinity;
            foreach (var unit in UnitLst)
            {
                if (IsUnder(unit, ray, out _) && matches?.Invoke(unit) != false
                    && unit.Skin!.WexaAnimRender!.IsDrawnAt(ray, out float distance) && distance <= nearest
                    && (!objectsCulled.Contains(unit) || unit.IsPlayer || unit.Data!.CanAction(Com_Actions.Attack)
                        || ray.At(distance).Y < unit.Skin.Position.Y + HeightOnGround))
                    (seen, nearest) = (unit, distance);
            }
            return seen;
        }
    }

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

    IEnumerable<(UnitBase Unit, float Distance)> Touched(Vector3 worldPos)
    {
        if (RayTo(worldPos, Vector2.Zero) is not { } ray)
            yield break;
        foreach (var unit in UnitLst)
        {
            if (IsUnder(unit, ray, out float distance) && InteractionHelper.CheckInLightArea(unit))
                yield return (CarrierOf(unit), distance);
        }
    }

    /// <param name="offset">Moves the ray on the screen, in pixels.</param>
    static Ray? RayTo(Vector3 worldPos, Vector2 offset)
    {
        if (Camera.Main is not { } camera)
            return null;
        var screenPosition = camera.WorldToScreen(worldPos);
        return camera.RayThrough(new Vector2(screenPosition.X, screenPosition.Y) + offset);
    }

    /// <summary>Whether the ray hits a unit's bounding box. Never true for the player's own unit.</summary>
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
    internal UnitBase CarrierOf(UnitBase unit)
    {
        while (unit.Owner is { Alive: true } owner && owner != Self)
            unit = owner;
        return unit;
    }
}
