/*
 * Decides what happens when players and creatures hurt each other. Blows from the Attack action,
 * arrows that arrive and the skills of players all end in Strike, which deals the damage and makes
 * the creature die, face the player or flee. Tick drives everything that takes time: it buries the
 * dead, lands arrows, lets creatures hunt and hit, and finally tells players whether they are
 * hunted. A creature's Foe links these steps, as Strike and Fight set it and TellHunt's answer is
 * derived from it. Enter has to run for a player before creatures look for foes, because Fight
 * reads when he came.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Players strike creatures. Some flee, others strike back, and some don't wait for that.</summary>
sealed class Fights : RoomSystem
{
    /// <summary>Of the client: a blow that hit.</summary>
    public const int HitEffect = 11;
    const int ArrowEffect = 4;

    /// <summary>In steps a second.</summary>
    const float ArrowSpeed = 16;

    /// <summary>Bare hands.</summary>
    const int Fist = 5;

    /// <summary>Percent of a weapon that a blow takes.</summary>
    const int WeaponWear = 1;

    /// <summary>Seconds in which the dead are still seen.</summary>
    const double Lying = 3;

    /// <summary>So far from home they give up.</summary>
    const float LongestHunt = 22;

    /// <summary>So many seconds nobody hunts who has just come: his curtain is still closed.</summary>
    const double Welcome = 3;

    /// <summary>How far around the dead their pieces lie.</summary>
    const float Spread = 0.6f;

    readonly Room room;
    readonly Dwellers life;
    readonly Belongings belongings;
    readonly Vitals vitals;
    readonly Buffs buffs;
    readonly Errands errands;
    /// <summary>
    /// Without a climate nobody counts as standing in a light, so Shuns is false.
    /// </summary>
    readonly Climate? climate;

    /// <summary>Those who have died, and when they leave the ground.</summary>
    readonly List<(Creature Creature, double Until)> dead = [];

    /// <summary>What flies just now.</summary>
    readonly List<(Player By, Creature At, int Damage, double Arrives)> shots = [];

    /// <summary>Whom somebody hunts.</summary>
    readonly HashSet<Player> hunted = [];

    /// <summary>When each player came into the room.</summary>
    readonly Dictionary<Player, double> came = [];

    public Fights(
        Room room, Dwellers life, Deeds deeds, Belongings belongings, Vitals vitals, Buffs buffs, Errands errands, Climate? climate)
    {
        (this.room, this.life) = (room, life);
        (this.belongings, this.vitals, this.buffs, this.errands, this.climate) = (belongings, vitals, buffs, errands, climate);
        // The handler checks for dead creatures itself, so a blow at one fails before it wears the
        // weapon or takes an arrow.
        deeds.On(
            Com_Actions.Attack, (player, entity, _) => entity is Creature { IsDead: false } creature && Attack(player, creature),
            begins: static (player, _, _) => player.SetAnimationState("swing"));
    }

    public override void Enter(Player player) => came[player] = room.Now;

    /// <summary>
    /// Arrows of a player who leaves vanish in flight. Creatures that hunt him let go in Fight,
    /// once he is no longer among their viewers.
    /// </summary>
    public override void Leave(Player player)
    {
        came.Remove(player);
        hunted.Remove(player);
        shots.RemoveAll(shot => shot.By == player);
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        // Both lines use the same moment, so exactly those who are buried leave the list.
        room.ForEach(dead.Where(one => one.Until < now), one => life.Bury(one.Creature));
        dead.RemoveAll(one => one.Until < now);
        // The copy is needed because the loop removes from shots. Each shot goes before it
        // strikes, so it can't land twice.
        room.ForEach(shots.Where(shot => shot.Arrives < now).ToArray(), shot =>
        {
            shots.Remove(shot);
            Strike(shot.By, shot.At, shot.Damage);
        });
        // Creatures that nobody sees stand still here, which spares the work of hunting for them.
        room.ForEach(life.All, creature =>
        {
            if (creature.Viewers.Count > 0 && !creature.IsDead && creature.Kind.Fight is { } skill)
                Fight(creature, skill, now);
        });
        // Comes after the fights, so that it reflects the foes chosen or dropped in this tick.
        foreach (var player in room.Players)
            TellHunt(player, life.All.Any(creature => creature.Foe == player));
    }

    /// <summary>With what somebody has in hand.</summary>
    bool Attack(Player player, Creature creature)
    {
        var weapon = belongings.Worn(player, EquipSlot.Weapon);
        // No weapon, or one that shoots nothing, is a blow at close range. Its result is that of
        // Strike, so a deadly blow returns false, whereas a shot returns true as soon as it flies.
        if (weapon is not { Good.Shoots: { Length: > 0 } arrows })
        {
            belongings.Wear(player, EquipSlot.Weapon, WeaponWear);
            creature.ShowProjectile(HitEffect, player);
            return Strike(player, creature, weapon is { Damage: > 0 } ? weapon.Damage : Fist);
        }
        if (!belongings.Take(player, arrows, 1))
            return false;
        belongings.Wear(player, EquipSlot.Weapon, WeaponWear);
        // The flight time is fixed at the start: 8 steps at 16 steps a second take 0.5 seconds.
        // The arrow hits even if the creature moves on, and the player's buffs count when it
        // lands.
        double seconds = Vector2.Distance(player.PositionAt(room.Now), creature.PositionAt(room.Now)) / ArrowSpeed;
        creature.ShowProjectile(HitEffect, player, ArrowEffect, seconds);
        shots.Add((player, creature, weapon.Damage, room.Now + seconds));
        return true;
    }

    /// <returns>Whether it lives on.</returns>
    public bool Strike(Player player, Creature creature, int strength)
    {
        // An arrow may arrive after something else has killed the creature.
        if (creature.IsDead)
            return false;
        // Fractions are cut off: 5 with a strength of 1.5 makes 7.
        int damage = (int)(strength * buffs.StrengthOf(player));
        creature.Hurt(damage, room.Now);
        life.Suffer(player);
        TellBlow(creature, damage);
        if (creature.IsDead)
            Die(player, creature);
        else if (creature.Kind.Fight != null && !Shuns(creature, player))
            creature.Face(player, room.Now);
        else
            Flee(creature, player);
        return !creature.IsDead;
    }

    /// <summary>
    /// Drops the foe at once, so that nobody is told he is hunted by a dead creature. The body
    /// stays for the time of Lying, until Tick buries it.
    /// </summary>
    void Die(Player player, Creature creature)
    {
        creature.TurnOn(null, room.Now);
        dead.Add((creature, room.Now + Lying));
        belongings.Scatter(creature.Kind.Drops, creature.PositionAt(room.Now), Spread);
        errands.Did(player, creature.Kind.Prefab, 1);
        life.Lose(creature, player);
    }

    void Fight(Creature creature, FightSkill skill, double now)
    {
        var place = creature.PositionAt(now);
        if (creature is { Foe: null, GoesHome: false } && skill.Sight > 0 && !(creature.Kind.Nocturnal && life.Rests(creature)))
        {
            // Takes the first viewer who qualifies, not the nearest. If there is none, the foe
            // stays null and the creature rests below.
            var near = creature.Viewers.FirstOrDefault(player =>
                !player.IsGhost && now - came[player] > Welcome && Vector2.Distance(player.PositionAt(now), place) < skill.Sight
                && !Shuns(creature, player));
            creature.TurnOn(near, now);
        }
        if (creature.Foe is not { } foe)
        {
            creature.Rest(now);
            return;
        }
        // Asked in every tick of a hunt, so stepping into a light turns a nocturnal hunter away.
        if (Shuns(creature, foe))
        {
            Flee(creature, foe);
            return;
        }
        // The distance is that of the creature from its home, not from its foe.
        if (foe.IsGhost || !creature.Viewers.Contains(foe) || Vector2.Distance(place, creature.Home) > LongestHunt)
        {
            creature.TurnOn(null, now);
            return;
        }
        var goal = foe.PositionAt(now);
        float reach = skill.Reach + creature.Radius;
        switch (creature.Hunt(now, goal, reach, skill, life.Land))
        {
            case HuntStep.Turns:
                creature.TellWay(now);
                break;
            case HuntStep.Strikes:
                creature.TellWay(now);
                creature.PlayAnimation("attack_loop");
                creature.SetAnimationState("attack");
                break;
            // The foe may have moved since the blow began, so the distance is measured again, with
            // some slack. Beyond that no case matches and the blow misses.
            case HuntStep.Hits when Vector2.Distance(place, goal) < reach + skill.Slack:
                int damage = belongings.Ward(foe, (int)MathF.Round(skill.Damage * buffs.PainOf(foe)));
                // This can turn the foe into a ghost, which is why the buff and the foe are
                // checked only afterwards.
                vitals.Hurt(foe, damage, creature.Kind.Prefab, struck: true);
                if (skill.Buff.Length > 0 && !foe.IsGhost)
                    buffs.Give(foe, skill.Buff);
                foe.ShowProjectile(HitEffect, creature);
                TellBlow(foe, damage);

                // He may get up at once.
                if (foe.IsGhost)
                    creature.TurnOn(null, now);
                break;
        }
    }

    /// <summary>
    /// Lets go of the foe first, so the creature no longer counts as hunting while it runs.
    /// </summary>
    void Flee(Creature creature, Player player)
    {
        creature.TurnOn(null, room.Now);
        if (creature.Flee(room.Now, player.PositionAt(room.Now), life.Land))
            creature.TellWay(room.Now);
    }

    /// <summary>What hunts by night keeps away from who stands in a light.</summary>
    bool Shuns(Creature creature, Player player) => creature.Kind.Nocturnal && climate?.IsLit(player.PositionAt(room.Now)) == true;

    static void TellBlow(Entity hit, int damage) =>
        hit.Broadcast(ServerMessageID.ServerShowTakeDamage, new Server_Show_Take_Damage { ObjId = hit.Id, Damage = damage });

    /// <summary>Who is hunted hears other music, and has no time for some things.</summary>
    void TellHunt(Player player, bool now)
    {
        // Add and Remove return true only when the set changes, so the client hears of the start
        // and the end of a hunt, not of each tick.
        if (now ? hunted.Add(player) : hunted.Remove(player))
            player.Send(ServerMessageID.ServerPropChange, Figures.Change(player, (Property.PropFightState, now ? 1 : 0)));
    }
}
