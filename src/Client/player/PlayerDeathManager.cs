using Engine;
using Tovrin;

namespace Game;

/// <summary>The fallen members of the team, and how long their revival still takes. Scripts show it.</summary>
[ForScripts]
public sealed class PlayerDeathManager
{
    /// <summary>The squared distance within which the local player can help.</summary>
    const float ShowDistanceSqr = 25;

    /// <summary>Stands for the remaining time if nobody revives the player.</summary>
    const int NoHelp = -1;

    readonly Dictionary<uint, DeathInfo> shownDeaths = [];

    /// <summary>When each player will be revived, in real time. Only players whose revival has begun are listed.</summary>
    readonly Dictionary<uint, double> revivalEnds = [];

    public static PlayerDeathManager Instance => GameApp.Instance.PlayerDeathManager;

    /// <summary>The fallen players nearby. Each keeps the same object until they are revived.</summary>
    public List<DeathInfo> ShowBubbleList { get; } = [];

    /// <summary>Seconds that a revival takes.</summary>
    static float ReliveTime => field == 0
        ? field = DBManager.Getinstance().GetResgamesettingList().GetNumber("reborn_cast_chaneling", 3000) / 1000
        : field;

    public void ON_Server_BackToLife_Time(Server_BackToLife_Time message)
    {
        if (message.Uptime == NoHelp)
            revivalEnds.Remove(message.Objid);
        else
            revivalEnds[message.Objid] = Clock.RealTime + message.Uptime / 100.0;
    }

    public void Update()
    {
        if (GameApp.Instance.UnitManager.Self is not { Alive: true })
            return;
        ShowBubbleList.Clear();
        var actions = GameApp.Instance.InteractionManager;
        if (actions.MyTeammates.Count < 2)
            return;
        foreach (var unit in GameApp.Instance.UnitManager.UnitLst)
        {
            if (!unit.Alive || !actions.IsTeammate(unit))
                continue;
            if (!unit.IsGhost)
                shownDeaths.Remove(unit.Data.UserObjId);
            else if (!shownDeaths.ContainsKey(unit.Data.UserObjId))
                shownDeaths.Add(unit.Data.UserObjId, new DeathInfo(unit.Data.UserObjId));
        }
        foreach (var (id, info) in shownDeaths)
        {
            if (GameApp.Instance.UnitManager.GetUnitByObjId(id) is not { Alive: true } fallen || !UpdateCountdown(info))
                shownDeaths.Remove(id);
            else if (info.ShowBubble = fallen.SqrLengthWithHost <= ShowDistanceSqr)
                ShowBubbleList.Add(info);
        }
    }

    public void Clear()
    {
        shownDeaths.Clear();
        ShowBubbleList.Clear();
    }

    /// <returns>False if the player should be revived by now.</returns>
    bool UpdateCountdown(DeathInfo info)
    {
        bool helped = revivalEnds.TryGetValue(info.ObjID, out double end);
        info.LastTime = helped ? (float)(end - Clock.RealTime) : NoHelp;
        if (helped && info.LastTime < 0)
        {
            revivalEnds.Remove(info.ObjID);
            return false;
        }
        info.fillAmount = Math.Max(0, info.LastTime / ReliveTime);
        return true;
    }

    /// <summary>A fallen member of the team.</summary>
    [ForScripts]
    public sealed class DeathInfo(uint objId)
    {
        public uint ObjID => objId;

        /// <summary>Seconds until the revival is complete; -1 if nobody revives the player.</summary>
        public float LastTime { get; internal set; } = NoHelp;

        /// <summary>The local player is close enough to help.</summary>
        public bool ShowBubble { get; internal set; } = true;

        /// <summary>The remaining part of the revival, from 0 to 1.</summary>
        public float fillAmount { get; internal set; }
    }
}
