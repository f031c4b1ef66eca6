using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Numerics;
using Engine;
using Minimap;
using Tovrin;

namespace Game;

/// <summary>The people of the world that the player is in, and what each has for him.</summary>
[ForScripts]
public sealed class NPCManager : ILogout
{
    /// <summary>Who runs the activities.</summary>
    const int ActivityNpc = 213;

    const int ShortestName = 3;

    /// <summary>By what they are drawn as, as all lists here.</summary>
    readonly Dictionary<string, NpcPopCheck> npcPopCheck = [];

    /// <summary>Whom the player can win over: the number of the unit, and that of the row in the table of people.</summary>
    readonly Dictionary<uint, int> npcGradesTaskIds = [];

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>The rows in the table of people. None: read them again.</summary>
    [AllowNull]
    Dictionary<string, int> npcNameIndex
    {
        get => field ??= DBManager.Getinstance().GetResnpcscriptList().Rows
            .Where(static row => row.Prefabs.Length > 2).GroupBy(static row => row.Prefabs[1..^1])
            .ToDictionary(static same => same.Key, static same => same.Last().ID);
        set;
    }

    public void Initial()
    {
        Units.UnitMade += NPCComponent.AddTo;
        GameEvents.MinimapGenerate.Add(PlaceAll);
        GameEvents.UnitBaseCreated.Add(OnUnitCreated);
        GameEvents.OnUnitBaseDestroy.Add(OnUnitDestroy);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(_ => CheckAll());
        GameEvents.NPCPop_NPC_Pop_TaskCheck.Add(() => ForAll(static one => one.RefreshPop()));
        GameEvents.FUIMsg_Unit_Action_Appear_Or_Disappear.Add(OnActionChanged);
        GameEvents.GameDataConfigRefreshed.Add(() => npcNameIndex = null);
        var net = GNetManager.Instance;
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
        {
            if (((Server_Change_World)e.Data!).ErrCode == 0)
                OnLogoutClean();
        });
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerDayChangeNtf, _ => CheckAll());
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerPrestigeChangeNtf, _ => CheckAll());
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerNotifyIconAppear, e => ShowAgain((Server_Notify_Icon_Appear)e.Data!));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerIntimacyTaskNtf, e =>
        {
            var notice = (Server_Intimacy_Task_Ntf)e.Data!;
            npcGradesTaskIds[notice.ObjectId] = notice.TaskConfigId;
            AddNpcComponent(notice.ObjectId);
        });
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerCreatureDisappear, e =>
            npcGradesTaskIds.Remove(((Server_Creature_Disappear)e.Data!).ObjId));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskCreateNpcNtf, e => Place((Server_TaskCreateNpc_Ntf)e.Data!));
    }

    public bool IsNPC(uint objId) => Units.GetUnitByObjId(objId)?.Data is { } data && IsNPC(data.Prefab);

    public bool IsNPC(string prefab) => npcNameIndex.ContainsKey(prefab);

    public bool NpcIsExistCurrentWorld(string prefab) => npcPopCheck.ContainsKey(prefab);

    /// <param name="place">In hundredths.</param>
    public bool TryGetNPCMiniMapPos(string prefab, out GridPoint place)
    {
        place = npcPopCheck.GetValueOrDefault(prefab)?.MiniMapPostion ?? default;
        return npcPopCheck.ContainsKey(prefab);
    }

    /// <summary>Where things are sold that only friends may buy.</summary>
    public bool TryGetPrestigeNPCMiniMapPos(out GridPoint place)
    {
        var found = npcPopCheck.Values.FirstOrDefault(static one => one.PrestigeShop);
        place = found?.MiniMapPostion ?? default;
        return found != null;
    }

    /// <summary>For scripts: tells again whom the player can win over.</summary>
    public void InitNpcTaskCheckPopList()
    {
        foreach (uint objId in npcGradesTaskIds.Keys)
        {
            if (Units.GetUnitByObjId(objId)?.Component?.GetOrAddComponent<NpcGracesTaskCheck>() is { } favour)
                GameEvents.NpcPop_NPC_Pop_Update.Raise(favour.NpcState);
        }
    }

    public void AddNpcComponent(uint objId)
    {
        if (npcGradesTaskIds.TryGetValue(objId, out int configId) && Units.GetUnitByObjId(objId) is { Alive: true } unit)
            unit.Component!.GetOrAddComponent<NpcGracesTaskCheck>().InitData(objId, configId);
    }

    /// <summary>Numbers that are separated by commas. What is none is left out.</summary>
    internal static List<int> ReadTasks(string list)
    {
        var tasks = new List<int>();
        foreach (string piece in list.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            if (int.TryParse(piece, CultureInfo.InvariantCulture, out int task))
                tasks.Add(task);
            else
                Log.Error($"One of the people has a task \"{piece}\", which is no number");
        }
        return tasks;
    }

    void PlaceAll()
    {
        Clear();
        foreach (var (prefab, scriptId) in npcNameIndex)
        {
            if (prefab.Length >= ShortestName && MiniMapManager.FindNPC(prefab) is { } node)
                Add(prefab, scriptId, new Vector2(node.X, node.Z));
        }

        // Who stands before the player already may be on no map.
        foreach (var unit in Units.UnitLst)
            Meet(unit);
        GameEvents.NPC_On_NPC_Created.Raise();
    }

    /// <summary>Tasks bring people, too.</summary>
    void Place(Server_TaskCreateNpc_Ntf notice)
    {
        foreach (var one in notice.List)
        {
            if (npcPopCheck.TryGetValue(one.Name, out var known))
                known.MiniMapPostion = new GridPoint(one.X * 100, one.Z * 100);
            else if (npcNameIndex.TryGetValue(one.Name, out int scriptId))
                Add(one.Name, scriptId, new Vector2(one.X, one.Z));
            else
                Log.Error($"A task brings \"{one.Name}\", whom nobody knows");
        }
        GameEvents.NPC_On_NPC_Created.Raise();
    }

    void Add(string prefab, int scriptId, Vector2 place) =>
        npcPopCheck[prefab] = new NpcPopCheck(scriptId, prefab, place, scriptId == ActivityNpc);

    void OnUnitCreated(uint objId)
    {
        if (Meet(Units.GetUnitByObjId(objId)))
            GameEvents.NPC_On_NPC_Created.Raise();
        AddNpcComponent(objId);
    }

    /// <returns>Whether the unit is one of the people.</returns>
    bool Meet(UnitBase? unit)
    {
        if (unit is not { Alive: true } || unit.Component?.GetComponent<NPCComponent>() is not { } npc)
            return false;
        string prefab = unit.Data.Prefab;
        if (!npcPopCheck.ContainsKey(prefab))
            Add(prefab, npc.npcConfigId, new Vector2(unit.Skin.Position.X, unit.Skin.Position.Z));
        npcPopCheck[prefab].NpcObjID = unit.Data.UserObjId;
        return true;
    }

    void OnUnitDestroy(uint objId)
    {
        foreach (var one in npcPopCheck.Values)
        {
            if (one.NpcObjID != objId)
                continue;
            one.NpcObjID = 0;
            return;
        }
    }

    void OnActionChanged(UnitUptMgr.FUIActionIdAppearMsg change)
    {
        if (change.Action != Com_Actions.Npcaction)
            return;
        ForAll(one =>
        {
            if (one.NpcObjID == change.ID)
                one.NpcCanAction = change.HasAction;
        });
    }

    void ShowAgain(Server_Notify_Icon_Appear notice)
    {
        foreach (var icon in notice.Icon)
        {
            ForAll(one =>
            {
                if (one.NpcObjID != 0 && one.NpcObjID == icon.Id)
                    one.RefreshPop();
            });
        }
    }

    void CheckAll() => ForAll(static one => one.TaskCheck());

    public void OnLogoutClean()
    {
        Clear();
        npcGradesTaskIds.Clear();
    }

    void ForAll(Action<NpcPopCheck> act)
    {
        foreach (var one in npcPopCheck.Values)
            act(one);
    }

    void Clear()
    {
        ForAll(static one => one.Destroy());
        npcPopCheck.Clear();
    }
}
