using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What players can do besides work and blows, now and then.</summary>
sealed class Skills : Subject
{
    const int Done = 0;
    const int Refused = 1;

    static readonly Dictionary<int, SkillKind> kinds = Json.Table<Dictionary<int, SkillKind>>("skills");

    readonly Room room;
    readonly Fights fights;
    readonly Bodies bodies;
    readonly Buffs buffs;

    /// <summary>When somebody can use a skill again.</summary>
    readonly Dictionary<(Player Player, int Skill), double> rests = [];

    public Skills(Room room, Fights fights, Bodies bodies, Buffs buffs)
    {
        (this.room, this.fights, this.bodies, this.buffs) = (room, fights, bodies, buffs);
        room.On(ClientMessageID.ClientPlayerAttackReq, Client_Player_Attack_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerPlayerAttackRsp, new Server_Player_Attack_Rsp
            {
                Result = Cast(player, request) ? Done : Refused,
            }));
    }

    public override void Enter(Player player)
    {
        foreach (int skill in kinds.Keys)
            player.Send(ServerMessageID.ServerLearnSkillRsp, new Server_LearnSkill_Rsp { Skill = new Skill_Info { Skillid = skill } });
    }

    public override void Leave(Player player)
    {
        foreach (int skill in kinds.Keys)
            rests.Remove((player, skill));
    }

    bool Cast(Player player, Client_Player_Attack_Req request)
    {
        double now = room.Now;
        if (player.IsGhost || !kinds.TryGetValue(request.Skillid, out var kind)
            || rests.GetValueOrDefault((player, request.Skillid)) > now)
            return false;
        rests[(player, request.Skillid)] = now + kind.Rests;
        player.Send(ServerMessageID.ServerUpdateSkillRsp, new Server_UpdateSkill_Rsp
        {
            Skills = { new Skill_Info { Skillid = request.Skillid, Skillleftcd = (int)(kind.Rests * 1000) } },
        });
        player.Play(kind.Animation);
        player.Enter(kind.Sounds);
        var from = player.PlaceAt(now);
        foreach (int target in request.TargetObjIds)
        {
            if (room.Find((uint)target) is not Creature creature
                || Vector2.Distance(creature.PlaceAt(now), from) > kind.Reach + creature.Width)
                continue;
            creature.Burst(Fights.HitEffect, player);
            fights.Strike(player, creature, kind.Damage);
        }
        if (kind.Health > 0)
            bodies.Feed(player, new Meal(Health: kind.Health));
        if (kind.Buff.Length > 0)
            buffs.Give(player, kind.Buff);
        return true;
    }
}
