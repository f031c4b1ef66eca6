/*
 * Lets players use skills that strike creatures, heal or give buffs, with a time to prepare and a
 * time to rest. A request goes to Begin, which checks it and notes it in casts; Cast then carries
 * it out, at once if there is nothing to prepare, or else from Tick. Being hurt or walking in the
 * meantime breaks it off. Tick also compares the weapon in hand with the skill in arts and swaps
 * the skill when they differ, so Enter must have filled arts first.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// What players can do besides work and blows, now and then. One of their skills is that of the weapon in their hand.
/// </summary>
sealed class Skills : RoomSystem
{
    const int Done = 0;
    const int Refused = 1;

    /// <summary>What one can do with any weapon, or none.</summary>
    const int Whirl = 1;

    static readonly int[] always = [2, 3];

    /// <summary>
    /// By the id of the skill. Lookups throw for a missing id, so the skills of weapons, Whirl and
    /// those in always need an entry.
    /// </summary>
    static readonly Dictionary<int, SkillKind> kinds = Json.Table<Dictionary<int, SkillKind>>("skills");

    readonly Room room;
    readonly Belongings belongings;
    readonly Fights fights;
    readonly Vitals vitals;
    readonly Buffs buffs;

    /// <summary>By role: when it can use a skill again. That comes no sooner for who leaves and comes back.</summary>
    readonly Dictionary<(ulong Role, int Skill), double> rests = [];

    /// <summary>By player: the skill of what is in his hand.</summary>
    readonly Dictionary<Player, int> arts = [];

    /// <summary>What each player is about to do, since when.</summary>
    readonly Dictionary<Player, (Client_Player_Attack_Req Request, double Since)> casts = [];

    public Skills(Room room, Belongings belongings, Fights fights, Vitals vitals, Buffs buffs)
    {
        (this.room, this.belongings, this.fights, this.vitals, this.buffs) = (room, belongings, fights, vitals, buffs);
        vitals.Suffered += player => casts.Remove(player);
        // Done means that the skill has begun. One without preparation is cast inside Begin, so
        // its other messages go out before this answer.
        room.On(ClientMessageID.ClientPlayerAttackReq, Client_Player_Attack_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerPlayerAttackRsp, new Server_Player_Attack_Rsp
            {
                Result = Begin(player, request) ? Done : Refused,
            }));
    }

    public override void Enter(Player player)
    {
        arts[player] = ArtOf(player);
        foreach (int skill in always.Prepend(arts[player]))
            Teach(player, skill);
    }

    public override void Leave(Player player)
    {
        arts.Remove(player);
        casts.Remove(player);
    }

    public override void Tick(double seconds)
    {
        room.ForEach(room.Players, player => TakeUp(player, ArtOf(player)));
        // Cast and the check for walking remove entries, hence the copy.
        room.ForEach(casts.ToArray(), one =>
        {
            var (player, (request, since)) = one;
            if (player.Walk.Since > since)
                casts.Remove(player);
            else if (room.Now - since >= kinds[request.Skillid].Casts)
                Cast(player, request);
        });
    }

    /// <summary>
    /// Gives 0 for a skill that hasn't been used, so there is nothing to wait for.
    /// </summary>
    double RestOf(Player player, int skill) => rests.GetValueOrDefault((player.Role.Card.RoleId, skill));

    /// <summary>
    /// Empty hands and weapons whose skill is 0 both lead to Whirl.
    /// </summary>
    int ArtOf(Player player) =>
        belongings.Worn(player, EquipSlot.Weapon)?.Good.Skill is { } art and not 0 ? art : Whirl;

    /// <summary>Another weapon takes the place of the one before, and so does its skill.</summary>
    void TakeUp(Player player, int art)
    {
        if (arts[player] == art)
            return;
        // Has to come before arts changes, as it names the old skill.
        player.Send(ServerMessageID.ServerForgetSkillRsp, new Server_ForgetSkill_Rsp { Skillid = arts[player] });
        arts[player] = art;
        Teach(player, art);
    }

    /// <summary>
    /// The client gets the remaining rest in milliseconds: with an end at 12.5 and now at 10, that
    /// is 2500.
    /// </summary>
    void Teach(Player player, int skill) => player.Send(ServerMessageID.ServerLearnSkillRsp, new Server_LearnSkill_Rsp
    {
        Skill = new Skill_Info
        {
            Skillid = skill, Skillleftcd = (int)(Math.Max(0, RestOf(player, skill) - room.Now) * 1000),
        },
    });

    bool Begin(Player player, Client_Player_Attack_Req request)
    {
        int skill = request.Skillid;
        if (player.IsGhost || skill != arts[player] && !always.Contains(skill) || RestOf(player, skill) > room.Now)
            return false;
        player.PlayAnimation(kinds[skill].Animation);
        // Replaces a skill that is still being prepared. The rest starts only in Cast, so one that
        // is broken off can be tried again at once.
        casts[player] = (request, room.Now);
        if (kinds[skill].Casts == 0)
            Cast(player, request);
        return true;
    }

    void Cast(Player player, Client_Player_Attack_Req request)
    {
        casts.Remove(player);
        double now = room.Now;
        var kind = kinds[request.Skillid];
        rests[(player.Role.Card.RoleId, request.Skillid)] = now + kind.Rests;
        player.Send(ServerMessageID.ServerUpdateSkillRsp, new Server_UpdateSkill_Rsp
        {
            Skills = { new Skill_Info { Skillid = request.Skillid, Skillleftcd = (int)(kind.Rests * 1000) } },
        });
        player.SetAnimationState(kind.Sounds);
        var from = player.PositionAt(now);
        // A target that the client names twice is struck once.
        foreach (int target in request.TargetObjIds.Distinct())
        {
            // Reach counts to the creature's edge: with a reach of 3 and a radius of 0.5, its
            // middle may be 3.5 away.
            if (room.Find((uint)target) is not Creature creature
                || Vector2.Distance(creature.PositionAt(now), from) > kind.Reach + creature.Radius)
                continue;
            creature.ShowProjectile(Fights.HitEffect, player);
            fights.Strike(player, creature, kind.Damage);
        }
        // Health and buff come even if no target was hit.
        if (kind.Health > 0)
            vitals.Feed(player, new Meal(Health: kind.Health));
        if (kind.Buff.Length > 0)
            buffs.Give(player, kind.Buff);
    }
}
