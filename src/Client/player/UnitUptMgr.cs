using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Notices what the player comes near to or gets away from, and tells windows of it.</summary>
[ForScripts]
public sealed class UnitUptMgr
{
    /// <summary>What a skill can need: one of its own targets nearby.</summary>
    const int WithTargetNear = 1;

    readonly FUIActionIdAppearMsg talk = new();

    /// <summary>Units of which windows know that they can be talked to.</summary>
    readonly HashSet<uint> talkers = [];

    /// <summary>None before the first look in a level.</summary>
    bool? isInLightRange;

    static UnitManager Units => GameApp.Instance.UnitManager;

    static ResgamesettingListImp Settings => DBManager.Getinstance().GetResgamesettingList();

    // Squared, in world units.
    float BossRange => field == 0 ? field = Settings.GetNumber("BOSS_TRIGGER_RANGE", 400) : field;

    float NpcRange => field == 0 ? field = Settings.GetNumber("NPC_TRIGGER_RANGE", 37.21f) : field;

    public void OnUpdate()
    {
        if (Units.Self is not { Alive: true } player)
            return;
        bool talks = player.Data.CanAction(Com_Actions.Npcaction);

        // Whoever hears of one may let others come or go.
        for (int i = 0; i < Units.UnitLst.Count; i++)
        {
            var unit = Units.UnitLst[i];
            if (!unit.Alive || unit == player)
                continue;
            if (unit.Data is { IsBoss: true } or { NpcConfigId: not 0 } && InteractionHelper.CheckInLightArea(unit))
                WatchRange(unit);
            if (talks && unit.Alive && unit.Data.CanAction(Com_Actions.Npcaction) && InteractionHelper.CheckInLightArea(unit)
                && talkers.Add(unit.Data.UserObjId))
                Tell(unit.Data.UserObjId, appears: true);
        }
        foreach (uint id in talkers)
        {
            if (talks && Units.GetUnitByObjId(id) is { Alive: true } unit && unit.Data.CanAction(Com_Actions.Npcaction)
                && InteractionHelper.CheckInLightArea(unit))
                continue;
            talkers.Remove(id);
            Tell(id, appears: false);
        }
        WatchSkills(player);
        bool lit = InteractionHelper.CheckInLightArea(player);
        if (lit != isInLightRange)
            GameEvents.FUIMsg_OnFullDarkStateChange.Raise(lit);
        isInLightRange = lit;
    }

    public void OnSceneChanged()
    {
        talkers.Clear();
        isInLightRange = null;
    }

    /// <summary>One that was never measured counts as near, but for bosses: their first sight is news.</summary>
    void WatchRange(UnitBase unit)
    {
        bool boss = unit.Data!.IsBoss;
        float range = unit.Data.NpcConfigId != 0 ? NpcRange : BossRange;
        float before = unit.BufferedDistance2PlayerSelf;
        float now = unit.BufferedDistance2PlayerSelf = unit.SqrLengthWithHost;
        if (now < range && before >= range || now <= range && before == 0 && boss)
        {
            GameEvents.InUnitTriggerRange.Raise(unit);
            if (boss)
                GameEvents.FUIMsg_MainWnd_NearBossInfo.Raise(unit);
        }
        else if (now >= range && before < range)
        {
            GameEvents.OutUnitTriggerRange.Raise(unit);
            if (boss)
                GameEvents.FUIMsg_MainWnd_FarBossInfo.Raise(unit);
        }
    }

    /// <summary>Some skills can only be used near their targets, others on whom the player keeps an eye on.</summary>
    static void WatchSkills(PlayerSelf player)
    {
        foreach (var skill in player.SkillContrainer)
        {
            if (skill is not { PreCondition: WithTargetNear, SkillTargets: { } possible })
                continue;
            int found = 0;
            foreach (int id in possible)
            {
                if (Units.GetUnitByObjId((uint)id) is { Alive: true } unit
                    && unit.SqrLengthWithHost <= skill.PreConditionParam1 * skill.PreConditionParam1)
                    found = id;
            }
            if (found != 0 != (skill.SkillTarget != 0))
                (found != 0 ? GameEvents.SetSkillButtonEnable : GameEvents.SetSkillButtonDisable).Raise(skill.ID);
            skill.SkillTarget = found;
        }
        player.CheckPrecondition(force: false);
    }

    void Tell(uint id, bool appears)
    {
        (talk.ID, talk.Action, talk.HasAction) = ((int)id, Com_Actions.Npcaction, appears);
        GameEvents.FUIMsg_Unit_Action_Appear_Or_Disappear.Raise(talk);
    }

    /// <summary>Something can be done with a unit from now on, or no longer. The record is the same each time.</summary>
    [ForScripts]
    public sealed class FUIActionIdAppearMsg
    {
        public int ID { get; internal set; }

        public Com_Actions Action { get; internal set; }

        public bool HasAction { get; internal set; }
    }
}
