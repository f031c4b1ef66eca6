using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// All houses of a home have the same inside. Players who leave the house return to the door that they came through. The owner is notified
/// of guests both inside and outside.
/// </summary>
sealed class Doors(Room room, PlayerActions actions) : RoomSystem
{
    // The client's codes for visits.
    const int GuestLeft = 0;
    public const int GuestJoined = 1;

    public override void Start()
    {
        actions.On(Com_Actions.Switchworld, (player, _, _) => GoThrough(player));
    }

    /// <summary>Whether the player is between the home and the inside of its house, which isn't worth a notification.</summary>
    public static bool IsPassing(Player player) => RecordOf(player.Role).IsPassing;

    /// <summary>Forgets that the player was going through a door, so that their next arrival counts as a new visit.</summary>
    public static void Reset(RoleRecord role) => RecordOf(role).IsPassing = false;

    public override void Enter(Player player) => Reset(player.Role);

    public override void Leave(Player player)
    {
        if (player.IsGuest && !IsPassing(player))
            NotifyOwner(room, player, GuestLeft);
    }

    /// <returns>False if the owner isn't at home.</returns>
    public static bool NotifyOwner(Room room, Player guest, int status)
    {
        var (teams, owner) = (room.Realm.Teams, room.Owner);
        string? ownersRoom = room.Realm.Players.Find(owner)?.Room;
        if (!teams.IsInRoom(owner) || ownersRoom != Realm.HomeOf(owner) && ownersRoom != Realm.HouseInteriorOf(owner))
            return false;
        teams.Send(owner, ServerMessageID.ServerVisitorJoinLeaveHome, new Server_Visitor_Join_Leave_Home
        {
            Status = status, Name = guest.Role.Card.Name, Objid = (int)guest.Id,
        });
        return true;
    }

    static DoorRecord RecordOf(RoleRecord role) => role.Part<DoorRecord>("doorstep");

    bool GoThrough(Player player)
    {
        var record = RecordOf(player.Role);
        record.IsPassing = true;
        if (room.Type == WorldType.WorldHouse)
        {
            room.MoveToRoom(player, Realm.HomeOf(room.Owner), new Vector2(record.X, record.Z));
            return true;
        }
        var position = player.PositionAt(room.Now);
        (record.X, record.Z) = (position.X, position.Y);
        room.MoveToRoom(player, Realm.HouseInteriorOf(room.Owner), HouseInterior.EntryPosition);
        return true;
    }

    sealed class DoorRecord
    {
        public float X { get; set; }

        public float Z { get; set; }

        public bool IsPassing { get; set; }
    }
}
