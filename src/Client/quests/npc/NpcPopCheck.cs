using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>
/// One of the people of this world, near or far: finds out what stands over his head, and keeps the same sign on the map. While he
/// can't be seen it stays where he was.
/// </summary>
[ForScripts]
public sealed class NpcPopCheck
{
    const int BesideHim = 1;
    const int WhereHeStands = 2;
    const int WhereHeStood = 3;

    const int FarPriority = 9;

    /// <summary>While the player has this one the sign says that somebody is hungry.</summary>
    const int HungerTask = 105;

    readonly IconInfo miniMapIcon = new() { Id = (int)UtilFunc.GetInstanceID() };
    List<int> taskSubmitList = [];
    List<int> taskPublishList = [];
    List<int> taskProcessList = [];
    int taskPublishLimit;
    bool isFighting;
    bool hearsFights;

    /// <param name="place">Where he was last.</param>
    public NpcPopCheck(int scriptId, string prefab, Vector2 place, bool isActivity)
    {
        npcPop.isActivity = isActivity;
        ResetNpcScript(scriptId);
        if (GameApp.Instance.UnitManager.GetUnitByObjName(prefab) is { Alive: true } unit)
        {
            NpcObjID = unit.Data.UserObjId;
            return;
        }
        StandAt((int)place.X * 100, (int)place.Y * 100);
        TaskCheck();
    }

    public NPCPop npcPop { get; } = new();

    /// <summary>He sells something that only friends may buy.</summary>
    public bool PrestigeShop { get; private set; }

    /// <summary>In hundredths.</summary>
    public GridPoint MiniMapPostion
    {
        get => (MiniMapIcon.IconType)miniMapIcon.Icontype == MiniMapIcon.IconType.Movable
            ? new GridPoint(miniMapIcon.X, miniMapIcon.Z)
            : PlaceOf(Unit);
        set => (miniMapIcon.X, miniMapIcon.Z) = (value.x, value.y);
    }

    /// <summary>One can talk with him now.</summary>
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

    /// <summary>0: he can't be seen.</summary>
    public uint NpcObjID
    {
        get => npcPop.npcObjId;
        set
        {
            if (value != 0)
                Come(value);
            else
                Go();
        }
    }

    bool Shop { get; set; }

    static MiniMapGenerator? MiniMap => GameApp.Instance.LevelManager?.WorldMap?.MiniMap;

    static TaskManager Tasks => GameApp.Instance.TaskManager;

    UnitBase? Unit => GameApp.Instance.UnitManager.GetUnitByObjId(NpcObjID);

    /// <summary>Something has changed that may lead to another sign.</summary>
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
            bool done = task.state == TaskState.Complete;
            npcPop.SetTaskPop(task.type, done ? NPCPop.TaskStateE.Complete : NPCPop.TaskStateE.Pending);
            if (done && npcPop.IsHighestPriority)
                break;
        }
        if (npcPop.taskState != NPCPop.TaskStateE.Complete)
            LookForOffers();
        npcPop.showHunger = taskProcessList.Contains(HungerTask) && Tasks.ActiveDict.ContainsKey(HungerTask);
        (npcPop.withShop, npcPop.withPopularShop) = (Shop, PrestigeShop);
        RefreshPop();
    }

    /// <summary>Shows again what he has.</summary>
    public void RefreshPop()
    {
        if (GameApp.Instance.LevelManager == null)
            return;
        if (NpcObjID != 0)
            GameEvents.NpcPop_NPC_Pop_Update.Raise(npcPop);
        string name = npcPop.GetIconName(NpcObjID != 0 ? BesideHim : WhereHeStands);
        if (name == miniMapIcon.Iconname)
            return;
        Hide();
        miniMapIcon.Iconname = name;
        Show();
    }

    /// <summary>The map is made anew for each world, so its sign may stay.</summary>
    public void Destroy()
    {
        GameEvents.NpcPop_Npc_Pop_Remove.Raise(npcPop.npcObjId);
        HearFights(false);
    }

    static GridPoint PlaceOf(UnitBase? unit) =>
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

    /// <summary>He may give only so many, and only when all is as it must be.</summary>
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

    void Come(uint objId)
    {
        HearFights(true);
        Hide();
        npcPop.npcObjId = objId;
        (miniMapIcon.Icontype, miniMapIcon.Npcid, miniMapIcon.Priority) = ((int)MiniMapIcon.IconType.TaskofNPC, (int)objId, 0);
        (miniMapIcon.X, miniMapIcon.Z) = (0, 0);
        Show();
        TaskCheck();
    }

    void Go()
    {
        HearFights(false);
        GameEvents.NpcPop_Npc_Pop_Remove.Raise(npcPop.npcObjId);
        var unit = Unit;
        npcPop.npcObjId = 0;
        if (unit is not { Alive: true })
            return;
        bool shown = miniMapIcon.Iconname.Length > 0;
        Hide();
        var place = PlaceOf(unit);
        miniMapIcon.Iconname = npcPop.GetIconName(WhereHeStood);
        StandAt(place.x, place.y);
        if (shown)
            Show();
    }

    void StandAt(int x, int z) => (miniMapIcon.Icontype, miniMapIcon.Priority, miniMapIcon.X, miniMapIcon.Z) =
        ((int)MiniMapIcon.IconType.Movable, FarPriority, x, z);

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

    void HearFights(bool hears)
    {
        if (hears == hearsFights)
            return;

        // Nobody tells him of a fight's end while he is away.
        (hearsFights, isFighting) = (hears, false);
        if (hears)
            GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropFightState, OnFightStateChanged, 0);
        else
            GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropFightState, OnFightStateChanged, 0);
    }

    /// <summary>While anybody fights nobody has anything to offer.</summary>
    void OnFightStateChanged(GEvent e)
    {
        isFighting = e.Data is PropData changed && changed[ValueType.PropFightState] == 1;
        TaskCheck();
    }
}
