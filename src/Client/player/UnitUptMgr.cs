using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Reports to windows when the player approaches or leaves bosses, NPCs and the targets of skills.</summary>
[ForScripts]
public sealed class UnitUptMgr
{
    /// <summary>The precondition of skills that need one of their targets nearby.</summary>
    const int WithTargetNear = 1;

    readonly FUIActionIdAppearMsg talkMessage = new();

    /// <summary>Units that were reported as ready to talk.</summary>
    readonly HashSet<uint> talkers = [];

    /// <summary>Null until the first update in a level.</summary>
    bool? isInLightRange;

    static UnitManager Units => GameApp.Instance.UnitManager;

    static ResgamesettingListImp Settings => DBManager.Getinstance().GetResgamesettingList();

    // Squared distances.
    float BossRange => field == 0 ? field = Settings.GetNumber("BOSS_TRIGGER_RANGE", 400) : field;

    float NpcRange => field == 0 ? field = Settings.GetNumber("NPC_TRIGGER_RANGE", 37.21f) : field;

    public void OnUpdate()
    {
        if (Units.Self is not { Alive: true } player)
            return;
        bool canTalk = player.Data.CanAction(Com_Actions.Npcaction);

        // Listeners may add or remove units.
        for (int i = 0; i < Units.UnitLst.Count; i++)
        {
            var unit = Units.UnitLst[i];
            if (!unit.Alive || unit == player)
                continue;
            if (unit.Data is { IsBoss: true } or { NpcConfigId: not 0 } && InteractionHelper.CheckInLightArea(unit))
                WatchRange(unit);
            if (canTalk && unit.Alive && unit.Data.CanAction(Com_Actions.Npcaction) && InteractionHelper.CheckInLightArea(unit)
                && talkers.Add(unit.Data.UserObjId))
                talkMessage.SendFUIMsg((int)unit.Data.UserObjId, Com_Actions.Npcaction, hasAction: true);
        }
        foreach (uint id in talkers)
        {
            if (canTalk && Units.GetUnitByObjId(id) is { Alive: true } unit && unit.Data.CanAction(Com_Actions.Npcaction)
                && InteractionHelper.CheckInLightArea(unit))
                continue;
            talkers.Remove(id);
            talkMessage.SendFUIMsg((int)id, Com_Actions.Npcaction, hasAction: false);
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

    /// <summary>The first check of a unit only reports that it is out of range, or that it is a boss in range.</summary>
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

    /// <summary>Enables or disables skills that need a target nearby, or a locked target.</summary>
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
            var (isPossible, wasPossible) = (found != 0, skill.SkillTarget != 0);
            if (isPossible != wasPossible)
                (isPossible ? GameEvents.SetSkillButtonEnable : GameEvents.SetSkillButtonDisable).Raise(skill.ID);
            skill.SkillTarget = found;
        }
        player.CheckPrecondition(force: false);
    }

    /// <summary>An action with a unit has become possible or impossible. The record is reused.</summary>
    [ForScripts]
    public sealed class FUIActionIdAppearMsg
    {
        public int ID { get; internal set; }

        public Com_Actions Action { get; internal set; }

        public bool HasAction { get; internal set; }

        public void SendFUIMsg(int unitId, Com_Actions action, bool hasAction)
        {
            (ID, Action, HasAction) = (unitId, action, hasAction);
            GameEvents.FUIMsg_Unit_Action_Appear_Or_Disappear.Raise(this);
        }
    }
}
