using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The skills of players. One of them depends on the weapon in hand.</summary>
sealed class Skills(Room room, Inventory inventory, Combat combat, Vitals vitals, Buffs buffs) : RoomSystem
{
    /// <summary>The skill of players whose weapon has none of its own, or who have no weapon.</summary>
    static readonly int defaultWeaponSkill = SkillKind.All["whirl"].Id;

    /// <summary>The skills that all players have.</summary>
    static readonly int[] commonSkills = [SkillKind.All["bind_wounds"].Id, SkillKind.All["war_cry"].Id];

    static readonly Dictionary<int, SkillKind> kinds = SkillKind.All.Values.ToDictionary(kind => kind.Id);

    readonly Dictionary<Player, int> weaponSkills = [];

    /// <summary>The slow skills that players are casting, and since when. Other skills don't interrupt them.</summary>
    readonly Dictionary<Player, (Client_Player_Attack_Req Request, double Since)> casts = [];

    public override void Start()
    {
        room.On(ClientMessageID.ClientPlayerAttackReq, Client_Player_Attack_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerPlayerAttackRsp, new Server_Player_Attack_Rsp
            {
                Result = Begin(player, request) ? Done : Rejected,
            }));
    }

    public override void Enter(Player player)
    {
        weaponSkills[player] = WeaponSkillOf(player);
        foreach (int skill in commonSkills.Prepend(weaponSkills[player]))
            SendSkill(player, skill);
    }

    public override void Leave(Player player)
    {
        weaponSkills.Remove(player);
        casts.Remove(player);
    }

    public override void Tick(double seconds)
    {
        room.ForEach(room.Players, player => ChangeWeaponSkill(player, WeaponSkillOf(player)));
        room.ForEach(casts.ToArray(), cast =>
        {
            var (player, (request, since)) = cast;
            bool hasWalked = player.Walk.Since > since;
            if (hasWalked || player.IsGhost)
                casts.Remove(player);
            else if (room.Now - since >= kinds[request.Skillid].Casts)
            {
                casts.Remove(player);
                Cast(player, request);
            }
        });
    }

    /// <summary>The <see cref="Room.UnixTime"/> at which the player last cast each skill, in any room.</summary>
    static Dictionary<int, double> LastCastsOf(Player player) => player.Role.Part<Dictionary<int, double>>("casts");

    /// <returns>In seconds; 0 if the player can use the skill.</returns>
    double CooldownOf(Player player, int skill)
    {
        double elapsed = room.UnixTime - LastCastsOf(player).GetValueOrDefault(skill, double.NegativeInfinity);

        // After a correction of the system clock, the last cast may be in the future.
        return elapsed < 0 ? 0 : Math.Max(0, kinds[skill].Rests - elapsed);
    }

    int WeaponSkillOf(Player player) =>
        inventory.Worn(player, EquipSlot.Weapon)?.ItemKind.SkillId is { } weaponSkill and not 0 ? weaponSkill : defaultWeaponSkill;

    /// <summary>Replaces the skill of the previous weapon.</summary>
    void ChangeWeaponSkill(Player player, int skill)
    {
        if (weaponSkills[player] == skill)
            return;
        if (casts.TryGetValue(player, out var cast) && cast.Request.Skillid == weaponSkills[player])
            casts.Remove(player);
        player.Send(ServerMessageID.ServerForgetSkillRsp, new Server_ForgetSkill_Rsp { Skillid = weaponSkills[player] });
        weaponSkills[player] = skill;
        SendSkill(player, skill);
    }

    void SendSkill(Player player, int skill) => player.Send(ServerMessageID.ServerLearnSkillRsp, new Server_LearnSkill_Rsp
    {
        Skill = Describe(player, skill),
    });

    void SendCooldown(Player player, int skill) =>
        player.Send(ServerMessageID.ServerUpdateSkillRsp, new Server_UpdateSkill_Rsp { Skills = { Describe(player, skill) } });

    Skill_Info Describe(Player player, int skill) =>
        new() { Skillid = skill, Skillleftcd = (int)(CooldownOf(player, skill) * 1000) };

    bool Begin(Player player, Client_Player_Attack_Req request)
    {
        int skill = request.Skillid;
        if (player.IsGhost || skill != weaponSkills[player] && !commonSkills.Contains(skill))
            return false;
        if (CooldownOf(player, skill) > 0)
        {
            SendCooldown(player, skill); // The client's clock may be ahead.
            return false;
        }
        if (casts.TryGetValue(player, out var cast) && cast.Request.Skillid == skill && player.Walk.Since <= cast.Since)
            return true; // Players who press the key once too often lose no time.
        player.PlayAnimation(kinds[skill].Animation);
        if (kinds[skill].Casts == 0)
            Cast(player, request);
        else
            casts[player] = (request, room.Now);
        return true;
    }

    void Cast(Player player, Client_Player_Attack_Req request)
    {
        double now = room.Now;
        var kind = kinds[request.Skillid];
        LastCastsOf(player)[request.Skillid] = room.UnixTime;
        player.Save();
        SendCooldown(player, request.Skillid);
        player.SetAnimationState(kind.Sounds);
        var position = player.PositionAt(now);
        foreach (int target in request.TargetObjIds.Distinct())
        {
            if (room.Find((uint)target) is not Creature creature
                || Vector2.Distance(creature.PositionAt(now), position) > kind.Reach + creature.Radius)
                continue;
            creature.ShowProjectile(Combat.HitEffect, player);
            combat.Hit(player, creature, kind.Damage);
        }
        if (kind.Health > 0)
            vitals.Apply(player, new Meal(Health: kind.Health));
        if (kind.Buff.Length > 0)
            buffs.Give(player, kind.Buff);
    }
}
