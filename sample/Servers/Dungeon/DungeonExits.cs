using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// The exits at which the team gathers before it moves on: the doors of the current dungeon room, or the portal in the camp.
/// </summary>
sealed class DungeonExits(Room room, DungeonRun run, Structures structures) : RoomSystem
{
    /// <summary>
    /// Players arrive at this distance from the door. If they were nearer, they would count as waiting there, and one step of a friend would
    /// take the whole team back.
    /// </summary>
    const float ArrivalDistance = DungeonRoom.DoorReach + 0.5f;

    /// <summary>Players this close to the portal can go to the next floor.</summary>
    const float PortalReach = 1.6f;

    /// <summary>How many seconds the others have to finish what they are doing when a player goes to an exit.</summary>
    const int TimeToGather = 10;

    /// <summary>A text id in the client's tables.</summary>
    const int TeamMovesOn = 85040;

    /// <summary>Relative to the centre of the camp.</summary>
    static readonly Vector2 portalPosition = new(0, 5);

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    /// <summary>The players who are waiting at an exit for the rest of the team.</summary>
    readonly Dictionary<Player, Departure> departures = [];

    /// <summary>What the players have read last: how many seconds they have until the team moves on.</summary>
    int shownSeconds;

    public override void Start()
    {
        room.On(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser, (player, request) =>
            GoThroughDoor(player, (Side)request.Door));
        room.On(ClientMessageID.ClientRoguelikeChooseFloor, Client_Roguelike_Choose_Floor.Parser, (_, _) => OpenPortal());
    }

    /// <summary>Also called for each player when the team moves on.</summary>
    public override void Leave(Player player) => departures.Remove(player);

    public override void Tick(double seconds)
    {
        if (record.IsInCamp && structures.Find(DungeonRoomContents.Portal) is { } portal)
        {
            foreach (var player in room.Players.Where(player => IsAt(player, portal.Position, PortalReach)))
                WaitAt(player, portal.Position, PortalReach, run.LeaveCamp);
        }
        MoveOn();
    }

    void OpenPortal()
    {
        if (record.IsInCamp && structures.Find(DungeonRoomContents.Portal) == null)
            structures.Add(StructureRecord.At(DungeonRoomContents.Portal, DungeonRoom.Camp.Size.Middle + portalPosition));
    }

    void GoThroughDoor(Player player, Side side)
    {
        var current = run.CurrentRoom;
        var exit = current.Size.DoorAt(side);
        if (!current.IsOpen(side) || !IsAt(player, exit, DungeonRoom.DoorReach))
            return;
        WaitAt(player, exit, DungeonRoom.DoorReach, () =>
        {
            if (current.Neighbours.TryGetValue(side, out var next))
            {
                var door = next.Size.DoorAt(DungeonFloor.Opposite(side));
                run.MoveTo(next, door + Vector2.Normalize(next.Size.Middle - door) * ArrivalDistance);
            }
            else
            {
                run.FinishFloor();
            }
        });
    }

    /// <summary>
    /// It is enough that the player's path came close to the exit: until the client reports the next position, the server lets the player walk
    /// on, past the exit.
    /// </summary>
    bool IsAt(Player player, Vector2 exit, float reach) => player.DistanceTo(exit, room.Now) < reach;

    /// <summary>The others have some time to finish what they are doing.</summary>
    void WaitAt(Player player, Vector2 exit, float reach, Action moveOn)
    {
        if (player.IsGhost || departures.GetValueOrDefault(player)?.Exit == exit)
            return;
        departures[player] = new Departure(exit, reach, moveOn, room.Now + TimeToGather);
    }

    /// <summary>Takes the team through an exit when everybody is there, or when a player has waited there long enough.</summary>
    void MoveOn()
    {
        foreach (var (player, next) in departures.ToArray())
        {
            if (player.IsGhost || !IsAt(player, next.Exit, next.Reach))
            {
                departures.Remove(player);
            }
            else if (room.Now >= next.Until || room.Players.All(other => IsAt(other, next.Exit, next.Reach)))
            {
                next.MoveOn();
                return;
            }
        }
        ShowCountdown();
    }

    void ShowCountdown()
    {
        int seconds = departures.Count == 0 ? 0 : (int)Math.Ceiling(departures.Values.Min(static next => next.Until) - room.Now);
        if (seconds == shownSeconds)
            return;
        shownSeconds = seconds;
        foreach (var player in seconds > 1 ? room.Players : [])
            player.ShowMessage(TeamMovesOn, $"{seconds}");
    }

    /// <param name="Until">When the player stops waiting and all move on, see <see cref="Room.Now"/>.</param>
    sealed record Departure(Vector2 Exit, float Reach, Action MoveOn, double Until);
}
