using System.Numerics;

namespace Servers;

/// <summary>Something that never moves.</summary>
public abstract class FixedThing(Vector2 place) : Thing
{
    public Vector2 Place => place;

    /// <summary>Nothing else can be built where it is.</summary>
    public virtual bool IsInTheWay => true;

    public sealed override Vector2 PlaceAt(double now) => place;
}
