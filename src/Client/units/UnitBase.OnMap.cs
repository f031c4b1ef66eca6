/*
 * Answers path finding and collision queries from the unit's current data and skin, with neutral
 * values while these are null.
 */
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>A unit as path finding and collisions see it.</summary>
public partial class UnitBase : IMapUnit
{
    string IMapUnit.Prefab => Data?.Prefab ?? "";

    /// <summary>
    /// Also true before Initial has created the skin.
    /// </summary>
    bool IMapUnit.IsDestroyed => !Alive;

    Vector3? IMapUnit.SkinPosition => Skin?.Position;

    float IMapUnit.PhysicsRange => Data?.PhysicsRange ?? 0;

    int IMapUnit.collidersType => Data?.collidersType ?? 0;

    int IMapUnit.collidersMask => Data?.collidersMask ?? 0;

    /// <summary>
    /// Reads the id in the data because LeaveCarried clears Owner but keeps OwnerID.
    /// </summary>
    bool IMapUnit.IsOwned => Data is { OwnerID: not 0 };

    bool IMapUnit.HasAction(Com_Actions action) => Data != null && Data.CanAction(action);

    int IMapUnit.GetProp(ValueType type) => Data?.Prop[type] ?? 0;
}
