/*
 * Keeps one NpcPopCheck per NPC prefab of the current world and passes quest, icon and action
 * changes on to these entries. Initial subscribes to the events that drive the rest: a generated
 * minimap rebuilds the entries, while created units and quest notices from the server add or
 * update them later. Register links an entry to its living unit through NpcObjID, and
 * OnUnitDestroy undoes the link. A second table, keyed by unit id, remembers whose favour can be
 * won until the unit exists to carry the component.
 */
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Numerics;
using Engine;
using Minimap;
using Tovrin;

namespace Game;

/// <summary>The NPCs of the current world, and the quests and shops that they have for the player.</summary>
[ForScripts]
public sealed class NPCManager : ILogout
{
    const int ActivityNpc = 213;

    const int MinNameLength = 3;

    /// <summary>The NPCs of this world with their icons, by prefab.</summary>
    readonly Dictionary<string, NpcPopCheck> npcPopCheck = [];

    /// <summary>NPCs whose favour the player can win: the unit's id, and the id of the row in the NPC table.</summary>
    readonly Dictionary<uint, int> npcGradesTaskIds = [];

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>The ids in the NPC table, by prefab, which is in quotes there. Set this to null to reload the table.</summary>
    [AllowNull]
    Dictionary<string, int> npcNameIndex
    {
        // Built on the first read after a reset. The quotes are cut off, so a prefab must have
        // more than two characters to leave a name. If several rows share a prefab, the last one
        // wins; without the grouping, ToDictionary would throw on the duplicate.
        get => field ??= DBManager.Getinstance().GetResnpcscriptList().Rows
            .Where(static row => row.Prefabs.Length > 2).GroupBy(static row => row.Prefabs[1..^1])
            .ToDictionary(static rows => rows.Key, static rows => rows.Last().ID);
        set;
    }

    public void Initial()
    {
        // Register recognises an NPC by its NPCComponent, so this handler has to give the unit
        // that component before the unit is registered.
        Units.UnitMade += NPCComponent.AddTo;
        GameEvents.MinimapGenerate.Add(LoadNpcs);
        GameEvents.UnitBaseCreated.Add(OnUnitCreated);
        GameEvents.OnUnitBaseDestroy.Add(OnUnitDestroy);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(_ => CheckQuests());
        GameEvents.NPCPop_NPC_Pop_TaskCheck.Add(() => ForAll(static npc => npc.RefreshPop()));
        GameEvents.FUIMsg_Unit_Action_Appear_Or_Disappear.Add(OnActionChanged);
        GameEvents.GameDataConfigRefreshed.Add(() => npcNameIndex = null);
        var net = GNetManager.Instance;
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
        {
            // With any other code the tables are kept as they are.
            if (((Server_Change_World)e.Data!).ErrCode == 0)
                OnLogoutClean();
        });
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerDayChangeNtf, _ => CheckQuests());
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerPrestigeChangeNtf, _ => CheckQuests());
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerNotifyIconAppear, e => RefreshIcons((Server_Notify_Icon_Appear)e.Data!));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerIntimacyTaskNtf, e =>
        {
            var notice = (Server_Intimacy_Task_Ntf)e.Data!;
            // Stored before the call because AddNpcComponent reads it from the table. If the unit
            // doesn't exist yet, the entry waits there and OnUnitCreated tries again.
            npcGradesTaskIds[notice.ObjectId] = notice.TaskConfigId;
            AddNpcComponent(notice.ObjectId);
        });
        // OnUnitDestroy leaves this table alone, so a unit that is destroyed and created again
        // under the same id still finds its entry until this message arrives.
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerCreatureDisappear, e =>
            npcGradesTaskIds.Remove(((Server_Creature_Disappear)e.Data!).ObjId));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskCreateNpcNtf, e => AddQuestNpcs((Server_TaskCreateNpc_Ntf)e.Data!));
    }

    public bool IsNPC(uint objId) => Units.GetUnitByObjId(objId)?.Data is { } data && IsNPC(data.Prefab);

    public bool IsNPC(string prefab) => npcNameIndex.ContainsKey(prefab);

    public bool NpcIsExistCurrentWorld(string prefab) => npcPopCheck.ContainsKey(prefab);

    /// <returns>The prefab of the NPC with this icon on the map; null if the icon isn't an NPC's.</returns>
    public string? FindByMapIcon(int iconId) => npcPopCheck.FirstOrDefault(npc => npc.Value.MapIconId == iconId).Key;

    /// <param name="position">The world coordinates, times 100.</param>
    public bool TryGetNPCMiniMapPos(string prefab, out GridPoint position)
    {
        // For an unknown prefab this is only the default value, so callers must look at the result
        // first.
        position = npcPopCheck.GetValueOrDefault(prefab)?.MiniMapPostion ?? default;
        return npcPopCheck.ContainsKey(prefab);
    }

    /// <summary>The position of an NPC who sells items that require prestige.</summary>
    public bool TryGetPrestigeNPCMiniMapPos(out GridPoint position)
    {
        var found = npcPopCheck.Values.FirstOrDefault(static npc => npc.PrestigeShop);
        position = found?.MiniMapPostion ?? default;
        return found != null;
    }

    /// <summary>For scripts: shows the icons of all NPCs whose favour the player can win.</summary>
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

    /// <summary>Parses quest ids that are separated by commas. Invalid ones are ignored.</summary>
    internal static List<int> ReadTasks(string list)
    {
        // For example, "3005,,x,3006" gives 3005 and 3006 and logs an error for x. An empty text
        // gives an empty list.
        var tasks = new List<int>();
        foreach (string piece in list.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            if (int.TryParse(piece, CultureInfo.InvariantCulture, out int task))
                tasks.Add(task);
            else
                Log.Error($"An NPC has the quest \"{piece}\", which isn't a number");
        }
        return tasks;
    }

    void LoadNpcs()
    {
        // Has to come first, because Add would replace old entries without destroying them.
        Clear();
        foreach (var (prefab, scriptId) in npcNameIndex)
        {
            if (prefab.Length >= MinNameLength && MiniMapManager.FindNPC(prefab) is { } node)
                Add(prefab, scriptId, new Vector2(node.X, node.Z));
        }

        // Some nearby NPCs are missing on the map.
        foreach (var unit in Units.UnitLst)
            Register(unit);
        GameEvents.NPC_On_NPC_Created.Raise();
    }

    /// <summary>Quests can create NPCs, too.</summary>
    void AddQuestNpcs(Server_TaskCreateNpc_Ntf notice)
    {
        foreach (var npc in notice.List)
        {
            // A known NPC is only moved, which keeps its entry and the link to its unit. The
            // position is stored times 100 here, so 12 becomes 1200, whereas Add takes plain world
            // coordinates.
            if (npcPopCheck.TryGetValue(npc.Name, out var existing))
                existing.MiniMapPostion = new GridPoint(npc.X * 100, npc.Z * 100);
            else if (npcNameIndex.TryGetValue(npc.Name, out int scriptId))
                Add(npc.Name, scriptId, new Vector2(npc.X, npc.Z));
            else
                Log.Error($"A quest creates the unknown NPC \"{npc.Name}\"");
        }
        GameEvents.NPC_On_NPC_Created.Raise();
    }

    /// <summary>
    /// Overwrites without calling Destroy on an earlier entry, so callers must make sure that the
    /// prefab has none.
    /// </summary>
    void Add(string prefab, int scriptId, Vector2 position) =>
        npcPopCheck[prefab] = new NpcPopCheck(scriptId, prefab, position, scriptId == ActivityNpc);

    void OnUnitCreated(uint objId)
    {
        if (Register(Units.GetUnitByObjId(objId)))
            GameEvents.NPC_On_NPC_Created.Raise();
        // Runs for units that aren't registered as NPCs, too, because favour depends on the unit's
        // id alone.
        AddNpcComponent(objId);
    }

    /// <returns>Whether the unit is an NPC.</returns>
    bool Register(UnitBase? unit)
    {
        if (unit is not { Alive: true } || unit.Component?.GetComponent<NPCComponent>() is not { } npc)
            return false;
        string prefab = unit.Data.Prefab;
        if (!npcPopCheck.ContainsKey(prefab))
            Add(prefab, npc.npcConfigId, new Vector2(unit.Skin.Position.X, unit.Skin.Position.Z));
        // An entry holds one unit. If units 7 and 8 share a prefab and register in this order, the
        // entry points to 8, and destroying 7 later doesn't change it.
        npcPopCheck[prefab].NpcObjID = unit.Data.UserObjId;
        return true;
    }

    void OnUnitDestroy(uint objId)
    {
        foreach (var npc in npcPopCheck.Values)
        {
            if (npc.NpcObjID != objId)
                continue;
            // 0 means that no unit is linked. The entry itself stays, so the NPC can still be
            // found on the map.
            npc.NpcObjID = 0;
            return;
        }
    }

    void OnActionChanged(UnitUptMgr.FUIActionIdAppearMsg change)
    {
        if (change.Action != Com_Actions.Npcaction)
            return;
        ForAll(npc =>
        {
            if (npc.NpcObjID == change.ID)
                npc.NpcCanAction = change.HasAction;
        });
    }

    void RefreshIcons(Server_Notify_Icon_Appear notice)
    {
        foreach (var icon in notice.Icon)
        {
            ForAll(npc =>
            {
                // Without the check for 0, an icon with the id 0 would match the entries that have
                // no unit.
                if (npc.NpcObjID != 0 && npc.NpcObjID == icon.Id)
                    npc.RefreshPop();
            });
        }
    }

    void CheckQuests() => ForAll(static npc => npc.TaskCheck());

    /// <summary>
    /// Also runs after a successful change of world. The event handlers and npcNameIndex stay, as
    /// they don't depend on the world.
    /// </summary>
    public void OnLogoutClean()
    {
        Clear();
        npcGradesTaskIds.Clear();
    }

    void ForAll(Action<NpcPopCheck> action)
    {
        // The action must not add entries, since that would break the enumeration.
        foreach (var npc in npcPopCheck.Values)
            action(npc);
    }

    void Clear()
    {
        ForAll(static npc => npc.Destroy());
        npcPopCheck.Clear();
    }
}
