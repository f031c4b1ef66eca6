using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>A part of the world in which players see each other. Its systems decide what happens there.</summary>
public sealed class Room
{
    /// <summary>Lower numbers belong to players, and to objects that clients create by themselves.</summary>
    const uint FirstId = 2_000_000;

    /// <summary>
    /// Farther than players can see. Entities appear at the first distance and disappear beyond the second, so that they don't flicker on
    /// the border.
    /// </summary>
    const float ShowDistance = 36;
    const float HideDistance = 44;

    /// <summary>At most this much progress is lost when the server crashes.</summary>
    const double SecondsBetweenSaves = 60;

    /// <summary>A text id in the client's tables.</summary>
    const int SavingFailsText = 85015;

    /// <summary>Map ids in the client's own files, by room.</summary>
    static readonly Dictionary<string, int> mapIds = new() { [Realm.FirstRoom] = 1 };

    /// <summary>The map id of all homes.</summary>
    const int HomeMap = 2;

    readonly GameServer server;
    readonly List<RoomSystem> systems;
    readonly List<Player> players = [];

    /// <summary>Entities appear so far away that nobody sees the delay. Rooms can have tens of thousands of them.</summary>
    readonly IntervalTimer viewTimer = new(0.25);

    /// <summary>While saving fails, players are warned regularly, so that the disk can be cleaned up before their progress is lost.</summary>
    readonly IntervalTimer warningTimer = new(20);
    readonly Dictionary<uint, Entity> entities = [];
    readonly TimeProvider clock;
    readonly Records<RoomRecord> records;
    uint lastId = FirstId - 1;
    bool isPopulated;
    double lastTick;

    /// <summary>The room's time when it was last empty.</summary>
    double startTime;

    /// <summary>A timestamp; null while the room is empty.</summary>
    long? occupiedSince;

    internal Room(GameServer server, string id, Records<RoomRecord> records, TimeProvider clock, Lazy<Terrain>? terrain, ulong owner, WorldType type)
    {
        (this.server, Id, this.records, this.clock, Terrain, Owner, Type) = (server, id, records, clock, terrain, owner, type);
        Record = records.Load(id) ?? new RoomRecord();
        lastTick = startTime = Record.Seconds;
        systems = RoomSystems.CreateFor(this);
        systems.ForEach(static system => system.Start());
    }

    /// <summary>The time between two ticks. Short enough for walking players to stop close to where they should.</summary>
    public static TimeSpan TickInterval { get; } = TimeSpan.FromMilliseconds(50);

    /// <summary>An entity has come into a player's view.</summary>
    public event Action<Player, Entity>? Shown;

    public string Id { get; }

    /// <summary>The character that owns the room; 0 if it is public.</summary>
    public ulong Owner { get; }

    public WorldType Type { get; internal set; }

    /// <summary>The id of the dungeon that the room belongs to; 0 if none.</summary>
    public int DungeonId { get; internal set; }

    /// <summary>The direction in which players look until they turn the camera, in degrees.</summary>
    public int CameraRotation => Type is WorldType.WorldRoguelikeServer or WorldType.WorldCamp or WorldType.WorldHouse ? 0 : 45;

    public Realm Realm => server.Realm;

    /// <summary>The client's id of the map; 0 is a <see cref="Meadow"/>.</summary>
    public int MapId => Type == WorldType.WorldHome ? HomeMap : mapIds.GetValueOrDefault(Id);

    /// <summary>The walkable terrain, if the server has the client's map.</summary>
    public Lazy<Terrain>? Terrain { get; internal set; }

    /// <summary>The map that is sent to clients when they have none for this room.</summary>
    public WorldInfo MapData { get; internal set; } = Meadow.Map;

    public RoomRecord Record { get; }

    /// <summary>The room's time in seconds. It stands still while the room is empty.</summary>
    public double Now => occupiedSince is { } first ? startTime + clock.GetElapsedTime(first).TotalSeconds : startTime;

    /// <summary>The real time, in seconds since 1970.</summary>
    public double UnixTime => clock.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0;

    /// <summary>Days since 1970, in the server's time zone, because its players live there, too.</summary>
    public int Day => (int)(clock.GetLocalNow().DateTime - DateTime.UnixEpoch).TotalDays;

    /// <summary>When the next day begins, in seconds since 1970.</summary>
    public long NextDay
    {
        get
        {
            var midnight = clock.GetLocalNow().Date.AddDays(1);
            return new DateTimeOffset(midnight, clock.LocalTimeZone.GetUtcOffset(midnight)).ToUnixTimeSeconds();
        }
    }

    public IReadOnlyList<Player> Players => players;

    /// <summary>Includes players who are still loading the room.</summary>
    public IReadOnlyCollection<Player> ConnectedPlayers => server.Players;

    /// <summary>The distance from the middle of the map to its edges; 0 if it is unknown.</summary>
    public float HalfSize => MapId == 0 ? Meadow.HalfSize : Terrain?.Value.HalfSize ?? 0;

    /// <summary>Whether the owner accepts no visitors. This is checked before players are sent here.</summary>
    public bool IsClosed { get; set; }

    /// <summary>Whether a player may stay. Players who may not are sent away a moment later, and their messages are ignored until then.</summary>
    public Func<Player, bool> MayStay { get; set; } = static _ => true;

    /// <summary>Whether players can reach a position. The map may be larger than the playable area.</summary>
    public Func<Vector2, bool> IsPlayable { private get; set; } = static _ => true;

    /// <summary>Whether a position is on the map, as far as its size is known. False for NaN.</summary>
    public bool Contains(Vector2 position) => IsPlayable(position)
        && Math.Max(Math.Abs(position.X), Math.Abs(position.Y)) <= (HalfSize == 0 ? float.MaxValue : HalfSize);

    /// <summary>Handles a message from players in the room.</summary>
    /// <param name="fromGuests">Whether visitors of a home may send it, too.</param>
    /// <param name="whileLoading">Whether players who are still loading the room may send it, too.</param>
    public void On<T>(
        ClientMessageID id, MessageParser<T> parser, Action<Player, T> handle, bool fromGuests = true, bool whileLoading = false)
        where T : IMessage<T> =>
        server.OnPlayer(id, parser, (player, message) =>
        {
            if (!whileLoading && !players.Contains(player))
                return;
            if ((fromGuests || !player.IsGuest) && MayStay(player))
                handle(player, message);
            else
                Console.Error.WriteLine($"{id} from the visitor {player.Role.Card.Name} is ignored in room \"{Id}\".");
        });

    public void Broadcast(ServerMessageID id, IMessage message)
    {
        foreach (var player in players)
            player.Send(id, message);
    }

    /// <summary>Runs an action for each element. If it fails for one, the error is logged and the others still get their turn.</summary>
    public void ForEach<T>(IEnumerable<T> elements, Action<T> action)
    {
        foreach (var element in elements)
        {
            try
            {
                action(element);
            }
            catch (Exception e)
            {
                Console.Error.WriteLine($"Error in room \"{Id}\": {e}");
            }
        }
    }

    public void Add(Entity entity)
    {
        if (entity.Id == 0)
            entity.Id = ++lastId;
        entities[entity.Id] = entity;
        foreach (var player in players)
            UpdateView(player, [entity]);
    }

    /// <summary>All entities in the room, including the players.</summary>
    public IEnumerable<Entity> Entities => entities.Values;

    /// <returns>Null if there is no such entity, or no longer.</returns>
    public Entity? Find(uint id) => entities.GetValueOrDefault(id);

    public void Remove(Entity entity)
    {
        const int gone = 1;
        entities.Remove(entity.Id);
        entity.Viewers.Clear();

        // Not only to those who see it: the others may still have it on their maps.
        foreach (var player in players)
            player.Send(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = entity.Id, Reason = gone });
    }

    /// <summary>
    /// Call this after changing the room's record. All changes within about a second are saved together, so that an item that changes hands
    /// or is put into a chest is never duplicated or lost.
    /// </summary>
    public void Save()
    {
        (Record.Seconds, Record.Days) = (Now, Realm.Clock.Now);
        records.Save(Id, Record);
    }

    /// <summary>Describes a player to the others in the room.</summary>
    internal Common_Creature Describe(Player player)
    {
        var figure = CharacterAppearance.Of(player.Role.Card, player.Id);
        figure.Isvisitor = player.IsGuest ? 1 : 0;
        ForEach(system => system.Describe(player, figure));
        return figure;
    }

    internal void SetUp(Player player)
    {
        Populate();
        ForEach(system => system.SetUp(player));
    }

    /// <summary>A player is on the way here.</summary>
    /// <returns>Prefabs that the client should load in the meantime.</returns>
    internal IEnumerable<string> Preload()
    {
        Populate();
        var prefabs = new HashSet<string>();
        ForEach(system => prefabs.UnionWith(system.Preload()));
        return prefabs;
    }

    internal void Prepare(Player player)
    {
        Populate();
        ForEach(system => system.Prepare(player));
    }

    internal void Enter(Player player)
    {
        Populate();
        Leave(player);
        player.StopAtSavedPosition();
        occupiedSince ??= clock.GetTimestamp();
        Add(player);
        players.Add(player);
        Realm.Clock.Enter();

        // Players first: friends should be visible before all the trees and stones.
        UpdateView(player, entities.Values.OrderByDescending(static entity => entity is Player));
        ForEach(system => system.Enter(player));
    }

    /// <summary>The room has changed, for example into the next one of a dungeon, and the player enters it again.</summary>
    /// <param name="isSame">Whether the client can keep the room that it has loaded.</param>
    internal void Reenter(Player player, Vector2 position, bool isSame)
    {
        Leave(player);
        player.Role.SetPosition(position);
        server.Reenter(player, isSame);
    }

    /// <summary>Sends a player to a position in another room.</summary>
    internal void MoveToRoom(Player player, string room, Vector2 position) => server.MoveToRoom(player, Realm.Find(room), room, position);

    internal void Leave(Player player)
    {
        if (!players.Remove(player))
            return;
        Realm.Clock.Leave();
        ForEach(system => system.Leave(player));
        Remove(player);
        foreach (var entity in entities.Values)
            entity.Viewers.Remove(player);
        if (players.Count > 0)
            return;
        (startTime, occupiedSince) = (Now, null);
        lastTick = startTime;
        Save();
    }

    internal void ShutDown()
    {
        ForEach(system => system.ShutDown());

        // Save the world's time, which goes on while players are in other rooms. Public rooms start first and restore it.
        if (Owner == 0)
            Save();
    }

    internal void Tick()
    {
        if (players.Count == 0)
            return;
        double now = Now;
        double seconds = now - lastTick;
        lastTick = now;
        if (viewTimer.IsDue(seconds))
            players.ForEach(player => UpdateView(player, entities.Values));
        ForEach(system => system.Tick(seconds));
        if (warningTimer.IsDue(seconds) && Realm.Database.IsFailing)
            players.ForEach(static player => player.ShowMessage(SavingFailsText));
        if (now - Record.Seconds > SecondsBetweenSaves)
            Save();
    }

    void Populate()
    {
        if (isPopulated)
            return;
        isPopulated = true;
        ForEach(system => system.Populate());
    }

    /// <summary>Shows the player what has come near, and removes what is far away now.</summary>
    void UpdateView(Player player, IEnumerable<Entity> candidates)
    {
        double now = Now;
        var position = player.PositionAt(now);
        ForEach(candidates, entity =>
        {
            float distance = Vector2.Distance(position, entity.PositionAt(now));
            if (distance < ShowDistance && entity != player && entity.ExistsFor(player) && entity.Viewers.Add(player))
            {
                entity.Show(player, now);
                Shown?.Invoke(player, entity);
            }
            else if (distance > HideDistance && entity.Viewers.Remove(player))
                player.Send(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = entity.Id });
        });
    }

    void ForEach(Action<RoomSystem> call) => ForEach(systems, call);
}
