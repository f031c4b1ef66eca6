using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>One of the worlds to choose from at the login: its own roles, a lobby, a chat, and a game server for each room.</summary>
public sealed class Realm : IDisposable
{
    public const string FirstRoom = "meadow";

    // The names of rooms that belong to one role begin with these, and end with its number.
    const string Home = "home ";
    const string Interior = "parlour ";
    const string Dungeon = "cellar ";

    /// <summary>The same for those who are no players, with the number of each.</summary>
    const string Person = "person ";

    static readonly string[] rooms = [FirstRoom, "harbour"];

    /// <summary>So long a room of somebody's own stays when nobody is in: who has lost his line may still come back.</summary>
    static readonly TimeSpan idleTimeout = TimeSpan.FromMinutes(6);

    readonly TimeProvider clock;

    /// <summary>By their names, the rooms that belong to one role. Held only for a look: rooms ask for each other.</summary>
    readonly Dictionary<string, GameServer> ownedRooms = [];

    /// <summary>Those of them that are just ending. They begin anew only when that is done.</summary>
    readonly HashSet<string> closing = [];
    bool isClosed;

    /// <summary>By their names, the rooms that have yet to send after their guests what these have left there.</summary>
    readonly Records<object> visited;

    readonly Records<RoomRecord> places;

    readonly Func<string, ulong, GameServer> createOwned;

    /// <param name="place">The kinds of all its records begin with it.</param>
    /// <param name="valley">The first room's land; without it nobody lives there.</param>
    /// <param name="yard">The land of all homes, as it is before anybody has built there.</param>
    public Realm(
        Database database, string place = "", int id = 1, string name = "Willowmere", TimeProvider? clock = null,
        Lazy<Terrain>? valley = null, Lazy<Terrain>? yard = null)
    {
        this.clock = clock ??= TimeProvider.System;
        Database = database;
        Id = id;
        Name = name;
        Players = new CharacterStore(database, place + "roles", area: id - 1, clock);
        places = new Records<RoomRecord>(database, place + "rooms");
        LobbyTokens = new EntryTokens<string>(clock);
        GameTokens = new EntryTokens<ulong>(clock);
        Queue = new LoginQueue(LobbyTokens, clock);
        Clock = new WorldClock(clock, role => Lobby!.IsOnline(role));
        Lobby = new LobbyServer(this, place + "settings", clock);
        Chat = new ChatServer(Players, database, place + "chat", clock);
        Chat.Banned += role => Lobby.Post(() => Lobby.Send(role, ServerMessageID.ServerBanText, Chat.BanOf(role)));
        Lobby.Repeat(EntryTokens<ulong>.TimeToReconnect, () => Chat.RemoveAbsent(GameTokens.Holders));
        Invitations = new Invitations(this, clock);
        Friends = new FriendLists(this, place + "friends", clock);
        Mail = new MailStore(this, place + "letters", clock);
        Guilds = new Guilds(this, place + "guilds", clock);
        Leaderboard = new Leaderboard(this, place + "ranks");
        visited = new Records<object>(database, place + "visited");
        Teams = new TeamStore(database, place + "teams");
        Games = [.. rooms.Select(room => new GameServer(this, room, places, clock, room == FirstRoom ? valley : null))];
        createOwned = (room, owner) => room switch
        {
            _ when room == NpcHomeOf(owner) => new GameServer(this, room, places, clock, Meadow.Land, type: WorldType.WorldNpchome),
            _ when room == HomeOf(owner) => new GameServer(this, room, places, clock, yard, owner, WorldType.WorldHome),
            _ when room == HouseInteriorOf(owner) => new GameServer(this, room, places, clock, owner: owner, type: WorldType.WorldHouse),
            _ => new GameServer(this, room, places, clock, owner: owner, type: WorldType.WorldRoguelikeServer),
        };
    }

    public int Id { get; }

    public string Name { get; }

    /// <summary>The other ones of the same world: players of all of them can be friends, and talk in private.</summary>
    public IReadOnlyList<Realm> OtherRealms
    {
        get;
        internal set
        {
            field = value;
            Chat.OtherRealms = [.. value.Select(other => other.Chat)];
            Players.OtherRealms = [.. value.Select(other => other.Players)];
        }
    } = [];

    public Database Database { get; }

    public CharacterStore Players { get; }

    /// <summary>By account: given out by the login service.</summary>
    public EntryTokens<string> LobbyTokens { get; }

    /// <summary>By role: given out by the lobby, and by a game server to the next one.</summary>
    public EntryTokens<ulong> GameTokens { get; }

    public LoginQueue Queue { get; }

    public LobbyServer Lobby { get; }

    public ChatServer Chat { get; }

    public FriendLists Friends { get; }

    public MailStore Mail { get; }

    public Guilds Guilds { get; }

    public Leaderboard Leaderboard { get; }

    internal TeamStore Teams { get; }

    internal Invitations Invitations { get; }

    internal WorldClock Clock { get; }

    public IReadOnlyList<GameServer> Games { get; }

    /// <summary>Listens on free ports of this machine.</summary>
    public void Start()
    {
        Lobby.Start();
        Chat.Start();
        foreach (var game in Games)
            game.Start();

        // The servers were stopped before these had ended.
        foreach (string room in visited.Keys)
            StartRoom(room);
    }

    /// <returns>The name of the room that is a role's own.</returns>
    public static string HomeOf(ulong role) => Home + role;

    /// <returns>The name of the room that is home to somebody of the land.</returns>
    public static string NpcHomeOf(ulong person) => Person + person;

    /// <returns>The name of the room inside the houses of a role.</returns>
    public static string HouseInteriorOf(ulong role) => Interior + role;

    /// <summary>
    /// Where the role was last. Who went away from somebody else's room comes back where everybody is: he may no longer be wanted there.
    /// So does he whose room is gone.
    /// </summary>
    internal GameServer FindLastRoom(RoleRecord role)
    {
        bool isVisit = OwnerOf(role.Room) is { } owner && owner != role.Card.RoleId;
        if (!isVisit && Find(role.Room) is { } last)
            return last;
        if (!isVisit)
            Console.Error.WriteLine($"There is no room \"{role.Room}\"; {role.Card.Name} comes to the first one");
        Doors.Reset(role);
        (role.Room, role.X, role.Z) = (FirstRoom, 0, 0);
        return Games[0];
    }

    /// <returns>The name of the way down that a role has begun.</returns>
    public static string DungeonOf(ulong role) => Dungeon + role;

    /// <returns>The server that has the room. One that belongs to a role starts when it is first asked for.</returns>
    public GameServer? Find(string room)
    {
        if (Games.FirstOrDefault(game => game.RoomId == room) is { } open)
            return open;
        if (OwnerOf(room) is not { } owner)
            return null;
        bool isKnown = room == NpcHomeOf(owner) ? NpcHome.Exists(owner)
            : (Players.Find(owner) != null || FindStarted(room) != null)
                && (room == HomeOf(owner) || room == HouseInteriorOf(owner) || room == DungeonOf(owner));
        return isKnown ? StartRoom(room) : null;
    }

    /// <summary>Somebody besides its owner is there, or nobody any more who has left anything.</summary>
    internal void SetVisited(string room, bool isVisited)
    {
        if (isVisited)
            visited.Save(room, new object());
        else
            visited.Remove(room);
    }

    /// <summary>A role is being deleted. When its home ends, that sends after others what they have left there.</summary>
    internal void CloseHomeOf(ulong role)
    {
        foreach (string room in new[] { HomeOf(role), HouseInteriorOf(role) }.Where(places.Has))
        {
            SetVisited(room, isVisited: true);
            StartRoom(room);
        }
    }

    /// <returns>Where the role lives: here, or in another one of the world.</returns>
    internal Realm? RealmOf(ulong role) => OtherRealms.Prepend(this).FirstOrDefault(realm => realm.Players.Find(role) != null);

    /// <summary>
    /// Friends are welcome at each other's homes unless these are closed, and those who were invited also then. While the servers end, no home
    /// can be asked, and all stay.
    /// </summary>
    internal bool IsWelcome(ulong guest, ulong host) => Friends.AreFriends(guest, host) && Players.Find(host) != null
        && (Friends.HasInvited(host, guest) || Find(HomeOf(host)) is not { IsClosed: true });

    /// <summary>Whether everybody may go there. Nobody else makes others' own rooms begin.</summary>
    internal static bool IsOpen(string room) => OwnerOf(room) is not { } owner || room == NpcHomeOf(owner);

    /// <summary>Who is on the way to another room has only just left the last one.</summary>
    internal bool IsOnline(ulong role) => Lobby.IsOnline(role) || Teams.IsInRoom(role);

    /// <summary>The client of a role, if it stands in a room.</summary>
    internal void Send(ulong role, ServerMessageID id, IMessage message)
    {
        if (Players.Find(role) is { } known)
            FindStarted(known.Room)?.Send(role, id, message);
    }

    /// <summary>Nobody plays the role until the lobby lets it in again.</summary>
    public void Kick(RoleRecord role, ClientKickOffStatus why)
    {
        string room;
        do
        {
            room = role.Room;
            GameTokens.Revoke(role.Card.RoleId);
            FindStarted(room)?.Kick(role, why);

            // He may just have been sent on to another room, with a new pass.
            GameTokens.Revoke(role.Card.RoleId);
        }
        while (role.Room != room);
    }

    public void Dispose()
    {
        Lobby.Dispose();
        GameServer[] all;
        lock (ownedRooms)
        {
            isClosed = true;
            all = [.. Games, .. ownedRooms.Values];
        }
        foreach (var game in all)
            game.Dispose();
        Chat.Dispose();
        Database.Save();
    }

    /// <summary>Rooms of somebody's own end when nobody has been in for a while; they begin anew when they are asked for.</summary>
    internal void CloseUnused()
    {
        while (TakeUnused() is { } game)
        {
            try
            {
                game.Dispose();
            }
            finally
            {
                lock (ownedRooms)
                {
                    closing.Remove(game.RoomId);
                    Monitor.PulseAll(ownedRooms);
                }
            }
        }
    }

    /// <returns>None for a room that is open to all.</returns>
    internal static ulong? OwnerOf(string room) => ulong.TryParse(room.AsSpan(room.IndexOf(' ') + 1), out ulong owner) ? owner : null;

    /// <summary>Has a room that belongs to one role begin, unless it is there already.</summary>
    GameServer? StartRoom(string room)
    {
        lock (ownedRooms)
        {
            while (closing.Contains(room))
                Monitor.Wait(ownedRooms);
            if (isClosed)
                return null;
            if (!ownedRooms.TryGetValue(room, out var server))
            {
                server = ownedRooms[room] = createOwned(room, OwnerOf(room)!.Value);
                server.Start();
            }
            server.LastUsed = clock.GetTimestamp();
            return server;
        }
    }

    /// <returns>One that is to end; none when there isn't any.</returns>
    GameServer? TakeUnused()
    {
        long now = clock.GetTimestamp();
        lock (ownedRooms)
        {
            foreach (var game in ownedRooms.Values)
            {
                if (!game.IsUnused)
                {
                    game.LastUsed = now;
                }
                else if (clock.GetElapsedTime(game.LastUsed, now) > idleTimeout)
                {
                    ownedRooms.Remove(game.RoomId);
                    closing.Add(game.RoomId);
                    return game;
                }
            }
            return null;
        }
    }

    /// <returns>None for a room that nobody has come to yet.</returns>
    GameServer? FindStarted(string room)
    {
        if (Games.FirstOrDefault(game => game.RoomId == room) is { } open)
            return open;
        lock (ownedRooms)
            return ownedRooms.GetValueOrDefault(room);
    }
}
