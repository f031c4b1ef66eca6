using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The properties of a unit that matter for collisions and buildings.</summary>
public interface IMapUnit
{
    /// <summary>Empty until the unit has its data.</summary>
    string Prefab { get; }

    bool IsDestroyed { get; }

    /// <summary>The visible position. Null if the unit is out of view.</summary>
    Vector3? SkinPosition { get; }

    /// <summary>The collision radius in world units.</summary>
    float PhysicsRange { get; }

    /// <summary>The unit's collision layers: bits of <see cref="MapColliders"/>.</summary>
    int collidersType { get; }

    /// <summary>The layers that the unit blocks.</summary>
    int collidersMask { get; }

    /// <summary>Whether another unit owns and carries it.</summary>
    bool IsOwned { get; }

    bool HasAction(Com_Actions action);

    /// <returns>0 if the property isn't set.</returns>
    int GetProp(ValueType type);
}
