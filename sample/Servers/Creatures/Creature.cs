using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>An animal, monster or NPC. It wanders around its home, rests and keeps away from players. Times are in seconds.</summary>
sealed class Creature(CreatureKind kind, Vector2 home, int heading) : Entity
{
    /// <summary>The client's flag for creatures that can be attacked.</summary>
    const int HasHealth = 1;

    /// <summary>The client's type for creatures and NPCs.</summary>
    const int NotAPlayer = 2;

    // The types of movement, as clients number them.
    const int Walks = 0;
    const int Stops = 2;
    const int GoesTo = 3;

    const string Death = "death";

    /// <summary>How much faster it runs than it walks.</summary>
    const float RunFactor = 1.8f;

    /// <summary>It regains its health if nobody hits it for this long.</summary>
    const double TimeToHeal = 30;

    /// <summary>How near to its home it must return. If it stopped farther away, it could get stuck behind an obstacle.</summary>
    const float HomeRadius = 0.3f;

    /// <summary>How often it adjusts its path to the player that it chases.</summary>
    const double ChaseInterval = 0.4;

    Walk walk = new(home, Since: 0, heading, Speed: 0);

    /// <summary>When the current action ends. The creature stops walking then, even if the server's next tick is late.</summary>
    double actionEnd;

    string animation = CreatureKind.Idle;
    bool hasGreeted;
    int health = kind.Health;
    double lastHit;

    /// <summary>Null if it can't talk.</summary>
    readonly Npc? npc = Npc.All.GetValueOrDefault(kind.Prefab);

    /// <summary>When the current attack lands; 0 if it isn't attacking.</summary>
    double hitTime;

    public CreatureKind Kind => kind;

    public Vector2 Home => home;

    public int Health => health;

    public override IReadOnlyList<Com_Actions> Actions => health > 0 ? [Com_Actions.Attack] : npc != null ? [Com_Actions.Npcaction] : [];

    public override float Radius => kind.Room;

    /// <summary>The player that it chases.</summary>
    public Player? Target { get; private set; }

    /// <summary>Whether it is on its way home after a chase or a flight.</summary>
    public bool IsReturning { get; private set; }

    public bool IsDead => kind.Health > 0 && health == 0;

    /// <summary>Whether it is dead and no longer in the room.</summary>
    public bool IsRemoved { get; set; }

    public double DeathTime { get; private set; }

    public override Vector2 PositionAt(double now) => walk.PositionAt(Math.Min(now, actionEnd));

    public override void Show(Player viewer, double now)
    {
        viewer.Send(ServerMessageID.ServerCreatureAppear, Appear(now));
        if (!IsDead)
            viewer.Send(ServerMessageID.ServerPosSync, Describe(now));
    }

    /// <summary>It is peaceful if it doesn't attack by itself, and nobody has hurt it.</summary>
    int Camp => kind.Fight is { Sight: > 0 } || health < kind.Health ? 0 : CharacterAppearance.PeacefulCamp;

    Server_Pos_Sync Describe(double now)
    {
        var (x, z) = Hundredths(PositionAt(now));
        return new Server_Pos_Sync
        {
            ObjId = Id,
            X = x,
            Z = z,
            Direction = walk.Heading,
            Speed = walk.Speed,
            Action = animation,
            Type = walk.Speed > 0 ? Walks : Stops,
        };
    }

    Server_Creature_Appear Appear(double now)
    {
        var (x, z) = Hundredths(PositionAt(now));
        return new Server_Creature_Appear
        {
            X = x,
            Z = z,
            Creature = new Common_Creature
            {
                Type = NotAPlayer,
                UserObjId = Id,
                Prefab = kind.Prefab,
                NpcConfigid = npc?.Number ?? 0,
                CollidesType = (int)Collision_Type.Characters,
                PhysicsRange = (int)(kind.Room * 100),
                Actions = { Actions },
                Animname = IsDead ? Death : animation,
                AnimIsloop = !IsDead,
                AnimPercent = IsDead ? 100 : 0,
                Animupdate = kind.Looks == null ? null : new Server_AnimState_Update { ObjId = Id, Build = "player_nude" },
                Prop = new Server_Prop
                {
                    ObjId = Id,
                    Avatar = kind.Looks,
                    PropertyInt =
                    {
                        CharacterAppearance.Value(Property.PropHealthCurrent, kind.Health == 0 ? 1 : health),
                        CharacterAppearance.Value(Property.PropHealthMax, Math.Max(1, kind.Health)),
                        CharacterAppearance.Value(Property.PropCompFlag, kind.Health == 0 ? 0 : HasHealth),
                        CharacterAppearance.Value(Property.PropFightCamp, Camp),
                        CharacterAppearance.Value(Property.PropPosX, x),
                        CharacterAppearance.Value(Property.PropPosZ, z),
                        CharacterAppearance.Value(Property.PropRotation, walk.Heading),
                        CharacterAppearance.Value(Property.PropSpeed, kind.Speed),
                        CharacterAppearance.Value(Property.PropShadowsize, kind.Shadow),
                        CharacterAppearance.Value(Property.PropFaced, CharacterAppearance.FromFourSides),
                    },
                },
            },
        };
    }

    /// <summary>Sends the current movement or animation. On clients, the creature walks on until they receive something else.</summary>
    public void SendMovement(double now)
    {
        BroadcastToOthers(ServerMessageID.ServerPosSync, Describe(now));
        if (walk.Speed > 0)
            return;

        // Clients have let it walk on until now, so they also need the position where it has stopped.
        var (x, z) = Hundredths(PositionAt(now));
        BroadcastToOthers(ServerMessageID.ServerPosSync, new Server_Pos_Sync
        {
            ObjId = Id, X = x, Z = z, Direction = walk.Heading, Speed = kind.Speed, Type = GoesTo,
        });
    }

    public void PlayVoice() => BroadcastToOthers(
        ServerMessageID.ServerPlaySoundNtf, new Server_PlaySound_Ntf { ObjId = (int)Id, Sound = kind.Voice });

    /// <summary>Decides what to do next.</summary>
    /// <param name="player">The position of the nearest player.</param>
    /// <param name="light">The radius of the light around that player, which it avoids.</param>
    /// <param name="resting">Whether its kind rests at this time of day.</param>
    /// <returns>Whether it does something else than before.</returns>
    public bool Tick(double now, Vector2 player, float light, bool resting, Terrain terrain, Random random)
    {
        var position = PositionAt(now);
        float distance = Vector2.Distance(position, player);
        if (distance < Math.Max(kind.Shy, light) && walk.Speed <= kind.Speed && Flee(now, player, terrain))
            return true;
        if (kind.Greeting != null && Greet(now, position, player, distance))
            return true;
        if (now < actionEnd)
            return false;
        IsReturning = kind.Roams > 0 && Vector2.Distance(position, home) > (IsReturning ? HomeRadius : kind.Roams);
        if (IsReturning)
            return Follow(now, home, near: 0, terrain);
        if (walk.Speed == 0 && !resting && kind.Roams > 0 && random.Next(3) > 0 && Wander(now, position, terrain, random))
            return true;
        bool turns = kind.Roams == 0;
        string next = walk.Speed == 0 && !resting && kind.Pastime != null && random.Next(2) == 0 ? kind.Pastime : CreatureKind.Idle;
        StartAction(now, position, turns ? random.Next(8) * 45 : walk.Heading, speed: 0, next, seconds: 3 + random.NextDouble() * 6);
        return true;
    }

    /// <summary>Stops and looks at a player.</summary>
    public void LookAt(double now, Vector2 player, double seconds)
    {
        var position = PositionAt(now);
        StartAction(now, position, Walk.Angle(player - position), speed: 0, CreatureKind.Idle, seconds);
        BroadcastToOthers(ServerMessageID.ServerPosSync, Describe(now));
    }

    public void TakeDamage(int damage, double now)
    {
        lastHit = now;
        SetHealth(Math.Max(0, health - damage));
        if (IsDead)
        {
            // Otherwise, clients would let the body run on.
            StartAction(now, PositionAt(now), walk.Heading, speed: 0, CreatureKind.Idle, seconds: 0);
            SendMovement(now);
        }
        string state = IsDead ? Death : "hurt";
        SetAnimationState(state);
        PlayAnimation(state);
        if (!IsDead)
            return;
        DeathTime = now;
        Broadcast(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Id });
    }

    /// <summary>Heals it if nobody has hit it for a while.</summary>
    public void Regenerate(double now)
    {
        if (health > 0 && health < kind.Health && now - lastHit > TimeToHeal)
            SetHealth(kind.Health);
    }

    void SetHealth(int newHealth)
    {
        health = newHealth;
        Broadcast(ServerMessageID.ServerPropChange, CharacterAppearance.Change(
            this, (Property.PropHealthCurrent, health), (Property.PropFightCamp, Camp)));
    }

    /// <summary>Makes it dead because it was killed before the room started.</summary>
    public void RestoreDeath(double respawnTime) => (health, IsRemoved, DeathTime) = (0, true, respawnTime - kind.Returns);

    /// <summary>Restores the wounds from before the room started.</summary>
    public void RestoreHealth(int saved, double now) => (health, lastHit) = (saved, now);

    public void Respawn()
    {
        (health, IsRemoved) = (kind.Health, false);
        Id = 0; // The room assigns a new one.
        StartAction(now: 0, home, walk.Heading, speed: 0, CreatureKind.Idle, seconds: 0);
    }

    /// <summary>
    /// Chases the player who hit it. It doesn't interrupt an attack on another player; otherwise, two players could keep it from ever
    /// attacking.
    /// </summary>
    public void Retaliate(Player attacker, double now)
    {
        if (Target == null || walk.Speed > 0 || now >= actionEnd)
            SetTarget(attacker, now);
    }

    /// <summary>Chases a player, or nobody any more. This interrupts what it was doing.</summary>
    public void SetTarget(Player? target, double now)
    {
        if (target == Target)
            return;
        Target = target;
        IsReturning = target == null;
        hitTime = 0;
        StartAction(now, PositionAt(now), walk.Heading, speed: 0, CreatureKind.Idle, seconds: 0);
    }

    /// <summary>Runs after a player and attacks within range.</summary>
    /// <returns>Whether an attack lands now.</returns>
    public bool Chase(double now, Vector2 goal, float reach, FightSkill skill, Terrain terrain)
    {
        if (hitTime > 0 && now >= hitTime)
        {
            hitTime = 0;
            return true;
        }
        if (now < actionEnd)
            return false;
        var position = PositionAt(now);
        float distance = Vector2.Distance(position, goal);
        int heading = distance == 0 ? walk.Heading : Walk.Angle(goal - position);
        if (distance > reach)
        {
            Run(now, position, heading, ChaseInterval, terrain);
            SendMovement(now);
            return false;
        }
        StartAction(now, position, heading, speed: 0, CreatureKind.Idle, skill.Every);
        hitTime = now + skill.Hits;
        SendMovement(now);
        PlayAnimation("attack_loop");
        SetAnimationState("attack");
        return false;
    }

    /// <summary>Stays close to a position.</summary>
    /// <param name="near">How close it needs to be.</param>
    /// <returns>Whether it does something else than before.</returns>
    public bool Follow(double now, Vector2 goal, float near, Terrain terrain)
    {
        if (now < actionEnd)
            return false;
        var position = PositionAt(now);
        float distance = Vector2.Distance(position, goal);
        if (distance <= near)
        {
            if (walk.Speed == 0)
                return false;
            StartAction(now, position, walk.Heading, speed: 0, CreatureKind.Idle, seconds: 0);
        }
        else
            Run(now, position, Walk.Angle(goal - position), Math.Min(ChaseInterval, distance * 100 / (kind.Speed * RunFactor)), terrain);
        return true;
    }

    /// <summary>Runs around obstacles if there is a way.</summary>
    void Run(double now, Vector2 position, int heading, double seconds, Terrain terrain)
    {
        int speed = (int)(kind.Speed * RunFactor);
        foreach (int detour in (ReadOnlySpan<int>)[0, 40, -40, 80, -80])
        {
            if (!terrain.IsOpen(position, position + Walk.Direction(heading + detour) * (float)(speed / 100.0 * seconds), radius: 0))
                continue;
            StartAction(now, position, heading + detour, speed, "run_loop", seconds);
            return;
        }
        StartAction(now, position, heading, speed: 0, CreatureKind.Idle, ChaseInterval);
    }

    /// <summary>On clients, the previous animation continues afterwards.</summary>
    public override void PlayAnimation(string animation)
    {
        base.PlayAnimation(animation);
        if (!IsDead)
            BroadcastToOthers(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play
            {
                ObjId = Id, Animname = this.animation, Isloop = true, Ispush = true,
            });
    }

    /// <returns>Whether there is a way to escape.</returns>
    public bool Flee(double now, Vector2 player, Terrain terrain)
    {
        var position = PositionAt(now);
        const float distance = 5;
        int away = Walk.Angle(position - player);
        foreach (int detour in (ReadOnlySpan<int>)[0, 35, -35, 70, -70, 100, -100])
        {
            if (!terrain.IsOpen(position, position + Walk.Direction(away + detour) * distance, kind.Room))
                continue;
            int speed = (int)(kind.Speed * RunFactor);
            StartAction(now, position, away + detour, speed, kind.Flight, distance * 100 / speed);
            return true;
        }
        return false;
    }

    /// <summary>Greets players once each time they come near.</summary>
    bool Greet(double now, Vector2 position, Vector2 player, float distance)
    {
        const float greetingDistance = 3.5f;
        const float partingDistance = 7;
        if (hasGreeted)
        {
            hasGreeted = distance < partingDistance;
            return false;
        }
        if (distance > greetingDistance)
            return false;
        hasGreeted = true;
        StartAction(now, position, Walk.Angle(player - position), speed: 0, kind.Greeting!, seconds: 2.4);
        return true;
    }

    bool Wander(double now, Vector2 position, Terrain terrain, Random random)
    {
        const float shortest = 1;
        var goal = home + Walk.Direction(random.Next(360)) * kind.Roams * random.NextSingle();
        float distance = Vector2.Distance(position, goal);
        if (distance < shortest || !terrain.IsOpen(position, goal, kind.Room))
            return false;
        StartAction(now, position, Walk.Angle(goal - position), kind.Speed, "run_loop", distance * 100 / kind.Speed);
        return true;
    }

    void StartAction(double now, Vector2 position, int direction, int speed, string animation, double seconds)
    {
        walk = new Walk(position, now, (direction % 360 + 360) % 360, speed);
        (this.animation, actionEnd) = (animation, now + seconds);
    }

    static (int X, int Z) Hundredths(Vector2 position) => ((int)MathF.Round(position.X * 100), (int)MathF.Round(position.Y * 100));
}
