/*
 * Keeps one NPC's icon in step with the quests in its TaskSubmit list. Initial subscribes to the
 * server's quest messages, InitData binds the unit and the list, and each later message runs
 * TaskCheck, which recomputes the state and raises it. poolRecycle undoes both, so the component
 * can serve another NPC.
 */
using Tovrin;

namespace Game;

/// <summary>An NPC whose favour the player can win. The icon above them shows the state of the quests that win their favour.</summary>
[ForScripts]
public sealed class NpcGracesTaskCheck : BaseComponent
{
    const int FavourTask = 2;

    List<int> taskSubmitList = [];

    public NPCPop NpcState { get; } = new();

    /// <summary>The last quest that can be handed in.</summary>
    public int? CompletedTaskId { get; private set; }

    public override void Initial() =>
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskScheduleNtf, OnTasksChanged);

    public void InitData(uint objId, int configId)
    {
        NpcState.npcObjId = objId;
        if (DBManager.Getinstance().GetResnpcscript(configId) is { } row)
            taskSubmitList = NPCManager.ReadTasks(row.TaskSubmit);
        // On a new or recycled component the type is still 0, so SetTaskPop accepts this. It must
        // precede TaskCheck, which keeps Acceptable while no listed quest is active.
        NpcState.SetTaskPop(FavourTask, NPCPop.TaskStateE.Acceptable);
        TaskCheck();
    }

    public void TaskCheck()
    {
        // Acceptable alone survives the reset. After Pending or Complete, the state falls to None
        // once no listed quest is active.
        if (NpcState.taskState != NPCPop.TaskStateE.Acceptable)
            NpcState.taskState = NPCPop.TaskStateE.None;
        foreach (int id in taskSubmitList)
        {
            switch (GameApp.Instance.TaskManager.ActiveDict.GetValueOrDefault(id)?.state)
            {
                case TaskState.Complete:
                    (NpcState.taskState, CompletedTaskId) = (NPCPop.TaskStateE.Complete, id);
                    break;
                case TaskState.InProgress:
                    NpcState.taskState = NPCPop.TaskStateE.Pending;
                    break;
            }
        }
        GameEvents.NpcPop_NPC_Pop_Update.Raise(NpcState);
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerTaskScheduleNtf, OnTasksChanged);
        // Raised before the reset below, because listeners need the old id.
        if (NpcState.npcObjId != 0)
            GameEvents.NpcPop_Npc_Pop_Remove.Raise(NpcState.npcObjId);
        NpcState.SetAllFalse();
        (NpcState.npcObjId, CompletedTaskId, taskSubmitList) = (0, null, []);
    }

    void OnTasksChanged(GEvent e) => TaskCheck();
}
