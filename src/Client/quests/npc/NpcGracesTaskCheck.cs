using Tovrin;

namespace Game;

/// <summary>Somebody whom the player can win over: his sign follows those of his tasks that serve for it.</summary>
[ForScripts]
public sealed class NpcGracesTaskCheck : BaseComponent
{
    const int FavourTask = 2;

    List<int> taskSubmitList = [];

    public NPCPop NpcState { get; } = new();

    /// <summary>The last one that is done and can be handed in.</summary>
    public int? CompletedTaskId { get; private set; }

    public override void Initial() =>
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskScheduleNtf, OnTasks);

    public void InitData(uint objId, int configId)
    {
        NpcState.npcObjId = objId;
        if (DBManager.Getinstance().GetResnpcscript(configId) is { } row)
            taskSubmitList = NPCManager.ReadTasks(row.TaskSubmit);
        NpcState.SetTaskPop(FavourTask, NPCPop.TaskStateE.Acceptable);
        TaskCheck();
    }

    public void TaskCheck()
    {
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
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerTaskScheduleNtf, OnTasks);
        if (NpcState.npcObjId != 0)
            GameEvents.NpcPop_Npc_Pop_Remove.Raise(NpcState.npcObjId);
        NpcState.SetAllFalse();
        (NpcState.npcObjId, CompletedTaskId, taskSubmitList) = (0, null, []);
    }

    void OnTasks(GEvent e) => TaskCheck();
}
