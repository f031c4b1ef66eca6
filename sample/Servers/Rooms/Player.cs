using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Somebody who has been let in, with their role and the line to their client.</summary>
public sealed class Player : Thing
{
    const uint FirstNumber = 1001;
    const uint Numbers = 90_000;

    /// <summary>Who walks says so at least every two seconds.</summary>
    const double LongestSilence = 2;

    readonly Room room;

    /// <param name="others">Who is in already: among tens of thousands of roles, two would have the same number.</param>
    internal Player(Peer peer, RoleRecord role, Room room, IReadOnlyCollection<Player> others)
    {
        (Peer, Role, this.room) = (peer, role, room);
        for (ulong number = role.Card.RoleId; Number == 0 || others.Any(other => other.Number == Number); number++)
            Number = FirstNumber + (uint)(number % Numbers);
        Stand();
    }

    public RoleRecord Role { get; }

    internal Peer Peer { get; }

    /// <summary>As last reported; it goes on until the next report.</summary>
    internal Walk Walk { get; set; }

    /// <summary>When somebody who never rests would have come to where the walk began; seconds, as those of the room.</summary>
    internal double Arrival { get; set; } = double.NegativeInfinity;

    /// <summary>What his client was told to make; none before he has asked.</summary>
    internal (WorldType Type, WorldInfo Ground)? Made { get; set; }

    /// <summary>Dead, and not yet back.</summary>
    public bool IsGhost { get; internal set; }

    /// <summary>At somebody else's home: he looks, and leaves nearly everything as it is.</summary>
    public bool IsGuest => room.Type is WorldType.WorldHome or WorldType.WorldHouse && room.Owner != Role.Card.RoleId;

    /// <summary>The fallen can be helped up, and all others be given things.</summary>
    public override IReadOnlyList<Com_Actions> Actions => IsGhost ? [Com_Actions.Backtolife] : [Com_Actions.Givealltoplayer];

    protected override IReadOnlyList<Com_Actions> ActionsOfGuests => Actions;

    /// <summary>Whose client is held up stands meanwhile: he would leave behind all that he sees.</summary>
    public override Vector2 PlaceAt(double now) => Walk.PlaceAt(Math.Min(now, Walk.Since + LongestSilence));

    public override void TellAll(ServerMessageID what, IMessage message)
    {
        Send(what, message);
        Tell(what, message);
    }

    /// <summary>Only its own client lets a figure stand by itself when it is done. The dead stay where they lie.</summary>
    public override void Play(string animation)
    {
        base.Play(animation);
        if (IsGhost)
            return;
        Tell(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play
        {
            ObjId = Number, Animname = "idle_loop", Isloop = true, Ispush = true,
        });
    }

    public void Send(ServerMessageID what, IMessage message) => Peer.Send(what, message);

    /// <summary>Something has changed in the role's record; see <see cref="Room.Save()"/>.</summary>
    public void Save() => room.Save(this);

    /// <summary>Where the role was last, looking as clients let their player look at first.</summary>
    internal void Stand() => Walk = new Walk(new Vector2(Role.X, Role.Z) / 100, room.Now, Turn: 90, Speed: 0);

    /// <summary>Takes the role to another place of the room.</summary>
    internal void Put(Vector2 place)
    {
        const int jumps = 1;
        Role.Put(place);
        Stand();
        TellAll(ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = Number, X = Role.X, Z = Role.Z, Type = jumps });
    }

    public override void Show(Player viewer, double now)
    {
        // What he can do is his own business; others want to know what they can do with him.
        var figure = room.Describe(this);
        figure.Actions.Clear();
        figure.Actions.Add(Actions);
        viewer.Send(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = figure, X = Role.X, Z = Role.Z });
    }
}
