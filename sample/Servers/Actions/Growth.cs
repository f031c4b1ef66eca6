/*
 * Represents one workable object in a room, whose picture selects the shared rules in GrowthKind.
 * Nature adds it to the room and counts strokes in its Record. When they suffice, Nature either
 * removes it at once or calls Fall and removes it after the kind's delay.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something on the ground that players work on: a tree, a stone, a bush.</summary>
sealed class Growth(string picture, Vector2 place) : FixedThing(place)
{
    /// <summary>
    /// Found by the picture without its trailing number: "fir-12" looks up "fir". A kind missing
    /// from the table throws here, so no object is made.
    /// </summary>
    readonly GrowthKind kind = GrowthKind.Of(picture);
    /// <summary>
    /// Never goes back to false; what grows back is a new Growth.
    /// </summary>
    bool falls;

    public string Picture => picture;

    public GrowthKind Kind => kind;

    /// <summary>None where nobody has worked.</summary>
    public WorkedRecord? Record { get; set; }

    public override IReadOnlyList<Com_Actions> Actions => falls || kind.Action == Com_Actions.Invalid ? [] : [kind.Action];

    protected override string Figure => "things";

    public override float Width => kind.Room / 100f;

    /// <summary>Nobody can do anything with it any more.</summary>
    public void Fall()
    {
        // Set before the message goes out, so that Actions is already empty by then.
        falls = true;
        Play(picture + "-fall");
        Tell(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Number });
    }

    public override void Show(Player viewer, double now) => viewer.Send(ServerMessageID.ServerCreatureAppear, DescribeFor(viewer));

    Server_Creature_Appear DescribeFor(Player viewer)
    {
        // Rounded to whole hundredths: 1.234 becomes 123.
        var (x, z) = ((int)MathF.Round(Place.X * 100), (int)MathF.Round(Place.Y * 100));
        return new Server_Creature_Appear
        {
            X = x,
            Z = z,
            Creature = new Common_Creature
            {
                UserObjId = Number,
                Prefab = kind.Name,
                Build = Figure,
                Bank = Figure,
                Animname = picture,
                PhysicsRange = kind.Room,
                CollidesType = (int)Collision_Type.Obstacles,
                CollidesMask = (int)Collision_Type.Characters,
                Actions = { ActionsFor(viewer) },
                Prop = new Server_Prop
                {
                    ObjId = Number,
                    PropertyInt = { Figures.Value(Property.PropPosX, x), Figures.Value(Property.PropPosZ, z) },
                },
            },
        };
    }
}
