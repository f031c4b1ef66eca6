using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players walk, and see each other walk.</summary>
sealed class PlayerMovement(Room room) : RoomSystem
{
    /// <summary>In hundredths of a unit per second.</summary>
    const int Speed = 600;

    // The types of movement, as clients number them.
    const int Walks = 0;
    const int Jumps = 1;
    const int Stops = 2;
    const int GoesTo = 3;

    /// <summary>How late a position may arrive, in seconds. Delayed positions arrive together, as if the player were too fast.</summary>
    const double MaxDelay = 6;

    /// <summary>How long it may take until a client that was moved back reports its new position, in seconds.</summary>
    const double TimeToCorrect = 1;

    /// <summary>At most this much of a walk is lost when the server crashes.</summary>
    const double SecondsBetweenSaves = 1;

    /// <summary>The distance between players who arrive at the same position.</summary>
    internal const float PlayerDistance = 1.3f;

    /// <summary>The direction to the right on the screen.</summary>
    const int Right = 45;

    // A house hides players who stand behind it, also beside the ground that it covers. Both distances are multiples of its radius.
    const float HiddenBehind = 2.4f;
    const float HiddenBeside = 1.5f;

    /// <summary>How long a client may take to load the room, in seconds.</summary>
    const double MaxArrivalTime = 60;

    /// <summary>Positions reserved for players who are still loading, and since when.</summary>
    readonly Dictionary<ulong, (Vector2 Position, double Time)> arrivals = [];

    readonly IntervalTimer saveTimer = new(SecondsBetweenSaves);

    public override void Start()
    {
        room.On(ClientMessageID.ClientRoleMove, Client_Role_Move.Parser, Move);
    }

    /// <summary>The map or the home may have changed since the player was here.</summary>
    public override void Prepare(Player player)
    {
        var savedPosition = new Vector2(player.Role.X, player.Role.Z) / 100;
        var position = FindFreePlace(player, savedPosition);
        arrivals[player.RoleId] = (position, room.UnixTime);
        if (position == savedPosition)
            return;
        player.Role.SetPosition(position);
        player.StopAtSavedPosition();
    }

    /// <summary>Finds room for a player: near a position, but not inside other players or structures, nor hidden behind a house.</summary>
    public Vector2 FindFreePlace(Player player, Vector2 near)
    {
        const int positionsPerRing = 8;
        // Starts at the right and tries nearly opposite directions in turn. Players who stand behind each other are hard to see.
        const int angleStep = 225;
        ulong role = player.RoleId;
        var target = NearestLand(near);
        var position = target;
        var occupied = room.Players.Where(other => other != player).Select(other => other.PositionAt(room.Now))
            .Concat(arrivals.Where(other => other.Key != role && room.UnixTime - other.Value.Time < MaxArrivalTime)
                .Select(other => other.Value.Position))
            .ToArray();
        var structures = room.Entities.OfType<Structure>().ToArray();
        for (int i = 0; i < 3 * positionsPerRing && !IsFree(position); i++)
            position = target + Walk.Direction(Right + i * angleStep) * PlayerDistance * (1 + i / positionsPerRing);
        return IsFree(position) ? position : target;

        bool IsFree(Vector2 at) => occupied.All(other => Vector2.Distance(other, at) >= PlayerDistance * 0.9f)
            && structures.All(structure => Vector2.Distance(structure.Position, at) >= structure.Radius * 0.8f && !IsBehind(structure, at))
            && (at == target || room.Contains(at) && room.Terrain?.Value.IsOpen(target, at, radius: 0) != false);
    }

    /// <summary>Players don't block building. Those who are inside a new structure now are moved to a free place nearby.</summary>
    public void MoveAside(Player player)
    {
        var position = player.PositionAt(room.Now);
        if (room.Entities.Any(entity => entity is Structure { BlocksBuilding: true, Kind.IsGate: false } structure
            && Vector2.Distance(structure.Position, position) < structure.Radius * 0.8f))
            player.Teleport(FindFreePlace(player, position));
    }

    /// <summary>The nearest position that isn't water or outside of the map.</summary>
    Vector2 NearestLand(Vector2 target)
    {
        const float step = 0.5f;
        const int directions = 8;
        if (room.HalfSize > 0)
            target = Vector2.Clamp(target, new Vector2(-room.HalfSize), new Vector2(room.HalfSize));
        if (room.Contains(target) && room.Terrain?.Value.GroundAt(target) is not (Ground.Impassable or >= Ground.Water))
            return target;
        for (float distance = step; distance < 2 * room.HalfSize; distance += step)
        {
            for (int i = 0; i < directions; i++)
            {
                var position = target + Walk.Direction(i * 360 / directions) * distance;
                if (room.Contains(position) && room.Terrain?.Value.IsFree(position, radius: 0) != false)
                    return position;
            }
        }
        return Vector2.Zero;
    }

    /// <summary>Only houses are high enough to hide players.</summary>
    static bool IsBehind(Structure structure, Vector2 position)
    {
        var offset = position - structure.Position;
        float behind = Vector2.Dot(offset, Walk.Direction(Right - 90));
        float beside = Math.Abs(Vector2.Dot(offset, Walk.Direction(Right)));
        return structure.Kind.Actions.Contains(Com_Actions.Switchworld)
            && behind > 0 && behind < structure.Radius * HiddenBehind && beside < structure.Radius * HiddenBeside;
    }

    public override void Enter(Player player) => arrivals.Remove(player.RoleId);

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
        if (!saveTimer.IsDue(seconds))
            return;
        room.ForEach(room.Players.Where(player => player.Walk.Speed > 0), player =>
        {
            UpdatePosition(player);
            player.Save();
        });
    }

    /// <summary>Handles a position from the player's client. Players who can't be there yet are moved back.</summary>
    void Move(Player player, Client_Role_Move move)
    {
        var position = new Vector2(move.X, move.Z) / 100;
        double arrival = Math.Max(player.EarliestArrival, room.Now - MaxDelay)
            + Vector2.Distance(player.Walk.Start, position) * 100 / Speed;
        if (!room.Contains(position) || arrival > room.Now)
        {
            // This report was sent before the client received the first correction. A walking client soon sends another report.
            if (!move.IsIdle && room.Now - player.LastCorrection < TimeToCorrect)
                return;
            player.LastCorrection = room.Now;
            Console.Error.WriteLine($"{player.Role.Card.Name} can't be at {move.X}, {move.Z}, and is moved back");
            player.Walk = new Walk(new Vector2(player.Role.X, player.Role.Z) / 100, room.Now, player.Walk.Heading, Speed: 0);
            BroadcastMovement(player, Stops);
            player.Send(ServerMessageID.ServerPosSync, Describe(player, Jumps));
            return;
        }
        player.EarliestArrival = arrival;
        (player.Role.X, player.Role.Z) = (move.X, move.Z);
        player.Walk = new Walk(position, room.Now, move.Direction / 100 % 360, move.IsIdle ? 0 : Speed);
        BroadcastMovement(player, move.IsIdle ? Stops : Walks);
        if (!move.IsIdle)
            return;

        // Other clients have let the player walk on until now.
        BroadcastMovement(player, GoesTo);
        player.Save();
    }

    /// <summary>Updates the saved position of a walking player.</summary>
    void UpdatePosition(Player player)
    {
        var position = player.PositionAt(room.Now);
        if (room.Contains(position) && room.Terrain?.Value.IsOpen(player.Walk.Start, position, radius: 0) != false)
            (player.Role.X, player.Role.Z) = ((int)MathF.Round(position.X * 100), (int)MathF.Round(position.Y * 100));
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
