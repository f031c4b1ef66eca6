using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>A stone or post at the edge of a plot of soil. It comes and goes with the plot.</summary>
sealed class Edging(Structure plot, EdgingPart part) : FixedThing(plot.Place + Turned(part, plot.Record.Turn))
{
    public override bool IsInTheWay => false;

    protected override string Figure => part.Is;

    public override void Show(Player viewer, double now) => viewer.Send(ServerMessageID.ServerCreatureAppear,
        new Server_Creature_Appear
        {
            X = (int)(Place.X * 100),
            Z = (int)(Place.Y * 100),
            Creature = new Common_Creature
            {
                UserObjId = Number,
                Prefab = Figure,
                Build = Figure,
                Bank = Figure,
                AssetsAnim = { Figure },
                Animname = part.Plays,
                CollidesType = Structure.Passable,
                Prop = new Server_Prop
                {
                    ObjId = Number,
                    PropertyInt =
                    {
                        Figures.Value(Property.PropPosX, (int)(Place.X * 100)), Figures.Value(Property.PropPosZ, (int)(Place.Y * 100)),
                    },
                },
            },
        });

    static Vector2 Turned(EdgingPart part, int turn)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(turn));
        return new Vector2(part.X * cosine + part.Y * sine, part.Y * cosine - part.X * sine);
    }
}

/// <param name="Is">The client's figure.</param>
/// <param name="Plays">What it plays.</param>
/// <param name="X">From the middle of a plot that isn't turned.</param>
sealed record EdgingPart(string Is, string Plays, float X, float Y);
