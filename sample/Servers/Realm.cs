using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>One of the servers that players can choose. It has its own characters, a lobby, a chat, and a game server for each room.</summary>
public sealed class Realm : IDisposable
{
    public const string FirstRoom = "meadow";

    // Private rooms are named by one of these and the id of their owner. Saved worlds contain the names.
    const string Home = "home ";
    const string Interior = "parlour ";
    const string Dungeon = "cellar ";

    /// <summary>Followed by the id of an NPC.</summary>
    const string Person = "person ";

    static readonly string[] rooms = [FirstRoom, "harbour"];

    /// <summary>Empty private rooms shut down after this time, which is longer than <see cref="EntryTokens{T}.TimeToReconnect"/>.</summary>
    static readonly TimeSpan idleTimeout = TimeSpan.FromMinutes(6);

    readonly TimeProvider clock;

    /// <summary>The running private rooms, by name.</summary>
    readonly Dictionary<string, GameServer> ownedRooms = [];
    bool isClosed;

    /// <summary>The names of rooms in which visitors may have left items. These are mailed to them when the room shuts down.</summary>
    readonly Records<object> visited;

    readonly Records<RoomRecord> roomRecords;

    readonly Func<string, ulong, GameServer> createOwned;

    /// <param name="prefix">The kinds of the realm's records begin with this, because realms share a database.</param>
    /// <param name="valley">The terrain of the first room. Without it, the room has no NPCs and animals.</param>
    /// <param name="yard">The terrain of all homes.</param>
    public Realm(
        Database database, string prefix = "", int id = 1, string name = "Willowmere", TimeProvider? clock = null,
        Lazy<Terrain>? valley = null, Lazy<Terrain>? yard = null)
    {
        this.clock = clock ??= TimeProvider.System;
        Database = database;
        Id = id;
        Name = name;
        Players = new CharacterStore(database, prefix + "roles", area: id - 1, clock);
        roomRecords = new Records<RoomRecord>(database, prefix + "rooms");
        LobbyTokens = new EntryTokens<string>(clock);
        GameTokens = new EntryTokens<ulong>(clock);
        Queue = new LoginQueue(LobbyTokens, clock);
        Clock = new WorldClock(clock, roomRecords.All.Select(static room => room.Record.Days).DefaultIfEmpty().Max());
        Lobby = new LobbyServer(this, prefix + "settings", clock);
        Chat = new ChatServer(Players, database, prefix + "chat", clock);
        Chat.Banned += role => Lobby.Send(role, ServerMessageID.ServerBanText, Chat.BanOf(role));
        Lobby.Repeat(EntryTokens<ulong>.TimeToReconnect, () => Chat.RemoveAbsent(GameTokens.Holders));
        Invitations = new Invitations(this, clock);
        Friends = new FriendLists(this, prefix + "friends", clock);
        Mail = new MailStore(this, prefix + "letters", clock);
        Guilds = new Guilds(this, prefix + "guilds", clock);
        Leaderboard = new Leaderboard(this, prefix + "ranks");
        visited = new Records<object>(database, prefix + "visited");
        Teams = new TeamStore(database, prefix + "teams");
        Games = [.. rooms.Select(room => new GameServer(this, room, roomRecords, clock, room == FirstRoom ? valley : null))];
        createOwned = (room, owner) => room switch
        {
            _ when room == NpcHomeOf(owner) => new GameServer(this, room, roomRecords, clock, Meadow.Land, type: WorldType.WorldNpchome),
            _ when room == HomeOf(owner) => new GameServer(this, room, roomRecords, clock, yard, owner, WorldType.WorldHome),
            _ when room == HouseInteriorOf(owner) => new GameServer(this, room, roomRecords, clock, owner: owner, type: WorldType.WorldHouse),
            _ => new GameServer(this, room, roomRecords, clock, owner: owner, type: WorldType.WorldRoguelikeServer),
        };
    }

    public int Id { get; }

    public string Name { get; }

    /// <summary>Players of all realms can be friends and chat in private.</summary>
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

    /// <summary>Issued to accounts by the login service.</summary>
    public EntryTokens<string> LobbyTokens { get; }

    /// <summary>Issued to characters by the lobby, or by the previous room.</summary>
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

    /// <summary>The latest <see cref="Stack.Id"/> in any room.</summary>
    internal int LastItemId { get; set; }

    /// <summary>The players in all rooms.</summary>
    internal IEnumerable<Player> PlayersInRooms => Games.Concat(ownedRooms.Values).SelectMany(static game => game.Players);

    /// <summary>The characters in the world, including those that are on the way from one room to another or reconnecting.</summary>
    internal IEnumerable<RoleRecord> PlayersOnline => PlayersInRooms.Select(static player => player.Role).Union(Lobby.Online);

    public IReadOnlyList<GameServer> Games { get; }

    public void Start()
    {
        Lobby.Start();
        Chat.Start();
        foreach (var game in Games)
            game.Start();

        // These rooms had visitors when the servers crashed. They mail the items of the visitors when they shut down.
        Database.Run(() =>
        {
            foreach (string room in visited.Keys)
                StartRoom(room);
        });
    }

    /// <returns>The name of a character's home.</returns>
    public static string HomeOf(ulong role) => Home + role;

    /// <returns>The name of an NPC's home.</returns>
    public static string NpcHomeOf(ulong npc) => Person + npc;

    /// <returns>The name of the room that is the inside of a character's houses.</returns>
    public static string HouseInteriorOf(ulong role) => Interior + role;

    /// <returns>The name of the dungeon that a character has started.</returns>
    public static string DungeonOf(ulong role) => Dungeon + role;

    /// <summary>Called when a character enters the world. It continues in its last room, or in the first one if that no longer exists.</summary>
    internal GameServer AssignRoom(RoleRecord role)
    {
        if (Find(role.Room) is { } last)
            return last;
        Console.Error.WriteLine($"The room \"{role.Room}\" doesn't exist. {role.Card.Name} continues in the first one.");
        ReturnToValley(role);
        return Games[0];
    }

    /// <summary>
    /// Players who were visiting somebody continue in the first room next time. This isn't called for each lost connection: guests keep their
    /// place when the servers restart.
    /// </summary>
    internal void EndVisit(RoleRecord role)
    {
        if (OwnerOf(role.Room) is { } owner && owner != role.Card.RoleId)
            ReturnToValley(role);
    }

    /// <summary>From dungeons, characters return to the entrance.</summary>
    void ReturnToValley(RoleRecord role)
    {
        Doors.Reset(role);
        role.Room = FirstRoom;
        role.SetPosition(Dungeons.EntranceOf(role));
        Players.Save(role);
    }

    /// <summary>Finds the server of a room. Private rooms start if they aren't running.</summary>
    /// <returns>Null if the room doesn't exist.</returns>
    public GameServer? Find(string room)
    {
        if (Games.FirstOrDefault(game => game.RoomId == room) is { } server)
            return server;
        if (OwnerOf(room) is not { } owner)
            return null;
        bool isKnown = room == NpcHomeOf(owner) ? NpcHome.Exists(owner)
            : (Players.Find(owner) != null || FindStarted(room) != null)
                && (room == HomeOf(owner) || room == HouseInteriorOf(owner) || room == DungeonOf(owner));
        return isKnown ? StartRoom(room) : null;
    }

    /// <summary>Remembers whether visitors may have left items in a room.</summary>
    internal void SetVisited(string room, bool isVisited)
    {
        if (isVisited)
            visited.Save(room, new object());
        else
            visited.DeleteForGood(room);
    }

    /// <summary>
    /// Call this before a character is deleted, so that visitors get their items back: the rooms of its home start, and mail the items
    /// when they shut down.
    /// </summary>
    internal void CloseHomeOf(ulong role)
    {
        foreach (string room in new[] { HomeOf(role), HouseInteriorOf(role) }.Where(roomRecords.Has))
        {
            SetVisited(room, isVisited: true);
            StartRoom(room);
        }
    }

    /// <returns>The realm to which a character belongs.</returns>
    internal Realm? RealmOf(ulong role) => OtherRealms.Prepend(this).FirstOrDefault(realm => realm.Players.Find(role) != null);

    /// <summary>
    /// Friends can visit each other's homes unless these are closed, and with an invitation even then. While the servers shut down, all
    /// homes count as open, so that no guest is moved away.
    /// </summary>
    internal bool IsWelcome(ulong guest, ulong host) => Friends.AreFriends(guest, host) && Players.Find(host) != null
        && (Friends.HasInvited(host, guest) || Find(HomeOf(host)) is not { IsClosed: true });

    /// <summary>Whether the room is public.</summary>
    internal static bool IsOpen(string room) => OwnerOf(room) is not { } owner || room == NpcHomeOf(owner);

    /// <summary>Includes players who are on the way from one room to another.</summary>
    internal bool IsOnline(ulong role) => Lobby.IsOnline(role) || Teams.IsInRoom(role);

    /// <summary>Sends a message to a character's client, if the character is in a room.</summary>
    internal void Send(ulong role, ServerMessageID id, IMessage message)
    {
        if (Players.Find(role) is { } character)
            FindStarted(character.Room)?.Send(role, id, message);
    }

    /// <summary>Removes a character from its room. The player has to enter through the lobby again.</summary>
    public void Kick(RoleRecord role, ClientKickOffStatus reason)
    {
        FindStarted(role.Room)?.Kick(role, reason);
        GameTokens.Revoke(role.Card.RoleId);
    }

    public void Dispose()
    {
        Database.Run(() =>
        {
            Lobby.Dispose();
            isClosed = true;
            foreach (var game in Games.Concat(ownedRooms.Values))
                game.Dispose();
            Chat.Dispose();
        });
        Database.Save();
    }

    /// <summary>Shuts down private rooms that have been empty for a while.</summary>
    internal void CloseUnused()
    {
        long now = clock.GetTimestamp();
        foreach (var game in ownedRooms.Values.ToArray())
        {
            if (!game.IsEmpty)
            {
                game.LastUsed = now;
            }
            else if (clock.GetElapsedTime(game.LastUsed, now) > idleTimeout)
            {
                ownedRooms.Remove(game.RoomId);
                game.Dispose();
            }
        }
    }

    /// <returns>Null for a public room.</returns>
    internal static ulong? OwnerOf(string room) => ulong.TryParse(room.AsSpan(room.IndexOf(' ') + 1), out ulong owner) ? owner : null;

    /// <summary>Starts a private room unless it is running already.</summary>
    /// <returns>Null while the servers shut down.</returns>
    GameServer? StartRoom(string room)
    {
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

    /// <returns>Null if the room isn't running.</returns>
    GameServer? FindStarted(string room) => Games.FirstOrDefault(game => game.RoomId == room) ?? ownedRooms.GetValueOrDefault(room);
}
