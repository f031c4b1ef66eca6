using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>A player who has joined the room: the character and the connection to its client.</summary>
public sealed class Player : Entity
{
    const uint FirstId = 1001;
    const uint IdCount = 90_000;

    /// <summary>Walking clients report their position at least this often, in seconds.</summary>
    const double MaxReportInterval = 2;

    readonly Room room;

    internal Player(Peer peer, RoleRecord role, Room room)
    {
        (Peer, Role, this.room) = (peer, role, room);

        // Ids repeat among tens of thousands of characters, but must differ within a room.
        for (ulong number = role.Card.RoleId; Id == 0 || room.ConnectedPlayers.Any(other => other.Id == Id); number++)
            Id = FirstId + (uint)(number % IdCount);
        StopAtSavedPosition();
    }

    public RoleRecord Role { get; }

    /// <summary>The character's id. <see cref="Entity.Id"/> is another one, which is only valid in this room.</summary>
    public ulong RoleId => Role.Card.RoleId;

    internal Peer Peer { get; }

    /// <summary>The last reported movement. It continues until the next report.</summary>
    internal Walk Walk { get; set; }

    /// <summary>
    /// The earliest time at which the player could have reached the last reported position at full speed, see <see cref="Room.Now"/>.
    /// Reports that come earlier are rejected.
    /// </summary>
    internal double EarliestArrival { get; set; } = double.NegativeInfinity;

    /// <summary>When the server last moved the player back, see <see cref="Room.Now"/>.</summary>
    internal double LastCorrection { get; set; } = double.NegativeInfinity;

    /// <summary>The type and map of the room that the client has to load. Null before the player enters a room.</summary>
    internal (WorldType Type, WorldInfo Ground)? LoadedRoom { get; set; }

    /// <summary>Dead, and not revived yet.</summary>
    public bool IsGhost { get; internal set; }

    /// <summary>Whether the player visits somebody else's home, where guests can change almost nothing.</summary>
    public bool IsGuest => room.Type is WorldType.WorldHome or WorldType.WorldHouse && room.Owner != Role.Card.RoleId;

    /// <summary>Other players can revive the dead and give items to the living.</summary>
    public override IReadOnlyList<Com_Actions> Actions => IsGhost ? [Com_Actions.Backtolife] : [Com_Actions.Givealltoplayer];

    protected override IReadOnlyList<Com_Actions> GuestActions => Actions;

    public override Vector2 PositionAt(double now) => Walk.PositionAt(EndOfWalk(now));

    /// <summary>How close the current walk has come to a position so far.</summary>
    public float DistanceTo(Vector2 position, double now) => Walk.DistanceTo(position, EndOfWalk(now));

    public override void Broadcast(ServerMessageID id, IMessage message)
    {
        Send(id, message);
        BroadcastToOthers(id, message);
    }

    /// <summary>
    /// Other clients don't return the figure to idle by themselves when the animation is over. Dead players stay on the ground.
    /// </summary>
    public override void PlayAnimation(string animation)
    {
        base.PlayAnimation(animation);
        if (IsGhost)
            return;
        BroadcastToOthers(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play
        {
            ObjId = Id, Animname = "idle_loop", Isloop = true, Ispush = true,
        });
    }

    public void Send(ServerMessageID id, IMessage message) => Peer.Send(id, message);

    /// <summary>Shows a short text on the player's screen.</summary>
    /// <param name="text">The text's id in the client's tables.</param>
    /// <param name="values">Replace the placeholders in the text.</param>
    public void ShowMessage(int text, params string[] values) => Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf
    {
        ToastId = text, Para = { values.Select(static value => new ChatPara { Value = value }) },
    });

    /// <summary>Call this after changing the character's record; see <see cref="Room.Save()"/>.</summary>
    public void Save() => room.Realm.Players.Save(Role);

    /// <summary>Stops at the character's saved position, with the heading that characters have when a client starts.</summary>
    internal void StopAtSavedPosition() => Walk = new Walk(new Vector2(Role.X, Role.Z) / 100, room.Now, Heading: 90, Speed: 0);

    /// <summary>Teleports the player within the room.</summary>
    internal void Teleport(Vector2 position)
    {
        const int teleported = 1;
        Role.SetPosition(position);
        StopAtSavedPosition();
        Broadcast(ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = Id, X = Role.X, Z = Role.Z, Type = teleported });
    }

    public override void Show(Player viewer, double now)
    {
        // Others see what they can do with this player, instead of what this player can do.
        var figure = room.Describe(this);
        figure.Actions.Clear();
        figure.Actions.Add(Actions);
        viewer.Send(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = figure, X = Role.X, Z = Role.Z });
    }

    /// <summary>
    /// Without new reports, the player stops after a moment. Otherwise, a client that hangs would walk away from everything it sees.
    /// </summary>
    double EndOfWalk(double now) => Math.Min(now, Walk.Since + MaxReportInterval);
}
