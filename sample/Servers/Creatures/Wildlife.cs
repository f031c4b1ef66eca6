using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The animals in the wild, and the NPCs around the camp. They stand still while no player is near.</summary>
sealed class Wildlife(Room room, DayAndWeather dayAndWeather) : Creatures(room)
{
    static readonly Rules rules = Json.Table<Rules>("creatures");
    static readonly CreatureKind[] animals = [.. rules.Kinds.Values.Where(kind => kind.Grounds.Length > 0)];
    static readonly string[] prefabs = [.. rules.Kinds.Values.Select(kind => kind.Prefab).Distinct()];

    readonly List<KilledRecord> killed = room.Record.Part<List<KilledRecord>>("fallen");

    public static CreatureKind KindOf(string name) => rules.Kinds[name];

    public override IEnumerable<string> Preload() => prefabs;

    public override void Populate()
    {
        var spawned = PlaceCreatures();
        foreach (var record in killed)
            spawned.Find(record.Matches)?.RestoreDeath(record.Returns);
        Spawn(spawned);
    }

    public override void OnKilled(Creature creature, Player killer)
    {
        if (creature.Kind.Returns == 0)
            return;
        killed.Add(new KilledRecord(creature.Kind.Prefab, creature.Home.X, creature.Home.Y, Room.Now + creature.Kind.Returns));
        Room.Save();
    }

    protected override void Respawn(Creature creature)
    {
        base.Respawn(creature);
        killed.RemoveAll(record => record.Matches(creature));
        Room.Save();
    }

    public override bool IsResting(Creature creature) => (dayAndWeather.Phase == day_night_type.Night) != creature.Kind.Nocturnal;

    /// <summary>Distributes groups over the grounds that suit them, always in the same places.</summary>
    List<Creature> PlaceCreatures()
    {
        const float minDistanceFromCamp = 16;
        const float groupRadius = 3;
        var random = new Random(1);
        var spawned = rules.Neighbours
            .Select(neighbour => new Creature(rules.Kinds[neighbour.Kind], new Vector2(neighbour.X, neighbour.Z), neighbour.Turn)).ToList();

        // The number of tries is limited, because a small map may lack the ground that a kind needs.
        for (int i = 0, tries = 0; i < rules.Families && tries < 100 * rules.Families; tries++)
        {
            var home = new Vector2(random.NextSingle() * 2 - 1, random.NextSingle() * 2 - 1) * Terrain.HalfSize;
            var kind = animals[i % animals.Length];
            if (home.Length() < minDistanceFromCamp || !kind.Grounds.Contains(Terrain.GroundAt(home)))
                continue;
            i++;
            for (int member = random.Next(kind.Family); member >= 0; member--)
            {
                var position = home + new Vector2(random.NextSingle() * 2 - 1, random.NextSingle() * 2 - 1) * groupRadius;
                if (Terrain.IsFree(position, kind.Room))
                    spawned.Add(new Creature(kind, position, random.Next(360)));
            }
        }
        return spawned;
    }

    /// <param name="Families">The number of groups in the wild.</param>
    /// <param name="Neighbours">NPCs and creatures with fixed places, around the camp and along the roads.</param>
    sealed record Rules(Dictionary<string, CreatureKind> Kinds, int Families, CampCreature[] Neighbours);

    sealed record CampCreature(string Kind, float X, float Z, int Turn);

    /// <summary>A killed creature that hasn't respawned yet.</summary>
    /// <param name="X">The position of its home.</param>
    /// <param name="Returns">When it respawns, see <see cref="Room.Now"/>.</param>
    sealed record KilledRecord(string Prefab, float X, float Z, double Returns)
    {
        public bool Matches(Creature creature) => (creature.Kind.Prefab, creature.Home) == (Prefab, new Vector2(X, Z));
    }
}
