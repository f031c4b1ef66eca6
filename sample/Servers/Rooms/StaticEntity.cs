using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>An entity that never moves.</summary>
public abstract class StaticEntity(Vector2 position) : Entity
{
    public Vector2 Position => position;

    /// <summary>Whether it prevents players from building on its spot.</summary>
    public virtual bool BlocksBuilding => true;

    public sealed override Vector2 PositionAt(double now) => position;

    public sealed override void Show(Player viewer, double now)
    {
        var (x, z) = ((int)MathF.Round(position.X * 100), (int)MathF.Round(position.Y * 100));
        var creature = new Common_Creature
        {
            UserObjId = Id,
            Build = Figure,
            Bank = Figure,
            Actions = { ActionsFor(viewer) },
            Prop = new Server_Prop
            {
                ObjId = Id,
                PropertyInt = { CharacterAppearance.Value(Property.PropPosX, x), CharacterAppearance.Value(Property.PropPosZ, z) },
            },
        };
        Describe(creature);
        if (!IsSolidFor(viewer))
            creature.CollidesMask = 0;
        viewer.Send(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { X = x, Z = z, Creature = creature });
    }

    /// <summary>Whether it blocks this player's way, provided that it is solid at all.</summary>
    protected virtual bool IsSolidFor(Player player) => true;

    /// <summary>Adds what clients need besides the position and the actions.</summary>
    protected abstract void Describe(Common_Creature creature);
}
