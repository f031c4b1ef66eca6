using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players walk, and see each other do so.</summary>
sealed class Walking : Subject
{
    /// <summary>In hundredths of a step a second.</summary>
    const int Speed = 600;

    const int Walks = 0;
    const int Jumps = 1;
    const int Stops = 2;
    const int GoesTo = 3;

    readonly Room room;

    public Walking(Room room)
    {
        this.room = room;
        room.On(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser, Move);
    }

    public override void Describe(Player player, Common_Creature figure) => figure.Prop.PropertyInt.AddRange(
    [
        Figures.Value(Property.PropPosX, player.Role.X),
        Figures.Value(Property.PropPosZ, player.Role.Z),
        Figures.Value(Property.PropRotation, player.Walk.Turn),
        Figures.Value(Property.PropSpeed, Speed),
    ]);

    /// <summary>Where somebody has come to rest is kept at once: the server might not end in order.</summary>
    void Move(Player player, Client_Role_Move move)
    {
        if (!room.Holds(new Vector2(move.X, move.Z) / 100))
        {
            Console.Error.WriteLine($"{player.Role.Card.Name} can't be at {move.X}, {move.Z}, and is sent back");
            player.Send(ServerMessageID.ServerPosSync, Describe(player, Jumps));
            return;
        }
        (player.Role.X, player.Role.Z) = (move.X, move.Z);
        player.Walk = new Walk(new Vector2(move.X, move.Z) / 100, room.Now, move.Direction / 100, move.IsIdle ? 0 : Speed);
        Tell(player, move.IsIdle ? Stops : Walks);
        if (!move.IsIdle)
            return;

        // Others have walked it on until they heard this.
        Tell(player, GoesTo);
        player.Save();
    }

    static void Tell(Player player, int type) => player.Tell(ServerMessageID.ServerPosSync, Describe(player, type));

    static Server_Pos_Sync Describe(Player player, int type) => new()
    {
        ObjId = player.Number,
        X = player.Role.X,
        Z = player.Role.Z,
        Direction = player.Walk.Turn,
        Speed = Speed,
        Type = type,
    };
}
