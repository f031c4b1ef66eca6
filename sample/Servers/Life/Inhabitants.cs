using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Everybody who lives in a room. Each player sees those around; the others stand still until somebody comes.</summary>
sealed class Inhabitants
{
    /// <summary>Farther than any player sees; who has come goes a little later, or would come and go all the time.</summary>
    const float Near = 36;
    const float Far = 44;

    /// <summary>Players' own objects have lower numbers.</summary>
    const uint FirstObject = 92001;

    const int Families = 380;

    /// <summary>Around the camp where players begin.</summary>
    static readonly (Kind Kind, float X, float Z, int Turn)[] neighbours =
    [
        (Kind.Villager, -2.6f, 2.2f, 45),
        (Kind.Traveller, 2.9f, 1.4f, 225),
        (Kind.Dockhare, -6.5f, -1.2f, 0),
        (Kind.Dockhare, -8, 1.5f, 45),
        (Kind.Barleytail, 3, -3.2f, 180),
        (Kind.Barleytail, 1.4f, -4.4f, 300),
        (Kind.Bramblehog, -7.5f, 9, 0),
        (Kind.Gloombell, 8.4f, 3.4f, 135),
        (Kind.Gloombell, -2, 11.5f, 250),
        (Kind.Mossback, 10.6f, -2.8f, 225),
    ];

    readonly Terrain terrain;
    readonly Random random = new();
    readonly List<Creature> all = [];
    readonly Dictionary<Peer, Watcher> watchers = [];

    public Inhabitants(Terrain terrain)
    {
        this.terrain = terrain;
        foreach (var (kind, x, z, turn) in neighbours)
            all.Add(new Creature(kind, FirstObject + (uint)all.Count, new Vector2(x, z), turn));
        Settle(new Random(1));
    }

    /// <summary>By which the client knows them; each once.</summary>
    public static IEnumerable<string> Prefabs { get; } =
        [.. neighbours.Select(neighbour => neighbour.Kind).Concat(Kind.Animals).Select(kind => kind.Prefab).Distinct()];

    public void Enter(Peer peer, Walk walk) => watchers[peer] = new Watcher { Walk = walk };

    public void Move(Peer peer, Walk walk) => watchers[peer].Walk = walk;

    public void Leave(Peer peer) => watchers.Remove(peer);

    /// <param name="now">In seconds.</param>
    public void Live(double now, bool night)
    {
        foreach (var creature in all)
        {
            var place = creature.PlaceAt(now);
            Watcher? nearest = null;
            float least = Far;
            foreach (var (peer, watcher) in watchers)
            {
                float distance = Vector2.Distance(watcher.Walk.PlaceAt(now), place);
                Show(peer, watcher, creature, distance, now);
                if (distance < least)
                    (nearest, least) = (watcher, distance);
            }
            bool resting = night != creature.Kind.Nocturnal;
            if (nearest != null && creature.Live(now, nearest.Walk.PlaceAt(now), resting, terrain, random))
                Tell(creature, now);
        }
    }

    void Tell(Creature creature, double now)
    {
        var news = creature.Describe(now);
        foreach (var (peer, watcher) in watchers)
        {
            if (watcher.Seen.Contains(creature))
                peer.Send(ServerMessageID.ServerPosSync, news);
        }
    }

    static void Show(Peer peer, Watcher watcher, Creature creature, float distance, double now)
    {
        if (distance < Near && watcher.Seen.Add(creature))
        {
            peer.Send(ServerMessageID.ServerCreatureAppear, creature.Appear(now));
            peer.Send(ServerMessageID.ServerPosSync, creature.Describe(now));
        }
        else if (distance > Far && watcher.Seen.Remove(creature))
        {
            var gone = new Server_Creature_Disappear { ObjId = creature.Number, Reason = 1 };
            peer.Send(ServerMessageID.ServerCreatureDisappear, gone);
        }
    }

    /// <summary>Spreads families over the grounds that they like, always in the same places.</summary>
    void Settle(Random places)
    {
        const float fromCamp = 16;
        const float apart = 3;
        for (int i = 0; i < Families;)
        {
            var home = new Vector2(places.NextSingle() * 2 - 1, places.NextSingle() * 2 - 1) * terrain.Reach;
            var kind = Kind.Animals[i % Kind.Animals.Count];
            if (home.Length() < fromCamp || !kind.Grounds.Contains(terrain.GroundAt(home)))
                continue;
            i++;
            for (int member = places.Next(kind.Family); member >= 0; member--)
            {
                var place = home + new Vector2(places.NextSingle() * 2 - 1, places.NextSingle() * 2 - 1) * apart;
                if (terrain.IsFree(place, kind.Room))
                    all.Add(new Creature(kind, FirstObject + (uint)all.Count, place, places.Next(360)));
            }
        }
    }

    /// <summary>A player, and whom that player's client knows of.</summary>
    sealed class Watcher
    {
        public HashSet<Creature> Seen { get; } = [];

        /// <summary>As last reported; it goes on until the next report.</summary>
        public Walk Walk { get; set; }
    }
}
