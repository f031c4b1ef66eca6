/*
 * Keeps the creatures of one room and drives them from Tick, which clears away corpses, respawns
 * the dead and lets the others act in view of their nearest viewer. Subclasses fill the list
 * through Spawn and override the hooks. A dead creature stays in the list, because Tick decides by
 * its DeathTime and IsRemoved what comes next.
 */
using System.Numerics;

namespace Servers;

abstract class Creatures(Room room) : RoomSystem
{
    /// <summary>On average, a creature makes one sound in this many actions.</summary>
    const int ActionsPerSound = 8;

    /// <summary>How long dead creatures stay visible, in seconds.</summary>
    const double CorpseTime = 3;

    readonly List<Creature> all = [];

    public IReadOnlyList<Creature> All => all;

    public virtual Terrain Terrain => room.Terrain!.Value;

    protected Random Random { get; } = new();

    protected Room Room => room;

    public override void Tick(double seconds)
    {
        double now = room.Now;
        room.ForEach(all, creature =>
        {
            // Both waits count from DeathTime: with Returns at 600, the corpse goes after 3
            // seconds and the creature is back about 597 seconds later.
            if (creature.IsRemoved && creature.Kind.Returns > 0 && now > creature.DeathTime + creature.Kind.Returns)
                Respawn(creature);
            else if (creature is { IsDead: true, IsRemoved: false } && now > creature.DeathTime + CorpseTime)
            {
                room.Remove(creature);
                creature.IsRemoved = true;
            }
            if (creature.IsDead || creature.Target != null)
                return;
            // Comes before the check for viewers, so that health also returns while nobody
            // watches.
            creature.Regenerate(now);
            if (creature.Viewers.Count == 0)
                return;
            var position = creature.PositionAt(now);
            var nearest = creature.Viewers.MinBy(player => Vector2.DistanceSquared(player.PositionAt(now), position))!;
            // Other kinds get 0, so light doesn't matter to them.
            float avoidedLight = creature.Kind.Nocturnal ? Inventory.LightOf(nearest) : 0;
            bool rests = IsResting(creature);
            if (!creature.Tick(now, nearest.PositionAt(now), avoidedLight, rests, Terrain, Random))
                return;
            creature.SendMovement(now);
            if (!rests && creature.Kind.Voice != "" && Random.Next(ActionsPerSound) == 0)
                creature.PlayVoice();
        });
    }

    public virtual void OnHit(Player attacker) { }

    public virtual void OnKilled(Creature creature, Player killer) { }

    protected virtual void Respawn(Creature creature)
    {
        creature.Respawn();
        room.Add(creature);
    }

    protected void Spawn(IEnumerable<Creature> creatures)
    {
        foreach (var creature in creatures)
        {
            all.Add(creature);
            // One that is still removed is only listed, and Tick can bring it back later.
            if (!creature.IsRemoved)
                room.Add(creature);
        }
    }

    protected void RemoveAll()
    {
        // Removed ones have already left the room.
        foreach (var creature in all.Where(creature => !creature.IsRemoved))
            room.Remove(creature);
        all.Clear();
    }

    public virtual bool IsResting(Creature creature) => false;
}
