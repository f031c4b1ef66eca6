using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>What lies on the ground until somebody picks it up: a sack, whatever is in it.</summary>
sealed class Dropped(DroppedRecord record) : FixedThing(new Vector2(record.X, record.Z) / 100)
{
    const string Picture = "sack";

    public DroppedRecord Record => record;

    protected override string Figure => "things";

    public override IReadOnlyList<Com_Actions> Actions { get; } = [Com_Actions.Pickup];

    public override void Show(Player viewer, double now) => viewer.Send(ServerMessageID.ServerCreatureAppear,
        new Server_Creature_Appear
        {
            X = record.X,
            Z = record.Z,
            Creature = new Common_Creature
            {
                UserObjId = Number,
                Prefab = record.What.Kind,
                Name = record.What.Text,
                Build = Figure,
                Bank = Figure,
                Animname = Picture,
                Actions = { ActionsFor(viewer) },
                Prop = new Server_Prop
                {
                    ObjId = Number,
                    PropertyInt = { Figures.Value(Property.PropPosX, record.X), Figures.Value(Property.PropPosZ, record.Z) },
                },
            },
        });
}

/// <summary>As the room keeps it. Places are in hundredths of a step.</summary>
sealed record DroppedRecord(Stack What, int X, int Z, bool IsNew = false);
