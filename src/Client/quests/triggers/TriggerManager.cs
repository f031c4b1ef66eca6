using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Areas in which quests are accepted or handed in, as soon as the player or enough units of certain types are inside. The server can
/// add circular areas. These only notify scripts when the player enters or leaves them.
/// </summary>
[ForScripts]
public sealed class TriggerManager
{
    const double SecondsBetweenCounts = 0.5;

    /// <summary>Replaced instead of changed, like <see cref="triggerDic"/>: listeners may load other triggers during a check.</summary>
    TriggerDynamicCircle[] triggerDynamicList = [];

    double lastCountTime;

    /// <summary>The triggers of this world, by id. Scripts may turn them on and off.</summary>
    public Dictionary<int, Trigger> triggerDic { get; private set; } = [];

    static GameApp Game => GameApp.Instance;

    public void Initial()
    {
        GameEvents.UnitBaseCreated.Add(OnUnitCreated);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(_ => UpdateActiveTriggers());
    }

    /// <summary>Called when the player has entered a room.</summary>
    public void LoadTriggerData()
    {
        TriggerClear();
        var level = Game.GameData.CurLevelData;
        foreach (var row in DBManager.Getinstance().GetRestriggerList().Rows)
        {
            if (row.WorldType == (int)level.CurPlayModel
                && (level.CurPlayModel == WorldType.WorldPersonal || row.BelongTo == level.CurDungeonID)
                && row.EnterEvent.Length + row.ExitEvent.Length > 0)
                triggerDic[row.ID] = new Trigger(row);
        }
        UpdateActiveTriggers();
    }

    public void TriggerClear() => (triggerDic, triggerDynamicList) = ([], []);

    public void Update()
    {
        if (triggerDic.Count + triggerDynamicList.Length == 0 || Game.UnitManager.Self?.Skin is not { Position: var player })
            return;
        bool isCountDue = Clock.GameTime > lastCountTime + SecondsBetweenCounts;
        if (isCountDue)
            lastCountTime = Clock.GameTime;
        foreach (var trigger in triggerDic.Values)
        {
            trigger.DetectionOnUpdate();
            if (isCountDue)
                trigger.DetectionOnSecond();
        }
        foreach (var circle in triggerDynamicList)
            circle.Detection(player.X, player.Z);
    }

    public void UpdateTriggerPosition(Server_Trigger_Position_Ntf message)
    {
        GameEvents.LevelMsg_EnterTriggerDynamic.Raise(false); // The old circles disappear, so the player has left them.
        triggerDynamicList = [.. message.Position.Select(static position => new TriggerDynamicCircle(new Vector2(position.X, position.Z)))];
    }

    void UpdateActiveTriggers()
    {
        foreach (var trigger in triggerDic.Values)
            trigger.OnTaskRefresh();
    }

    void OnUnitCreated(uint objId)
    {
        if (Game.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit)
            return;
        foreach (var trigger in triggerDic.Values)
            trigger.DetectionOnCreatedUnit(unit);
    }

    /// <summary>An area from the server.</summary>
    sealed class TriggerDynamicCircle(Vector2 center)
    {
        const float Radius = 10;

        bool wasInside;

        public void Detection(float x, float z)
        {
            bool inside = Vector2.DistanceSquared(center, new Vector2(x, z)) < Radius * Radius;
            if (inside == wasInside)
                return;
            wasInside = inside;
            GameEvents.LevelMsg_EnterTriggerDynamic.Raise(inside);
        }
    }
}
