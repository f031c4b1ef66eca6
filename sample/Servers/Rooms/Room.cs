using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>A part of the world in which players see each other. What goes on there is up to its subjects.</summary>
public sealed class Room
{
    /// <summary>Lower numbers belong to players, and to what clients put into the room by themselves.</summary>
    const uint FirstThing = 2_000_000;

    /// <summary>Farther than any player sees; what has come goes a little later, or would come and go all the time.</summary>
    const float InSight = 36;
    const float Far = 44;

    /// <summary>So much is lost at most when the server doesn't end in order.</summary>
    const double SecondsBetweenSaves = 60;

    /// <summary>Milliseconds until what couldn't be kept is tried again.</summary>
    const int Pause = 1000;

    /// <summary>In an old world there is much to be noted. So many times as long it does nothing of the kind.</summary>
    const int Rest = 20;

    /// <summary>A text of the client's table.</summary>
    const int NotKept = 85015;

    /// <summary>By room: the map among the client's own files.</summary>
    static readonly Dictionary<string, int> maps = new() { [Realm.FirstRoom] = 1 };

    /// <summary>The same for all homes.</summary>
    const int Yard = 2;

    readonly GameServer server;
    readonly Subject[] subjects;
    readonly List<Player> players = [];
    readonly List<Thing> things = [];
    readonly FixedThings fixedThings = new();

    /// <summary>Who comes into sight is farther away than anybody goes meanwhile: of a crowd, each needn't look at all others all the time.</summary>
    readonly Beat sight = new(0.25);

    /// <summary>Who plays on while the disk refuses what he does is told so now and then: somebody may make room before it is lost.</summary>
    readonly Beat warning = new(20);
    volatile bool isRefused;
    readonly Dictionary<uint, Thing> byNumber = [];

    /// <summary>Whose records aren't what they should be.</summary>
    readonly HashSet<Player> changed = [];
    readonly TimeProvider clock;
    bool isChanged;

    /// <summary>In milliseconds of the machine: not before then the next changes are noted, or written.</summary>
    long nextNote;
    long nextTry;
    uint lastThing = FirstThing - 1;
    double last;

    /// <summary>Until now, or until the first of those came who are there.</summary>
    double start;
    long? came;

    internal Room(GameServer server, string id, string folder, TimeProvider clock, Lazy<Terrain>? land, ulong owner, WorldType type)
    {
        (this.server, Id, this.clock, Land, Owner, Type) = (server, id, clock, land, owner, type);
        Record = new RecordFolder<RoomRecord>(folder).Load(id) ?? new RoomRecord();
        last = start = Record.Seconds;

        // Rooms once had hours of their own, which are the only ones that older records know.
        Realm.Days.Remember(Math.Max(Record.Days, Record.Seconds));
        subjects = [.. Subjects.In(this)];
    }

    /// <summary>Walkers stop where they should to the width of a foot.</summary>
    public static TimeSpan Beat { get; } = TimeSpan.FromMilliseconds(50);

    public string Id { get; }

    /// <summary>The role that it belongs to; 0: it is open to all.</summary>
    public ulong Owner { get; }

    public WorldType Type { get; internal set; }

    public Realm Realm => server.Realm;

    /// <summary>The number that the client has for its map; 0 is a <see cref="Meadow"/>.</summary>
    public int Map => Type == WorldType.WorldHome ? Yard : maps.GetValueOrDefault(Id);

    /// <summary>Where one can walk, if the server has been given the client's map.</summary>
    public Lazy<Terrain>? Land { get; internal set; }

    /// <summary>The map that clients are sent, if they have none.</summary>
    public WorldInfo Ground { get; internal set; } = Meadow.Map;

    public RoomRecord Record { get; }

    /// <summary>The seconds since the room's first morning. They pass only while somebody is there.</summary>
    public double Now => came is { } first ? start + clock.GetElapsedTime(first).TotalSeconds : start;

    /// <summary>Seconds since 1970. They pass whether somebody is there or not.</summary>
    public double Clock => clock.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0;

    /// <summary>Counted from 1970 on.</summary>
    public int Day => (int)(Clock / TimeSpan.SecondsPerDay);

    public IReadOnlyList<Player> Players => players;

    /// <summary>Also those who are on the way in.</summary>
    public IReadOnlyCollection<Player> Expected => server.Players;

    /// <summary>From the map's middle to its edges; 0 when that isn't known.</summary>
    public float Reach => Map == 0 ? Meadow.Reach : Land?.Value.Reach ?? 0;

    /// <summary>Its owner wants to see nobody. Other rooms ask before they send somebody.</summary>
    public bool IsClosed { get; set; }

    /// <summary>Whether somebody may be here still. Who may not does nothing any more, though he is only led away a moment later.</summary>
    public Func<Player, bool> Bears { get; set; } = static _ => true;

    /// <summary>Beyond it nobody goes, though the map goes on.</summary>
    public Func<Vector2, bool> Border { private get; set; } = static _ => true;

    /// <summary>Whether a place is on the map, as far as that is known. What is no number is nowhere.</summary>
    public bool Holds(Vector2 place) => Border(place)
        && Math.Max(Math.Abs(place.X), Math.Abs(place.Y)) <= (Reach == 0 ? float.MaxValue : Reach);

    /// <summary>Handles a message of players who stand in the room.</summary>
    /// <param name="fromGuests">Whether it is anything to those who only visit somebody's home.</param>
    public void On<T>(ClientMessageID id, MessageParser<T> parser, Action<Player, T> handle, bool fromGuests = true)
        where T : IMessage<T> =>
        server.OnPlayer(id, parser, (player, message) =>
        {
            if (players.Contains(player) && (fromGuests || !player.IsGuest) && Bears(player))
                handle(player, message);
        });

    /// <summary>Tells everybody in the room.</summary>
    public void Tell(ServerMessageID what, IMessage message)
    {
        foreach (var player in players)
            player.Send(what, message);
    }

    /// <summary>Does something for one after the other. Where it fails, the others needn't wait for it.</summary>
    public void Each<T>(IEnumerable<T> all, Action<T> act)
    {
        foreach (var one in all)
        {
            try
            {
                act(one);
            }
            catch (Exception e)
            {
                Console.Error.WriteLine($"Something goes wrong in \"{Id}\": {e}");
            }
        }
    }

    public void Add(Thing thing)
    {
        if (thing.Number == 0)
            thing.Number = ++lastThing;
        byNumber[thing.Number] = thing;
        double now = Now;
        if (thing is FixedThing still)
        {
            fixedThings.Add(still, now);
            return;
        }
        things.Add(thing);
        foreach (var player in players)
            Look(player, thing, now);
    }

    /// <summary>Everybody and everything in the room.</summary>
    public IEnumerable<Thing> All => byNumber.Values;

    /// <returns>None when there is no such thing, or no longer.</returns>
    public Thing? Find(uint number) => byNumber.GetValueOrDefault(number);

    /// <summary>What stands so near to a place that it could be in the way there.</summary>
    public IEnumerable<FixedThing> Near(Vector2 place) => fixedThings.Near(place);

    public void Remove(Thing thing)
    {
        byNumber.Remove(thing.Number);
        if (thing is FixedThing still)
            fixedThings.Remove(still);
        else
            things.Remove(thing);
        const int Gone = 1;
        thing.Tell(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = thing.Number, Reason = Gone });
        thing.Viewers.Clear();
    }

    /// <summary>
    /// Something has changed in the room's record. It is kept a moment later, together with all that has changed at the same time:
    /// what one has given to another, or put into a chest, is never kept with both, nor with neither.
    /// </summary>
    public void Save() => isChanged = true;

    internal void Save(Player player) => changed.Add(player);

    /// <summary>Nothing has changed that isn't written down.</summary>
    internal bool IsKept => !isChanged && changed.Count == 0 && !Realm.Backlog.Has(Id);

    /// <summary>Writes everything down that has changed.</summary>
    /// <returns>False when that can't be done now. It is tried again.</returns>
    internal bool Keep()
    {
        try
        {
            Note();
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What has changed in \"{Id}\" can't be noted: {e}");
            return false;
        }
        return Write();
    }

    /// <summary>Writes down what was noted while the room lived, which needn't wait for it.</summary>
    internal void KeepNoted()
    {
        if (Realm.Backlog.Has(Id) && Environment.TickCount64 >= nextTry && !Write())
            nextTry = Environment.TickCount64 + Pause;
    }

    /// <summary>Notes what has changed, as it is now.</summary>
    void Note()
    {
        if (!isChanged && changed.Count == 0)
            return;
        (Record.Seconds, Record.Days) = (Now, Realm.Days.Now);
        Realm.Backlog.Add(
            Id, isChanged ? RecordFolder<RoomRecord>.Describe(Record) : null, PlayerBook.Describe([.. changed.Select(player => player.Role)]));
        changed.Clear();
        isChanged = false;
    }

    /// <summary>What players have and what the room has change together, on the disk, too: both are written, or none.</summary>
    bool Write()
    {
        try
        {
            Realm.Backlog.Write(Id);
            isRefused = false;
            return true;
        }
        catch (Exception e)
        {
            isRefused = true;
            Console.Error.WriteLine($"What has changed in \"{Id}\" can't be kept yet: {e.Message}");
            return false;
        }
    }

    /// <summary>Everything that others may know of a player.</summary>
    internal Common_Creature Describe(Player player)
    {
        var figure = Figures.Of(player.Role.Card, player.Number);
        figure.Isvisitor = player.IsGuest ? 1 : 0;
        Each(subject => subject.Describe(player, figure));
        return figure;
    }

    internal void Begin() => Each(subject => subject.Begin());

    /// <summary>Somebody is on the way.</summary>
    /// <returns>What their client had better load meanwhile.</returns>
    internal IEnumerable<string> Expect()
    {
        var prefabs = new HashSet<string>();
        Each(subject => prefabs.UnionWith(subject.Expect()));
        return prefabs;
    }

    internal void Prepare(Player player) => Each(subject => subject.Prepare(player));

    internal void Enter(Player player)
    {
        Leave(player);
        player.Stand();
        came ??= clock.GetTimestamp();
        Add(player);
        players.Add(player);
        Realm.Days.Come(player.Role.Card.RoleId);

        // Whom one comes to see is there before all trees and stones.
        foreach (var thing in things.OrderByDescending(static thing => thing is Player))
            Look(player, thing, Now);
        fixedThings.Look(player, Now);
        Each(subject => subject.Enter(player));
    }

    /// <summary>The room is another one now, and the player comes into it anew.</summary>
    /// <param name="isSame">His client need not load it.</param>
    internal void Bring(Player player, Vector2 place, bool isSame)
    {
        Leave(player);
        player.Role.Put(place);
        server.Bring(player, isSame);
    }

    /// <summary>Sends somebody on to another room, and to a place there.</summary>
    internal void Send(Player player, string room, Vector2 place) => server.Move(player, Realm.Find(room), room, place);

    internal void Leave(Player player)
    {
        if (!players.Remove(player))
            return;
        Realm.Days.Leave(player.Role.Card.RoleId);
        Each(subject => subject.Leave(player));
        Remove(player);
        foreach (var thing in things)
            thing.Viewers.Remove(player);
        fixedThings.Forget(player);
        if (players.Count > 0)
            return;
        (start, came) = (Now, null);
        last = start;
        Save();
    }

    internal void End()
    {
        Each(subject => subject.End());
        Keep();
    }

    /// <summary>Everything that time does.</summary>
    internal void Live()
    {
        if (players.Count == 0)
        {
            NoteNowAndThen();
            return;
        }
        double now = Now;
        double seconds = now - last;
        last = now;
        if (sight.Comes(seconds))
        {
            Each(things, thing =>
            {
                foreach (var player in players)
                    Look(player, thing, now);
            });
        }
        Each(players, player => fixedThings.Look(player, now));
        Each(subject => subject.Live(seconds));
        if (warning.Comes(seconds) && isRefused)
            Tell(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = NotKept });
        if (now - Record.Seconds > SecondsBetweenSaves)
            Save();
        NoteNowAndThen();
    }

    void NoteNowAndThen()
    {
        long now = Environment.TickCount64;
        if (now < nextNote || Realm.Backlog.Has(Id))
            return;
        nextNote = now + Pause;
        Note();
        nextNote = now + Rest * (Environment.TickCount64 - now);
    }

    static void Look(Player player, Thing thing, double now)
    {
        if (player == thing)
            return;
        float distance = Vector2.Distance(player.PlaceAt(now), thing.PlaceAt(now));
        bool seen = thing.Viewers.Contains(player);
        if (!seen && distance < InSight)
        {
            thing.Viewers.Add(player);
            thing.Show(player, now);
        }
        else if (seen && distance > Far)
        {
            thing.Viewers.Remove(player);
            player.Send(ServerMessageID.ServerCreatureDisappear, OutOfSight(thing));
        }
    }

    /// <summary>It is still there, and on the player's map.</summary>
    internal static Server_Creature_Disappear OutOfSight(Thing thing) => new() { ObjId = thing.Number };

    void Each(Action<Subject> tell) => Each(subjects, tell);
}
