using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>What the map must know of a unit to let others pass it or build beside it.</summary>
public interface IMapUnit
{
    /// <summary>The name of what it is; empty as long as it has no data.</summary>
    string Prefab { get; }

    bool IsDestroyed { get; }

    /// <summary>Where it is seen; null when it can't be.</summary>
    Vector3? SkinPosition { get; }

    /// <summary>How near others may come, in world units.</summary>
    float PhysicsRange { get; }

    /// <summary>What it is to others: bits of <see cref="MapColliders"/>.</summary>
    int collidersType { get; }

    /// <summary>Whom it stands in the way of.</summary>
    int collidersMask { get; }

    /// <summary>It belongs to another unit, which carries it.</summary>
    bool IsOwned { get; }

    bool HasAction(Com_Actions action);

    /// <returns>0 when it isn't set.</returns>
    int GetProp(ValueType type);
}
