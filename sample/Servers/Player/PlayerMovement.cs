using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players walk, and see each other do so.</summary>
sealed class PlayerMovement : RoomSystem
{
    /// <summary>In hundredths of a step a second.</summary>
    const int Speed = 600;

    const int Walks = 0;
    const int Jumps = 1;
    const int Stops = 2;
    const int GoesTo = 3;

    /// <summary>Seconds that a word may come late: those after it seem to come too soon.</summary>
    const double MaxDelay = 6;

    /// <summary>So much of a walk is lost at most when the server doesn't end in order.</summary>
    const double SecondsBetweenSaves = 1;

    /// <summary>Between two who arrive at the same place.</summary>
    const float PlayerDistance = 1.3f;

    /// <summary>To the right, as all see it.</summary>
    const int Right = 45;

    /// <summary>So far behind a house it still hides people.</summary>
    const float HiddenDistance = 4;

    /// <summary>Seconds that a client takes at most to make the room around its player.</summary>
    const double MaxArrivalTime = 60;

    readonly Room room;

    /// <summary>Where those will stand who are on the way, and when they set out.</summary>
    readonly Dictionary<ulong, (Vector2 Place, double Time)> arrivals = [];

    double unsaved;

    public PlayerMovement(Room room)
    {
        this.room = room;
        room.On(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser, Move);
    }

    /// <summary>Who arrives stands where he can walk, whatever the land has become.</summary>
    public override void Prepare(Player player)
    {
        var last = new Vector2(player.Role.X, player.Role.Z) / 100;
        var place = FindFreePlace(player, last);
        arrivals[player.Role.Card.RoleId] = (place, room.UnixTime);
        if (place == last)
            return;
        player.Role.SetPosition(place);
        player.StopAtSavedPosition();
    }

    /// <summary>The nearest place for somebody: beside those who are there, not in them, and before what was built there since.</summary>
    public Vector2 FindFreePlace(Player player, Vector2 near)
    {
        const int around = 8;
        // To the right, and the next one across: who stands behind somebody doesn't see himself.
        const int across = 225;
        ulong role = player.Role.Card.RoleId;
        var wanted = new WalkablePlace(room, role).Nearest(near);
        var place = wanted;
        var taken = room.Players.Where(other => other != player).Select(other => other.PositionAt(room.Now))
            .Concat(arrivals.Where(other => other.Key != role && room.UnixTime - other.Value.Time < MaxArrivalTime)
                .Select(other => other.Value.Place))
            .ToArray();
        var built = room.Entities.OfType<Structure>().ToArray();
        for (int i = 0; i < 3 * around && !IsFree(place); i++)
            place = wanted + Walk.Direction(Right + i * across) * PlayerDistance * (1 + i / around);
        return IsFree(place) ? place : wanted;

        bool IsFree(Vector2 at) => taken.All(other => Vector2.Distance(other, at) >= PlayerDistance * 0.9f)
            && built.All(structure => Vector2.Distance(structure.Position, at) >= structure.Radius * 0.8f && !IsBehind(structure, at))
            && (at == wanted || room.Contains(at) && room.Terrain?.Value.IsOpen(wanted, at, room: 0) != false);
    }

    /// <summary>Of all that is built, only houses are so high.</summary>
    static bool IsBehind(Structure structure, Vector2 place)
    {
        var way = place - structure.Position;
        return structure.Kind.Actions.Contains(Com_Actions.Switchworld)
            && Vector2.Dot(way, Walk.Direction(Right - 90)) is > 0 and < HiddenDistance
            && Math.Abs(Vector2.Dot(way, Walk.Direction(Right))) < structure.Radius;
    }

    public override void Enter(Player player) => arrivals.Remove(player.Role.Card.RoleId);

    public override void Describe(Player player, Common_Creature figure) => figure.Prop.PropertyInt.AddRange(
    [
        CharacterAppearance.Value(Property.PropPosX, player.Role.X),
        CharacterAppearance.Value(Property.PropPosZ, player.Role.Z),
        CharacterAppearance.Value(Property.PropRotation, player.Walk.Heading),
        CharacterAppearance.Value(Property.PropSpeed, Speed),
    ]);

    public override void Leave(Player player) => UpdatePosition(player);

    public override void Tick(double seconds)
    {
        unsaved += seconds;
        if (unsaved < SecondsBetweenSaves)
            return;
        unsaved = 0;
        room.ForEach(room.Players.Where(player => player.Walk.Speed > 0), player =>
        {
            UpdatePosition(player);
            player.Save();
        });
    }

    /// <summary>Where somebody has come to rest is kept at once.</summary>
    void Move(Player player, Client_Role_Move move)
    {
        var place = new Vector2(move.X, move.Z) / 100;
        double arrival = Math.Max(player.EarliestArrival, room.Now - MaxDelay)
            + Vector2.Distance(player.Walk.Start, place) * 100 / Speed;
        if (!room.Contains(place) || arrival > room.Now)
        {
            Console.Error.WriteLine($"{player.Role.Card.Name} can't be at {move.X}, {move.Z}, and is sent back");
            player.Walk = new Walk(new Vector2(player.Role.X, player.Role.Z) / 100, room.Now, player.Walk.Heading, Speed: 0);
            BroadcastMovement(player, Stops);
            player.Send(ServerMessageID.ServerPosSync, Describe(player, Jumps));
            return;
        }
        player.EarliestArrival = arrival;
        (player.Role.X, player.Role.Z) = (move.X, move.Z);
        player.Walk = new Walk(place, room.Now, move.Direction / 100 % 360, move.IsIdle ? 0 : Speed);
        BroadcastMovement(player, move.IsIdle ? Stops : Walks);
        if (!move.IsIdle)
            return;

        // Others have walked it on until they heard this.
        BroadcastMovement(player, GoesTo);
        player.Save();
    }

    /// <summary>Where somebody has got to since the last word.</summary>
    void UpdatePosition(Player player)
    {
        var place = player.PositionAt(room.Now);
        if (room.Contains(place) && room.Terrain?.Value.IsOpen(player.Walk.Start, place, room: 0) != false)
            (player.Role.X, player.Role.Z) = ((int)MathF.Round(place.X * 100), (int)MathF.Round(place.Y * 100));
    }

    static void BroadcastMovement(Player player, int type) => player.BroadcastToOthers(ServerMessageID.ServerPosSync, Describe(player, type));

    static Server_Pos_Sync Describe(Player player, int type) => new()
    {
        ObjId = player.Id,
        X = player.Role.X,
        Z = player.Role.Z,
        Direction = player.Walk.Heading,
        Speed = Speed,
        Type = type,
    };
}
