using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>
/// All houses of a home lead into its one parlour. Who steps out again stands where he went in. On whichever side the owner is, he hears
/// when guests come and go.
/// </summary>
sealed class Doors : RoomSystem
{
    // As clients number what guests do.
    const int Gone = 0;
    public const int Came = 1;

    readonly Room room;

    public Doors(Room room, Deeds deeds)
    {
        this.room = room;
        deeds.On(Com_Actions.Switchworld, (player, _, _) => Pass(player));
    }

    /// <summary>He stays at this home, on the other side of a door.</summary>
    public static bool IsPassing(Player player) => Of(player.Role).IsPassing;

    /// <summary>His game has ended on the doorstep: the next time he comes as everybody does.</summary>
    public static void Forget(RoleRecord role) => Of(role).IsPassing = false;

    public override void Enter(Player player) => Forget(player.Role);

    public override void Leave(Player player)
    {
        if (player.IsGuest && !IsPassing(player))
            TellOwner(room, player, Gone);
    }

    /// <returns>False when he isn't at home, or the guest comes and goes all the time.</returns>
    public static bool TellOwner(Room room, Player guest, int what)
    {
        var (teams, owner) = (room.Realm.Teams, room.Owner);
        string? place = room.Realm.Players.Find(owner)?.Room;
        if (!teams.IsInRoom(owner) || place != Realm.HomeOf(owner) && place != Realm.ParlourOf(owner)
            || !Of(guest.Role).News.Allows())
            return false;
        teams.Send(owner, ServerMessageID.ServerVisitorJoinLeaveHome, new Server_Visitor_Join_Leave_Home
        {
            Status = what, Name = guest.Role.Card.Name, Objid = (int)guest.Id,
        });
        return true;
    }

    static Doorstep Of(RoleRecord role) => role.Part<Doorstep>("doorstep");

    bool Pass(Player player)
    {
        var doorstep = Of(player.Role);
        doorstep.IsPassing = true;
        if (room.Type == WorldType.WorldHouse)
        {
            room.MoveToRoom(player, Realm.HomeOf(room.Owner), new Vector2(doorstep.X, doorstep.Z));
            return true;
        }
        var place = player.PositionAt(room.Now);
        (doorstep.X, doorstep.Z) = (place.X, place.Y);
        room.MoveToRoom(player, Realm.ParlourOf(room.Owner), Parlour.Threshold);
        return true;
    }

    sealed class Doorstep
    {
        public float X { get; set; }

        public float Z { get; set; }

        public bool IsPassing { get; set; }

        /// <summary>So often others want to hear of him.</summary>
        [JsonIgnore]
        public Pace News { get; } = new(usual: 20_000, most: 12);
    }
}
