/*
 * Puts an item for sale into a room and shows it to clients with its price and the action for
 * buying it, all derived from the stored record and the market rules.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something that lies in a room for sale.</summary>
sealed class Ware(WareRecord record) : FixedThing(new Vector2(record.X, record.Z) / 100)
{
    public WareRecord Record => record;

    /// <summary>
    /// Looked up at each use, so the record needs no price. A good that is missing from the rules
    /// throws.
    /// </summary>
    public int Price => MarketRules.Instance.Wares[record.Good];

    public override IReadOnlyList<Com_Actions> Actions { get; } = [Com_Actions.Buy];

    protected override string Figure => "things";

    /// <summary>
    /// Clients get the stored hundredths as they are, while the base class got steps: an X of 250
    /// is 2.5 steps. The time isn't needed, as the place is fixed.
    /// </summary>
    public override void Show(Player viewer, double now) => viewer.Send(ServerMessageID.ServerCreatureAppear,
        new Server_Creature_Appear
        {
            X = record.X,
            Z = record.Z,
            Creature = new Common_Creature
            {
                UserObjId = Number,
                Prefab = record.Good,
                Name = "goods." + record.Good,
                Build = Figure,
                Bank = Figure,
                Animname = "sack",
                Actions = { ActionsFor(viewer) },
                Prop = new Server_Prop
                {
                    ObjId = Number,
                    PropertyInt =
                    {
                        Figures.Value(Property.PropPosX, record.X), Figures.Value(Property.PropPosZ, record.Z),
                        Figures.Value(Property.PropRlshopPrice, Price),
                    },
                },
            },
        });
}

/// <summary>As the room keeps it. Places are in hundredths of a step.</summary>
sealed record WareRecord(string Good, int X, int Z);
