using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>
/// Determines the icon above an NPC of this world, and shows it on the map, too. While the NPC is too far away to be seen, the map
/// shows their last position.
/// </summary>
[ForScripts]
public sealed class NpcPopCheck
{
    const int NearIcon = 1;
    const int MapIcon = 2;
    const int LastSeenIcon = 3;

    const int LastSeenPriority = 9;

    /// <summary>While the player has this quest, the icon shows that the NPC is hungry.</summary>
    const int HungerTask = 105;

    readonly IconInfo miniMapIcon = new() { Id = (int)UtilFunc.GetInstanceID() };
    List<int> taskSubmitList = [];
    List<int> taskPublishList = [];
    List<int> taskProcessList = [];
    int taskPublishLimit;
    bool isFighting;
    bool listensToFights;

    /// <param name="position">The last known position.</param>
    public NpcPopCheck(int scriptId, string prefab, Vector2 position, bool isActivity)
    {
        npcPop.isActivity = isActivity;
        ResetNpcScript(scriptId);
        if (GameApp.Instance.UnitManager.GetUnitByObjName(prefab) is { Alive: true } unit)
        {
            NpcObjID = unit.Data.UserObjId;
            return;
        }
        MarkLastPosition((int)position.X * 100, (int)position.Y * 100);
        TaskCheck();
    }

    public NPCPop npcPop { get; } = new();

    /// <summary>Whether the NPC sells items that require prestige.</summary>
    public bool PrestigeShop { get; private set; }

    public int MapIconId => miniMapIcon.Id;

    /// <summary>The world coordinates, times 100.</summary>
    public GridPoint MiniMapPostion
    {
        get => (MiniMapIcon.IconType)miniMapIcon.Icontype == MiniMapIcon.IconType.Movable
            ? new GridPoint(miniMapIcon.X, miniMapIcon.Z)
            : PositionOf(Unit);
        set
        {
            (miniMapIcon.X, miniMapIcon.Z) = (value.x, value.y);
            Show();
        }
    }

    /// <summary>Whether the player can talk to the NPC now.</summary>
    public bool NpcCanAction
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            TaskCheck();
        }
    } = true;

    /// <summary>0 while the NPC is too far away to be seen.</summary>
    public uint NpcObjID
    {
        get => npcPop.npcObjId;
        set
        {
            if (value != 0)
                Appear(value);
            else
                Disappear();
        }
    }

    bool Shop { get; set; }

    static MiniMapGenerator? MiniMap => GameApp.Instance.LevelManager?.WorldMap?.MiniMap;

    static TaskManager Tasks => GameApp.Instance.TaskManager;

    UnitBase? Unit => GameApp.Instance.UnitManager.GetUnitByObjId(NpcObjID);

    /// <summary>Determines the icon again, after the quests or something else has changed.</summary>
    public void TaskCheck()
    {
        npcPop.SetAllFalse();
        if (!NpcCanAction || isFighting)
        {
            GameEvents.NpcPop_NPC_Pop_Update.Raise(npcPop);
            return;
        }
        foreach (int id in taskSubmitList)
        {
            if (!Tasks.ActiveDict.TryGetValue(id, out var task) || task.state is not (TaskState.Complete or TaskState.InProgress))
                continue;
            bool isComplete = task.state == TaskState.Complete;
            npcPop.SetTaskPop(task.type, isComplete ? NPCPop.TaskStateE.Complete : NPCPop.TaskStateE.Pending);
            if (isComplete && npcPop.IsHighestPriority)
                break;
        }
        if (npcPop.taskState != NPCPop.TaskStateE.Complete)
            LookForOffers();
        npcPop.showHunger = taskProcessList.Contains(HungerTask) && Tasks.ActiveDict.ContainsKey(HungerTask);
        (npcPop.withShop, npcPop.withPopularShop) = (Shop, PrestigeShop);
        RefreshPop();
    }

    public void RefreshPop()
    {
        if (GameApp.Instance.LevelManager == null)
            return;
        if (NpcObjID != 0)
            GameEvents.NpcPop_NPC_Pop_Update.Raise(npcPop);
        string name = npcPop.GetIconName(NpcObjID != 0 ? NearIcon : MapIcon);
        if (name == miniMapIcon.Iconname)
            return;
        Hide();
        miniMapIcon.Iconname = name;
        Show();
    }

    /// <summary>The icon on the map needn't be removed, because each world has a new map.</summary>
    public void Destroy()
    {
        GameEvents.NpcPop_Npc_Pop_Remove.Raise(npcPop.npcObjId);
        ListenToFights(listen: false);
    }

    static GridPoint PositionOf(UnitBase? unit) =>
        unit is { Alive: true } ? new GridPoint((int)(unit.Skin.Position.X * 100), (int)(unit.Skin.Position.Z * 100)) : default;

    void ResetNpcScript(int scriptId)
    {
        if (DBManager.Getinstance().GetResnpcscript(scriptId) is not { } row)
            return;
        taskSubmitList = NPCManager.ReadTasks(row.TaskSubmit);
        taskPublishList = NPCManager.ReadTasks(row.TaskPublish);
        taskProcessList = NPCManager.ReadTasks(row.TaskProcessing);
        taskPublishLimit = row.TaskPublishLimit;
        (Shop, PrestigeShop, npcPop.shopIcon) = (row.Shop.Length > 0, row.PopularShop.Length > 0, row.ShopIcon);
    }

    /// <summary>The number of quests that an NPC gives is limited, and each quest has conditions.</summary>
    void LookForOffers()
    {
        if (taskPublishLimit > 0
            && taskPublishList.Count(id => Tasks.ActiveDict.ContainsKey(id) || Tasks.CompleteDict.ContainsKey(id)) >= taskPublishLimit)
            return;
        foreach (int id in taskPublishList)
        {
            if (Tasks.ActiveDict.ContainsKey(id) || Tasks.CompleteDict.ContainsKey(id)
                || Tasks.GetTaskItemData(id) is not { } task || !Tasks.MayBeOffered(task))
                continue;
            npcPop.SetTaskPop(task.type, NPCPop.TaskStateE.Acceptable);
            if (npcPop.IsHighestPriority)
                return;
        }
    }

    void Appear(uint objId)
    {
        ListenToFights(listen: true);
        Hide();
        npcPop.npcObjId = objId;
        (miniMapIcon.Icontype, miniMapIcon.Npcid, miniMapIcon.Priority) = ((int)MiniMapIcon.IconType.TaskofNPC, (int)objId, 0);
        (miniMapIcon.X, miniMapIcon.Z) = (0, 0);
        Show();
        TaskCheck();
    }

    void Disappear()
    {
        // In the dark or during a fight, the NPC had no icon. The map must show one, as the end of that isn't reported from afar.
        ListenToFights(listen: false);
        NpcCanAction = true;
        TaskCheck();
        GameEvents.NpcPop_Npc_Pop_Remove.Raise(npcPop.npcObjId);
        var unit = Unit;
        npcPop.npcObjId = 0;
        if (unit is not { Alive: true })
            return;
        bool wasShown = miniMapIcon.Iconname.Length > 0;
        Hide();
        var position = PositionOf(unit);
        miniMapIcon.Iconname = npcPop.GetIconName(LastSeenIcon);
        MarkLastPosition(position.x, position.y);
        if (wasShown)
            Show();
    }

    void MarkLastPosition(int x, int z) => (miniMapIcon.Icontype, miniMapIcon.Priority, miniMapIcon.X, miniMapIcon.Z) =
        ((int)MiniMapIcon.IconType.Movable, LastSeenPriority, x, z);

    void Show()
    {
        if (miniMapIcon.Iconname.Length > 0)
            MiniMap?.AddItemToList(miniMapIcon);
    }

    void Hide()
    {
        if (miniMapIcon.Iconname.Length > 0)
            MiniMap?.DeleteItemFromList(miniMapIcon);
    }

    void ListenToFights(bool listen)
    {
        if (listen == listensToFights)
            return;

        // If a fight ends while the NPC is away, this isn't reported.
        (listensToFights, isFighting) = (listen, false);
        if (listen)
            GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropFightState, OnFightStateChanged, GameApp.AllUnits);
        else
            GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropFightState, OnFightStateChanged, GameApp.AllUnits);
    }

    /// <summary>NPCs offer nothing during a fight.</summary>
    void OnFightStateChanged(GEvent e)
    {
        isFighting = e.Data is PropData changed && changed[ValueType.PropFightState] == 1;
        TaskCheck();
    }
}
