using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Fights between players and creatures. Some creatures flee, some fight back, and some attack first.</summary>
sealed class Combat(
    Room room, Creatures creatures, PlayerActions actions, Inventory inventory, Vitals vitals, Buffs buffs, Quests quests,
    Temperature? temperature) : RoomSystem
{
    /// <summary>The client's effect for a hit.</summary>
    public const int HitEffect = 11;
    const int ArrowEffect = 4;

    /// <summary>In units per second.</summary>
    const float ArrowSpeed = 16;

    /// <summary>The damage without a weapon.</summary>
    const int FistDamage = 5;

    /// <summary>How much of a weapon an attack wears off, in percent.</summary>
    const int WeaponWear = 1;

    /// <summary>A creature stops following a player at this distance from its home.</summary>
    const float MaxChaseDistance = 22;

    /// <summary>
    /// For this many seconds after a player's arrival, creatures don't attack first: the client may still show the loading screen.
    /// </summary>
    const double ArrivalProtection = 3;

    /// <summary>Clients end a fight by themselves after half a minute, so they are reminded of longer ones at this interval, in seconds.</summary>
    const double ReminderInterval = 5;

    /// <summary>A text id in the client's tables.</summary>
    const int NoArrowsMessage = 85019;

    /// <summary>Arrows in flight.</summary>
    readonly List<(Player Attacker, Creature Target, int Damage, double Arrives)> shots = [];

    /// <summary>The ids of the creatures that are chasing each player.</summary>
    readonly Dictionary<Player, uint[]> chasers = [];

    readonly Dictionary<Player, double> arrivals = [];
    readonly IntervalTimer reminderTimer = new(ReminderInterval);

    public override void Start()
    {
        actions.On(
            Com_Actions.Attack, (player, entity, _) => entity is Creature { IsDead: false } creature && Attack(player, creature),
            onStart: static (player, _, _) => player.SetAnimationState("swing"));
    }

    public override void Enter(Player player) => arrivals[player] = room.Now;

    public override void Leave(Player player)
    {
        arrivals.Remove(player);
        chasers.Remove(player);
        shots.RemoveAll(shot => shot.Attacker == player);
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        room.ForEach(shots.Where(shot => shot.Arrives < now).ToArray(), shot =>
        {
            shots.Remove(shot);
            Hit(shot.Attacker, shot.Target, shot.Damage);
        });
        room.ForEach(creatures.All, creature =>
        {
            // Creatures that nobody sees must still give up players who have escaped.
            bool isActive = creature.Viewers.Count > 0 || creature.Target != null;
            if (isActive && !creature.IsDead && creature.Kind.Fight is { } skill)
                Fight(creature, skill, now);
        });
        bool isReminderDue = reminderTimer.IsDue(seconds);
        foreach (var player in room.Players)
        {
            var current = creatures.All.Where(creature => creature.Target == player).Select(static creature => creature.Id);
            SendCombatState(player, [.. current], isReminderDue);
        }
    }

    /// <summary>Attacks with the weapon in hand.</summary>
    bool Attack(Player player, Creature creature)
    {
        var weapon = inventory.Worn(player, EquipSlot.Weapon);
        if (weapon is not { ItemKind.Shoots: { Length: > 0 } arrows })
        {
            inventory.Wear(player, EquipSlot.Weapon, WeaponWear);
            creature.ShowProjectile(HitEffect, player);
            return Hit(player, creature, weapon is { Damage: > 0 } ? weapon.Damage : FistDamage);
        }
        if (!inventory.Take(player, arrows, 1))
        {
            player.ShowMessage(NoArrowsMessage);
            return false;
        }
        inventory.Wear(player, EquipSlot.Weapon, WeaponWear);
        double seconds = Vector2.Distance(player.PositionAt(room.Now), creature.PositionAt(room.Now)) / ArrowSpeed;
        creature.ShowProjectile(HitEffect, player, ArrowEffect, seconds);
        shots.Add((player, creature, weapon.Damage, room.Now + seconds));
        return true;
    }

    /// <param name="strength">The damage without the effects of buffs.</param>
    /// <returns>Whether the creature survives.</returns>
    public bool Hit(Player player, Creature creature, int strength)
    {
        if (creature.IsDead)
            return false;
        int damage = (int)(strength * buffs.DamageFactor(player));
        creature.TakeDamage(damage, room.Now);
        creatures.OnHit(player);
        SendDamage(creature, damage);
        if (creature.IsDead)
            OnDeath(player, creature);
        else if (creature.Kind.Fight != null && !Avoids(creature, player))
            creature.Retaliate(player, room.Now);
        else
            Flee(creature, player);
        return !creature.IsDead;
    }

    void OnDeath(Player player, Creature creature)
    {
        creature.SetTarget(null, room.Now);
        inventory.Scatter(creature.Kind.Drops, creature.PositionAt(room.Now));
        quests.AddProgress(player, creature.Kind.Prefab, 1);
        creatures.OnKilled(creature, player);
    }

    void Fight(Creature creature, FightSkill skill, double now)
    {
        var position = creature.PositionAt(now);
        if (creature is { Target: null, IsReturning: false } && skill.Sight > 0 && !(creature.Kind.Nocturnal && creatures.IsResting(creature)))
        {
            var intruder = creature.Viewers.FirstOrDefault(player =>
                !player.IsGhost && now - arrivals[player] > ArrivalProtection && Vector2.Distance(player.PositionAt(now), position) < skill.Sight
                && !Avoids(creature, player));
            creature.SetTarget(intruder, now);
        }
        if (creature.Target is not { } target)
            return;
        if (Avoids(creature, target))
        {
            Flee(creature, target);
            return;
        }
        if (target.IsGhost || !creature.Viewers.Contains(target) || Vector2.Distance(position, creature.Home) > MaxChaseDistance)
        {
            creature.SetTarget(null, now);
            return;
        }
        var goal = target.PositionAt(now);
        float reach = skill.Reach + creature.Radius;
        if (!creature.Chase(now, goal, reach, skill, creatures.Terrain) || Vector2.Distance(position, goal) >= reach + skill.Slack)
            return;
        int damage = inventory.ReduceDamage(target, (int)MathF.Round(skill.Damage * buffs.DamageTakenFactor(target)));
        vitals.Damage(target, damage, creature.Kind.Prefab, struck: true);
        if (skill.Buff.Length > 0 && !target.IsGhost)
            buffs.Give(target, skill.Buff);
        target.ShowProjectile(HitEffect, creature);
        SendDamage(target, damage);

        // Otherwise, the creature would follow a player who respawns before the next tick.
        if (target.IsGhost)
            creature.SetTarget(null, now);
    }

    void Flee(Creature creature, Player player)
    {
        creature.SetTarget(null, room.Now);
        if (creature.Flee(room.Now, player.PositionAt(room.Now), creatures.Terrain))
            creature.SendMovement(room.Now);
    }

    /// <summary>Nocturnal creatures avoid players who stand in the light.</summary>
    bool Avoids(Creature creature, Player player) => creature.Kind.Nocturnal && temperature?.IsLit(player.PositionAt(room.Now)) == true;

    static void SendDamage(Entity target, int damage) =>
        target.Broadcast(ServerMessageID.ServerShowTakeDamage, new Server_Show_Take_Damage { ObjId = target.Id, Damage = damage });

    /// <summary>In a fight, clients play other music, disable some buttons, and attack the creatures that chase the player first.</summary>
    void SendCombatState(Player player, uint[] current, bool isReminderDue)
    {
        uint[] previous = chasers.GetValueOrDefault(player, []);
        chasers[player] = current;
        if (!current.SequenceEqual(previous))
            player.Send(ServerMessageID.ServerReverseHatredsRsp, new Server_ReverseHatreds_Rsp { ObjIds = { current } });
        bool isChased = current.Length > 0;
        if (isChased != previous.Length > 0 || isChased && isReminderDue)
            player.Send(ServerMessageID.ServerPropChange, CharacterAppearance.Change(player, (Property.PropFightState, isChased ? 1 : 0)));
    }
}
