using System.Numerics;

namespace Servers;

/// <summary>Creatures that live in a room.</summary>
abstract class Dwellers(Room room) : RoomSystem
{
    /// <summary>Of so many things that somebody does, one is heard.</summary>
    const int ActsToVoices = 8;

    readonly List<Creature> all = [];

    public IReadOnlyList<Creature> All => all;

    /// <summary>Where they can go.</summary>
    public virtual Terrain Land => room.Terrain!.Value;

    protected Random Random { get; } = new();

    protected Room Room => room;

    public override void Tick(double seconds)
    {
        double now = room.Now;
        room.ForEach(all, creature =>
        {
            if (creature.IsGone && creature.Returns > 0 && creature.Returns < now)
                Return(creature);
            if (creature.Viewers.Count == 0 || creature.IsDead || creature.Foe != null)
                return;
            var place = creature.PositionAt(now);
            var nearest = creature.Viewers.MinBy(player => Vector2.DistanceSquared(player.PositionAt(now), place))!;
            float light = creature.Kind.Nocturnal ? Belongings.LightOf(nearest) : 0;
            bool rests = Rests(creature);
            if (!creature.Live(now, nearest.PositionAt(now), light, rests, Land, Random))
                return;
            creature.TellWay(now);
            if (!rests && creature.Kind.Voice != "" && Random.Next(ActsToVoices) == 0)
                creature.Speak();
        });
    }

    /// <summary>Somebody has hit one of them.</summary>
    public virtual void Suffer(Player by) { }

    /// <summary>Somebody has killed one of them.</summary>
    public virtual void Lose(Creature creature, Player by) { }

    /// <summary>First the dead are gone, and after a while another one is there in their place.</summary>
    public void Bury(Creature creature)
    {
        room.Remove(creature);
        creature.Go(creature.Kind.Returns > 0 ? room.Now + creature.Kind.Returns : 0);
    }

    protected virtual void Return(Creature creature)
    {
        creature.ComeBack();
        room.Add(creature);
    }

    /// <summary>They begin to live there.</summary>
    protected void Settle(IEnumerable<Creature> creatures)
    {
        foreach (var creature in creatures)
        {
            all.Add(creature);
            if (!creature.IsGone)
                room.Add(creature);
        }
    }

    protected void Forget()
    {
        foreach (var creature in all.Where(creature => !creature.IsGone))
            room.Remove(creature);
        all.Clear();
    }

    public virtual bool Rests(Creature creature) => false;
}
