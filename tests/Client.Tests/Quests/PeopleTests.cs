/*
 * Plays two ways of handing in work against a valley whose player starts with the open quests and
 * the bag given as JSON. Quest 2001 ends through a talk with the villager, quest 2004 through a
 * window that asks for the items first. Each Watch waits for state that the step before it causes,
 * so the steps can't be reordered. The two halves share one session, and the second relies on the
 * bag being untouched by the first.
 */
using System.Numerics;
using Tovrin;
using static Game.Tests.Valley;

namespace Game.Tests;

public sealed class PeopleTests
{
    /// <summary>
    /// Used both as the type of a request and as the type of a talk, where it marks the handing in
    /// of a quest.
    /// </summary>
    const int Submit = 3;

    static TaskManager Tasks => GameApp.Instance.TaskManager;

    [Fact]
    public void WorkIsHandedInByATalk() => FreshClient.Run(static () =>
    {
        using var valley = new Valley(
            new Vector2(-1.5f, 2.8f),
            """
            "errands": {
                "open": { "2001": { "twigs": 4, "cutgrass": 3 }, "2003": { "log": 2 }, "2004": { "berries": 6, "mushroom": 2 } },
                "done": [2000, 2002]
            },
            "belongings": { "bag": [{ "kind": "berries", "place": 1, "count": 7 }, { "kind": "mushroom", "place": 2, "count": 2 }] }
            """);
        valley.Player.Enter();
        uint odo = 0;
        Watch(() => (odo = valley.Things.FirstOrDefault(static thing => thing.Value.Prefab == "villager").Key) != 0);
        // The stored 4 twigs and 3 cutgrass meet both goals of 2001, so it arrives as complete
        // without further work.
        Watch(() => Tasks.ActiveDict.GetValueOrDefault(2001)?.state == TaskState.Complete);

        // Nothing comes of a talk that nobody had, nor of work that isn't done.
        foreach (int task in new[] { 2001, 2003 })
            GNetUtil.SendNetMessage(
                new Client_Click_Entry_Req { NpcObjId = (int)odo, Type = Submit, Id = task, Ret = 1 }, GGameTcpConnect.Name);
        Assert.Equal(0, valley.Ask(Com_Actions.Npcaction, odo));
        // Both hand-ins above were sent before this talk was asked for, so they must have left
        // both quests active.
        Assert.Equal(2, Tasks.ActiveDict.Count(static task => task.Key is 2001 or 2003));
        Watch(() => GameApp.Instance.UnitManager.GetUnitByObjId(odo)?.Component!.GetComponent<NPCComponent>()!.talkState == true);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        Watch(() => Tasks.IsTaskCompleted(2001) && GameApp.Instance.GameData.Self.BagData.FindItem("flint") == 2);
        Assert.Equal(TaskState.InProgress, Tasks.ActiveDict[2003].state);

        // Who wants to have something is asked for first, in a window of its own.
        var windows = GameApp.Instance.FairyManager.uiMgr!;
        uint pedlar = valley.Things.First(static thing => thing.Value.Prefab == "pedlar").Key;
        valley.Go(new Vector3(1.5f, 0, 1.4f));
        Assert.Equal(0, valley.Ask(Com_Actions.Npcaction, pedlar));
        Watch(() => windows.IsWndShowing("CommonSubmitWnd"));
        // Opening the window takes nothing yet. The bag changes after the player has agreed.
        Assert.Equal(7, Have("berries"));
        var talk = new Server_Click_Npc_Rsp { NpcObjId = (int)pedlar, Type = Submit, Id = 2004, DialogId = 41 };
        GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk.Raise(talk);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        // The quest takes 6 of the 7 berries and both mushrooms, which leaves 1 and 0, and the
        // seeds are its reward.
        Watch(() => Tasks.IsTaskCompleted(2004) && Have("berries") == 1 && Have("mushroom") == 0 && Have("seeds") == 4);

        static int Have(string thing) => GameApp.Instance.GameData.Self.BagData.FindItem(thing);
    });
}
