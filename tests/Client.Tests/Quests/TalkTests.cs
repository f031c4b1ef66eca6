using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class TalkTests
{
    const uint Bram = 4242;

    /// <summary>The type of dialogs in which the player hands in a quest.</summary>
    const int Submit = 3;

    static GameApp Game => GameApp.Instance;

    [Fact]
    public void Dialog_ContinuesLineByLine() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var lines = new List<string>();
        GameEvents.MainWnd_AddOneTalkWithPare.Add(talk => lines.Add($"{(talk.objid == Bram ? "Bram" : "player")}: {talk.chat[..5]}"));
        var iconStates = new List<NPCPop.TaskStateE>();
        GameEvents.NpcPop_NPC_Pop_Update.Add(pop => iconStates.Add(pop.taskState));
        var (id, message) = client.Appearing(Bram);
        var bram = ((Server_Creature_Appear)message).Creature;
        (bram.Prefab, bram.NpcConfigid, bram.Animupdate) = ("hunter", 3, null);
        client.SendFromServer((id, message));
        Headless.Until(() => Game.NpcManager.NpcIsExistCurrentWorld("hunter"));
        client.SentMessages.Clear();

        // The first line waits for a click, and the second one ends after a second. A click on the third line ends the dialog.
        DBManager.Getinstance().GetResnpctalk(2)!.Duration = 1000;
        StartTalk(Submit, task: 2001, line: 1);
        StartTalk(Submit, task: 2001, line: 1); // has no effect during a dialog
        Assert.True(Game.UnitManager.GetUnitByObjId(Bram)!.Component!.GetComponent<NPCComponent>()!.talkState);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        for (int i = 0; i < 300 && lines.Count < 3; i++)
            Headless.FrameWithServer(0.05);
        Assert.Equal(["Bram: There", "player: Is th", "Bram: Where"], lines);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        Headless.Until(() => FinishedTalks().Length == 1);
        Assert.Equal((int)Bram, FinishedTalks()[0].NpcObjId);

        // Walking away ends the dialog without a result.
        StartTalk(Submit, task: 2001, line: 1);
        GameEvents.OutUnitTriggerRange.Raise(Game.UnitManager.GetUnitByObjId(Bram)!);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        client.AssertResponds();
        Assert.Single(FinishedTalks());

        // The icon above the NPC shows the state of the quest.
        Assert.Equal(NPCPop.TaskStateE.None, iconStates[^1]);
        UpdateQuest(new Task_Entry { TaskId = 2005, Status = (int)TaskState.Finished });
        Assert.Equal(NPCPop.TaskStateE.Acceptable, iconStates[^1]);
        UpdateQuest(new Task_Entry { TaskId = 2007, ObjectiveId = "spear", Status = (int)TaskState.InProgress });
        Assert.Equal(NPCPop.TaskStateE.Pending, iconStates[^1]);
        UpdateQuest(new Task_Entry { TaskId = 2007, Status = (int)TaskState.Complete });
        Assert.Equal(NPCPop.TaskStateE.Complete, iconStates[^1]);

        // The icon is hidden during a fight, and appears again with the NPC.
        Game.UnitManager.GetUnitByObjId(Bram)!.Data!.Prop[ValueType.PropFightState] = 1;
        Assert.Equal(NPCPop.TaskStateE.None, iconStates[^1]);
        client.SendFromServer((ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = Bram }));
        Headless.Until(static () => Game.UnitManager.GetUnitByObjId(Bram) == null);
        client.SendFromServer((id, message));
        Assert.Equal(NPCPop.TaskStateE.Complete, iconStates[^1]);
        UpdateQuest(new Task_Entry { TaskId = 2007, Status = (int)TaskState.Finished });
        Assert.Equal(NPCPop.TaskStateE.None, iconStates[^1]);

        Client_Click_Entry_Req[] FinishedTalks() => client.SentMessages.Requests(ClientMessageID.ClientClickEntryReq, Client_Click_Entry_Req.Parser);

        void StartTalk(int type, int task, int line) => client.SendFromServer((ServerMessageID.ServerClickNpcRsp,
            new Server_Click_Npc_Rsp { NpcObjId = (int)Bram, Type = type, Id = task, DialogId = line }));

        void UpdateQuest(Task_Entry task)
        {
            client.SendFromServer((ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf { IsAccept = 1, Tasks = { task } }));
            Headless.Wait(1.5);
        }
    });

    /// <summary>Everything else that covers the player fades.</summary>
    [Fact]
    public void SpeakingNpc_DoesNotFade() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var (id, message) = client.Appearing(Bram);
        ((Server_Creature_Appear)message).Creature.NpcConfigid = 3;
        client.SendFromServer((id, message));
        var bram = Game.UnitManager.GetUnitByObjId(Bram)!;
        UnitStage.Show(bram);
        Assert.True(IsFaded());
        client.SendFromServer((ServerMessageID.ServerClickNpcRsp,
            new Server_Click_Npc_Rsp { NpcObjId = (int)Bram, Type = Submit, Id = 2001, DialogId = 1 }));
        Assert.False(IsFaded());
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('TalkerWnd', true)");
        Assert.True(IsFaded());

        bool IsFaded()
        {
            Headless.Frame(0.03);
            return bram.Skin!.TargetMutiColor.A < 1;
        }
    });

    [Fact]
    public void Scripts_CanRankANewTypeOfQuest() => FreshClient.Run(static () =>
    {
        Headless.Start();
        LuaInstance.luaEnv.Run("""
            local icon, offered = CS.NPCPop(), CS.NPCPop.TaskStateE.Acceptable
            icon.taskTypePriority[12] = 1
            icon:SetTaskPop(2, offered)
            icon:SetTaskPop(12, offered)
            assert(icon.taskType == 12)
            """);
    });

    [Fact]
    public void NpcWithInvalidSounds_IsSilent() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var voices = DBManager.Getinstance().GetResnpc_animonsterfigList();
        voices.dictTable[0L] = new Resnpc_animonsterfig { Name = "ghost", Soundpath = "{name=" };
        voices.FormatData();
        Assert.Null(voices.GetSound("ghost", "talk"));
        Assert.Equal("halvek/talk", voices.GetSound("hunter", "talk"));
        Assert.Single(Headless.Errors);
    });

    [Fact]
    public void ConditionTexts_AreEvaluated() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var tasks = Game.TaskManager;
        tasks.ActiveDict[2001] = tasks.TotalDict[2001];
        tasks.CompleteDict[2000] = tasks.TotalDict[2000];
        // The player has accepted the quest 2001 and finished the quest 2000. "1,1" asks for accepted quests, "1,2" for finished ones.
        foreach (var (text, holds) in new[]
        {
            ("", false),
            ("1,1,2001", true),
            ("!1,1,2001", false),
            ("1,Recieve,2001", true),
            ("1,Submit,2001", false),
            ("1,1", true), // without a quest, this always holds
            ("1,2,2000;1,1,2001", true),
            ("1,2,2000&!1,1,2001", false),
            ("1,2,2001|1,1,2001", true),
            ("1,1,2001;", false), // an empty condition never holds
            ("1,1,2001;1,1,2001|1,1,2001", false), // only one kind of separator is allowed
            ("7,9999", true), // the feature 9999 isn't locked
            ("6,3,900", true), // there is no story event 3, so this always holds
            ("6,1,900", false), // the story 900 hasn't started
            ("101", false), // the player's experience isn't limited
            ("nonsense", false),
        })
        {
            bool now = ConditionFactory.FactoryCondition(text).CheckCondition();
            Assert.Equal((text, holds), (text, now));
        }
        Assert.True(ConditionFactory.CheckOnceCondition(""));
        Assert.False(ConditionFactory.CheckOnceCondition("1,Submit,2001"));
    });
}
