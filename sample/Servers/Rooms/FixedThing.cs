using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something that never moves.</summary>
public abstract class FixedThing(Vector2 place) : Thing
{
    public Vector2 Place => place;

    /// <summary>Nothing else can be built where it is.</summary>
    public virtual bool IsInTheWay => true;

    public sealed override Vector2 PlaceAt(double now) => place;

    public sealed override void Show(Player viewer, double now)
    {
        var (x, z) = ((int)MathF.Round(place.X * 100), (int)MathF.Round(place.Y * 100));
        var creature = new Common_Creature
        {
            UserObjId = Number,
            Build = Figure,
            Bank = Figure,
            Actions = { ActionsFor(viewer) },
            Prop = new Server_Prop
            {
                ObjId = Number,
                PropertyInt = { Figures.Value(Property.PropPosX, x), Figures.Value(Property.PropPosZ, z) },
            },
        };
        Describe(creature);
        if (!Stops(viewer))
            creature.CollidesMask = 0;
        viewer.Send(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { X = x, Z = z, Creature = creature });
    }

    /// <summary>Whether somebody can't walk through it, if anybody can't.</summary>
    protected virtual bool Stops(Player player) => true;

    /// <summary>Adds what clients need to know besides where it is, and what can be done with it.</summary>
    protected abstract void Describe(Common_Creature creature);
}
