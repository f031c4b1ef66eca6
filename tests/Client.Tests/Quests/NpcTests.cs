/*
 * Plays quest, trade, achievement and map scenarios with the villagers through the client's own
 * managers, messages and events. Apart from the name check, each test builds a PopulatedValley
 * from a position and JSON fragments of the character's record, then calls Player.Enter. From
 * there it alternates between actions (WalkTo, DoAction, raised UI events, sent requests) and
 * PassTimeUntil, which lets the game run until the expected state is reached. An action that
 * depends on a villager, a quest state or an open talk has to come after the wait for it. The
 * client's state is reached through singletons such as GameApp.Instance, so the tests run their
 * bodies through FreshClient.Run.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using Engine;
using Engine.Ui;
using Servers;
using Tovrin;
using static Game.Tests.Headless;
using static Game.Tests.PopulatedValley;

namespace Game.Tests;

public sealed class NpcTests
{
    // Types of dialogues in the protocol.
    const int Submit = 3;
    /// <summary>
    /// The reply expected when a quest is open but its goods are missing, such as five berries
    /// where six are asked for.
    /// </summary>
    const int Reminder = 5;
    /// <summary>
    /// The reply expected when the villager has no quest to offer or take, for example when the
    /// coins left don't cover another trade.
    /// </summary>
    const int Chat = 7;

    /// <summary>
    /// Looked up on each access, because a static field would hold on to the first manager it saw.
    /// </summary>
    static TaskManager Tasks => GameApp.Instance.TaskManager;

    [Fact]
    public void NearbyPlayer_IsGreeted() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(-6, 0));
        valley.Player.Enter();
        valley.WalkTo(new Vector3(0.2f, 0, 0));
        // A missing unit, skin or renderer makes the pattern fail, so the wait goes on instead of
        // throwing. The GetAnim check demands that the animation can be found and not merely that
        // its name was set.
        PassTimeUntil(static () => GameApp.Instance.UnitManager.GetUnitByObjName("pedlar")?.Skin?.WexaAnimRender is { AnimName: "wave_loop" } pedlar
            && pedlar.GetAnim(anyFacing: true) != null);
    });

    /// <summary>
    /// Three open quests cover three outcomes: 2001 is handed in by talking alone, 2003 must stay
    /// open because it is unfinished, and 2004 goes through the submit window.
    /// </summary>
    [Fact]
    public void FinishedQuest_IsHandedInByTalking() => FreshClient.Run(static () =>
    {
        // The player has the twigs and grass for Odo (quest 2001) and the food for the pedlar (2004), but not all logs (2003).
        using var valley = new PopulatedValley(
            new Vector2(-1.5f, 2.8f),
            """
            "errands": {
                "open": { "2001": { "twigs": 4, "cutgrass": 3 }, "2003": { "log": 2 }, "2004": { "berries": 6, "mushroom": 2 } },
                "done": [2000, 2002]
            },
            "belongings": { "bag": [{ "kind": "berries", "place": 1, "count": 7 }, { "kind": "mushroom", "place": 2, "count": 2 }] }
            """);
        valley.Player.Enter();
        // Entities is keyed by object id. FirstOrDefault yields a default pair with key 0 when
        // nothing matches, so 0 means that the villager isn't there yet.
        uint odo = 0;
        PassTimeUntil(() => (odo = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "villager").Key) != 0);
        // The client has to know that the quest is complete before the talk starts. Until the
        // quest arrives, GetValueOrDefault gives null, which doesn't equal Complete, and the wait
        // continues.
        PassTimeUntil(() => Tasks.ActiveDict.GetValueOrDefault(2001)?.state == TaskState.Complete);

        // Quests that were finished earlier are shown as finished.
        Assert.Equal("done", LuaInstance.luaEnv.Run("return require('Quests').All().done[1].steps[1].state")[0]);

        // The server ignores requests without a dialog or for unfinished quests.
        foreach (int task in new[] { 2001, 2003 })
            GNetUtil.SendNetMessage(
                new Client_Click_Entry_Req { NpcObjId = (int)odo, Type = Submit, Id = task, Ret = 1 }, GGameTcpConnect.Name);
        // The dialog window has to exist by the time its text is read below, where a missing child
        // would throw.
        var windows = GameApp.Instance.FairyManager.uiMgr!;
        windows.OpenWindow("TalkerWnd", withAnim: false);
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, odo));
        // Both quests must still be active, so neither the two requests above nor the mere start
        // of the talk may close one.
        Assert.Equal(2, Tasks.ActiveDict.Count(static task => task.Key is 2001 or 2003));
        // The first ?. cuts the whole chain short when the unit is missing. The result is then
        // null, and the comparison with true turns it into false, so the wait goes on.
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByObjId(odo)?.Component!.GetComponent<NPCComponent>()!.talkState == true);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();

        // Remarks of other NPCs aren't part of the dialog.
        uint pedlar = valley.Entities.First(static entity => entity.Value.Prefab == "pedlar").Key;
        // The remark carries the pedlar's id while Odo is the one talking, so the text in the
        // window must be neither this remark nor blank.
        GameEvents.MainWnd_AddOneTalkWithPare.Raise(new TalkInfo((int)pedlar, "Fine evening.", 3));
        string text = ((Window)GRoot.Instance.GetChild("TalkerWnd")!).ContentPane!.GetChild("text")!.Text!;
        Assert.NotEqual("Fine evening.", text);
        Assert.NotEmpty(text);
        // The bag starts without flint, so the two pieces can only be the reward. Waiting for both
        // conditions allows the quest state and the items to arrive at different times.
        PassTimeUntil(() => Tasks.IsTaskCompleted(2001) && GameApp.Instance.GameData.Self.BagData.FindItem("flint") == 2);
        // Quest 2003 was requested along with 2001 and belongs to the same player, but it lacks
        // logs and must survive the other one's completion.
        Assert.Equal(TaskState.InProgress, Tasks.ActiveDict[2003].state);

        // Items are handed over in a separate window first.
        valley.WalkTo(new Vector3(1.5f, 0, 1.4f));
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        PassTimeUntil(() => windows.IsWndShowing("CommonSubmitWnd"));
        // Opening the window takes nothing yet: the seven berries from the record are still in the
        // bag.
        Assert.Equal(7, CountItems("berries"));
        // This message is built by hand and raised as an event, in place of a confirmation in the
        // window. It therefore has to name the villager, the quest and the dialog itself.
        var talk = new Server_Click_Npc_Rsp { NpcObjId = (int)pedlar, Type = Submit, Id = 2004, DialogId = 41 };
        GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk.Raise(talk);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        // The quest takes six of the seven berries and both mushrooms, which leaves 1 and 0. The
        // four seeds are the reward, as the bag had none before.
        PassTimeUntil(() => Tasks.IsTaskCompleted(2004) && CountItems("berries") == 1 && CountItems("mushroom") == 0
            && CountItems("seeds") == 4);
    });

    [Fact]
    public void QuestWithATimeLimit_IsOnlyOfferedByDay() => FreshClient.Run(static () =>
    {
        const int TimeLimited = 2018;
        using var valley = new PopulatedValley(
            new Vector2(-1.5f, 2.8f), """  "errands": { "done": [2000, 2001, 2002, 2003, 2005] } """, room: """{ "days": 470 }""");
        // Collects the quest id of each reply to a click on a villager. The receiver is added
        // before the player enters, so no reply can be missed.
        var offered = new List<int>();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerClickNpcRsp, e => offered.Add(((Server_Click_Npc_Rsp)e.Data!).Id));
        valley.Player.Enter();
        uint odo = 0;
        PassTimeUntil(() => (odo = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "villager").Key) != 0);
        // The first pass runs by day and expects quest 2018. The second runs after dusk has come
        // and expects id 0, a reply without a quest.
        foreach (int quest in new[] { TimeLimited, 0 })
        {
            // The client decides for itself whether the quest may be offered, and its answer must
            // agree with the id in the server's reply: true for 2018, false for 0.
            Assert.Equal(quest != 0, Tasks.MayBeOffered(Tasks.TotalDict[TimeLimited]));
            Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, odo));
            PassTimeUntil(() => offered.Count > 0);
            // Comparing the whole list also catches a second reply to the same click.
            Assert.Equal([quest], offered);
            PassTimeUntil(static () => GameApp.Instance.GameData.CurLevelData.weatherData.DayType == day_night_type.Dusk);
            // Without this, the old reply would satisfy the wait in the next pass at once, and the
            // list would hold two ids.
            offered.Clear();
        }
    });

    /// <summary>Otherwise, Odo would thank the player for a quest that has failed.</summary>
    [Fact]
    public void TimeLimit_EndsWhenThePlayerHandsInTheQuest() => FreshClient.Run(static () =>
    {
        // Twenty seconds are left for quest 2018, and the four twigs in the bag are what it needs.
        // The player can thus begin to hand it in before time runs out.
        using var valley = new PopulatedValley(
            new Vector2(-1.5f, 2.8f),
            """
            "errands": { "open": { "2018": { "twigs": 4 } }, "left": { "2018": 20 }, "done": [2000, 2001, 2002, 2003, 2005] },
            "belongings": { "bag": [{ "kind": "twigs", "place": 1, "count": 4 }] }
            """);
        valley.Player.Enter();
        uint odo = 0;
        PassTimeUntil(() => (odo = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "villager").Key) != 0);
        PassTimeUntil(() => Tasks.ActiveDict.GetValueOrDefault(2018)?.state == TaskState.Complete);
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, odo));
        PassTimeUntil(static () => GameApp.Instance.FairyManager.uiMgr!.IsWndShowing("CommonSubmitWnd"));
        double start = valley.Realm.Clock.Now;
        // Thirty seconds are more than the twenty that were left, so the limit would have run out
        // while the submit window was open.
        PassTimeUntil(() => valley.Realm.Clock.Now > start + 30);
        // A quest that fails is removed from ActiveDict, so finding its key here shows that the
        // limit no longer applied.
        Assert.Contains(2018, Tasks.ActiveDict);
    });

    [Fact]
    public void EatenItems_NoLongerCount() => FreshClient.Run(static () =>
    {
        // The player has the food that the pedlar asks for, but then eats a berry. One second is left for the quest 2018.
        using var valley = new PopulatedValley(
            new Vector2(1.5f, 1.4f),
            """
            "errands": {
                "open": { "2004": { "berries": 6, "mushroom": 2 }, "2016": { "traveller": 0 }, "2018": { "twigs": 1 } },
                "left": { "2018": 1 }, "done": [2000, 2001, 2002, 2003, 2005, 2011, 2019]
            },
            "belongings": { "bag": [{ "kind": "berries", "place": 1, "count": 6 }, { "kind": "mushroom", "place": 2, "count": 2 }] },
            "body": { "hunger": 50 }
            """);
        // The listener is added before the player enters, since the quest with one second left may
        // fail soon afterwards.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        valley.Player.Enter();

        // The traveller is only on the map for players who must find her.
        PassTimeUntil(() => GameApp.Instance.NpcManager.TryGetNPCMiniMapPos("traveller", out var position)
            && position.x == -5600); // in hundredths

        // The expired quest disappears from the active ones. The toast is checked without a
        // further wait, so it must have been shown by then.
        PassTimeUntil(() => !Tasks.ActiveDict.ContainsKey(2018));
        Assert.Contains("Failed: The roast is slipping", toasts);

        PassTimeUntil(() => Tasks.ActiveDict[2004].state == TaskState.Complete);
        // Index 1 is the place of the berries in the record above.
        var berries = GameApp.Instance.GameData.Self.BagData.GetInventory(bag_type.Inventorybag).FindItemByIndex(1)!;
        GameApp.Instance.UnitManager.Self!.DoBagAction(berries, (int)Com_Actions.Eat);
        // Eating one of six berries leaves five, so the quest falls back from Complete to
        // InProgress. The pattern demands exactly two targets, with the berries before the
        // mushrooms.
        PassTimeUntil(() => Tasks.ActiveDict[2004] is { state: TaskState.InProgress, taskTargetList: [{ progress: 5 }, { progress: 2 }] });
        // Set up just before the talk, so that the first entry is the reply to this click.
        var talks = Received<Server_Click_Npc_Rsp>();
        uint pedlar = valley.Entities.First(static entity => entity.Value.Prefab == "pedlar").Key;
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        PassTimeUntil(() => talks.Count > 0);
        // The server must also have noticed the eaten berry, or it would reply with Submit
        // instead.
        Assert.Equal(Reminder, talks[0].Type);
    });

    [Fact]
    public void ItemsInTheBag_CountForANewQuest() => FreshClient.Run(static () =>
    {
        // The next quests need a torch (2005), then a pickaxe and six stones (2006).
        using var valley = new PopulatedValley(roleParts: """
            "errands": { "done": [2000, 2001, 2002, 2003] },
            "belongings": {
                "bag": [{ "kind": "stone", "place": 1, "count": 2 }, { "kind": "goldenpickaxe", "place": 2 }],
                "worn": [{ "kind": "torch", "place": 1 }]
            }
            """);
        valley.Player.Enter();
        // Nothing is picked up or handed in here. The worn torch alone completes 2005, and 2006
        // then starts with what is in the bag: the golden pickaxe counts as the pickaxe (1) and
        // the two stones as 2 of 6.
        PassTimeUntil(() => Tasks.IsTaskCompleted(2005)
            && Tasks.ActiveDict.GetValueOrDefault(2006)?.taskTargetList is [{ progress: 1 }, { progress: 2 }]);
        Assert.Equal(TaskState.InProgress, Tasks.ActiveDict[2006].state);
    });

    /// <summary>Tamsin is also waiting for lamp oil.</summary>
    [Fact]
    public void RequestedFavour_IsAcceptedOnce() => FreshClient.Run(static () => DoFavour(
        feathers: 2, open: """ "open": { "2023": {} }, """, before: NPCPop.TaskStateE.Acceptable, after: NPCPop.TaskStateE.Pending));

    /// <summary>
    /// Three feathers fill the quest, so DoFavour expects the icon to go from Complete to None, the
    /// feathers to be gone and one potion to be in the bag.
    /// </summary>
    [Fact]
    public void FinishedFavour_IsRewardedOnce() => FreshClient.Run(static () => DoFavour(
        feathers: 3, open: """ "open": { "2017": { "feather": 3 } }, """,
        before: NPCPop.TaskStateE.Complete, after: NPCPop.TaskStateE.None));

    [Fact]
    public void Achievement_IsRewardedOnce() => FreshClient.Run(static () =>
    {
        const int BlueFingers = 2;
        // The count starts at 28, two berries short of the thirty, so that Odo's gift during quest
        // 2000 can tip it over.
        using var valley = new PopulatedValley(new Vector2(-1.5f, 2.8f), """
            "errands": { "open": { "2000": { "villager": 0 } } }, "achievements": { "counts": { "berries": 28 } }
            """);
        valley.Player.Enter();
        var achieved = GameApp.Instance.SystemLockManager.GetAchievement!;
        PassTimeUntil(() => valley.Entities.Values.Any(static entity => entity.Prefab == "villager"));

        // This request comes too early: the achievement needs thirty berries. Odo gives the player the last ones.
        GNetUtil.SendNetMessage(new Client_Get_Achieve_Reward_Req { AchieveId = BlueFingers }, GGameTcpConnect.Name);
        uint odo = valley.Entities.First(static entity => entity.Value.Prefab == "villager").Key;
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, odo));
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByObjId(odo)?.Component!.GetComponent<NPCComponent>()!.talkState == true);
        // The talk has begun but the berries haven't been handed over, so neither the early
        // request nor the greeting may unlock the achievement.
        Assert.False(achieved(BlueFingers));
        for (int line = 0; line < 3; line++)
            GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        PassTimeUntil(() => achieved(BlueFingers));
        // Reaching the achievement pays nothing by itself, and the early request must not have
        // been kept for later.
        Assert.Equal(0, CountItems("honey"));

        // The player requests the reward twice.
        for (int request = 0; request < 2; request++)
            GNetUtil.SendNetMessage(new Client_Get_Achieve_Reward_Req { AchieveId = BlueFingers }, GGameTcpConnect.Name);
        PassTimeUntil(() => CountItems("honey") > 0);
        // Another action after both requests gives a second reward time to show up before the
        // honey is counted.
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, odo));
        Assert.Equal(1, CountItems("honey"));
    });

    [Fact]
    public void Coins_AreSharedByAllCharactersOfAnAccount() => FreshClient.Run(static () =>
    {
        const int ThornsAndAll = 3;
        const int Money = 1;
        // The block disposes of the valley before the database in the same folder is opened again
        // below.
        using (var valley = new PopulatedValley(roleParts: """ "achievements": { "counts": { "bramblehog": 3 } } """))
        {
            valley.Player.Enter();
            var bags = GameApp.Instance.GameData.Self.BagData;
            // Before the first coins are earned there is no entry at all, rather than one with a
            // count of zero.
            Assert.Null(bags.GetGlobalItemByPrefabName("coin"));
            GNetUtil.SendNetMessage(new Client_Get_Achieve_Reward_Req { AchieveId = ThornsAndAll }, GGameTcpConnect.Name);
            PassTimeUntil(() => bags.GetGlobalItemByPrefabName("coin")?.Num == 5);
            // The five coins form a single entry with Num 5, not five entries.
            Assert.Single(bags.GetGlobalItemsByType(Money));
        }
        using var database = new Database(PopulatedValley.Folder);
        var roles = new CharacterStore(database, "Willowmere/roles");
        // A new character on the account "ann" must start with the coins that the first one
        // earned, while the account "bob" below starts with nothing shared.
        var other = roles.Create("ann", new Role_Base_Info { Name = "Bea" })!;
        Assert.Contains("\"coin\"", other.Shared.Parts["belongings"].ToString());
        Assert.Empty(roles.Create("bob", new Role_Base_Info { Name = "Bob" })!.Shared.Parts);
    });

    /// <summary>The icon above the pedlar shows that she has something to sell.</summary>
    [Fact]
    public void PlayerWithCoins_CanTradeAgain() => FreshClient.Run(static () =>
    {
        const int ThornsAndAll = 3;
        const int GiftBoxTrade = 2024; // a quest that can be repeated
        // Holds the pedlar's latest icon. Updates for other villagers leave it as it is.
        NPCPop? icon = null;
        int lastTalk = 0;
        using var valley = new PopulatedValley(new Vector2(1.5f, 1.4f), """
            "errands": { "done": [2000, 2001, 2002, 2003, 2004, 2019, 2024] }, "achievements": { "counts": { "bramblehog": 3 } }
            """);
        valley.Player.Enter();
        uint pedlar = 0;
        PassTimeUntil(() => (pedlar = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "pedlar").Key) != 0);
        GameEvents.NpcPop_NPC_Pop_Update.Add(pop => icon = pop.npcObjId == pedlar ? pop : icon);
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Click_Npc_Rsp), e => lastTalk = ((Server_Click_Npc_Rsp)e.Data!).Type);
        GNetUtil.SendNetMessage(new Client_Get_Achieve_Reward_Req { AchieveId = ThornsAndAll }, GGameTcpConnect.Name);
        // The coins must have arrived before the talk, since the trade costs three of them.
        PassTimeUntil(static () => Coins() == 5);

        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        ReadAll();
        // The first talk accepts the quest. It is complete at once because the player already has
        // the coins, so the second talk can hand it in.
        PassTimeUntil(static () => Tasks.ActiveDict.GetValueOrDefault(GiftBoxTrade)?.state == TaskState.Complete);
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        PassTimeUntil(static () => GameApp.Instance.FairyManager.uiMgr!.IsWndShowing("CommonSubmitWnd"));
        GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk.Raise(
            new Server_Click_Npc_Rsp { NpcObjId = (int)pedlar, Type = Submit, Id = GiftBoxTrade, DialogId = 173 });
        ReadAll();
        // Five coins minus the price of three leave two, and the trade brings two gift boxes.
        PassTimeUntil(static () => Coins() == 2 && GameApp.Instance.GameData.Self.BagData.GetGlobalItemByPrefabName("giftbox")?.Num == 2);
        // With two coins the trade can't be offered, so the quest sign goes away, but the shop
        // sign with the coin must remain.
        PassTimeUntil(() => icon!.taskState == NPCPop.TaskStateE.None);
        Assert.Equal((true, "coin"), (icon!.withShop, icon.shopIcon));

        // The remaining coins aren't enough for another trade.
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        PassTimeUntil(() => lastTalk == Chat);

        // A missing entry counts as zero, so this can be polled before the first coins arrive.
        static int Coins() => GameApp.Instance.GameData.Self.BagData.GetGlobalItemByPrefabName("coin")?.Num ?? 0;

        static void ReadAll()
        {
            // Clicks raised before the talk has begun wouldn't advance it, so wait for talkState
            // first.
            PassTimeUntil(
                static () => GameApp.Instance.UnitManager.GetUnitByObjName("pedlar")!.Component!.GetComponent<NPCComponent>()!.talkState);
            for (int line = 0; line < 3; line++)
                GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        }
    });

    /// <summary>The player had three coins when accepting the quest. Another character has spent them since.</summary>
    [Fact]
    public void CoinsSpentByAnotherCharacter_CannotPay() => FreshClient.Run(static () =>
    {
        // The record says that three coins were counted for the quest, yet it contains no coins.
        // Quest 2024 is both done and open because it can be repeated.
        using var valley = new PopulatedValley(new Vector2(1.5f, 1.4f), """
            "errands": { "open": { "2024": { "coin": 3 } }, "done": [2000, 2001, 2002, 2003, 2004, 2007, 2019, 2024] }
            """);
        valley.Player.Enter();
        var talks = Received<Server_Click_Npc_Rsp>();
        uint pedlar = 0;
        PassTimeUntil(() => (pedlar = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "pedlar").Key) != 0);
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, pedlar));
        PassTimeUntil(() => talks.Count > 0);
        // A reply of type Submit would mean that the server relied on the recorded progress
        // instead of the coins that exist now.
        Assert.Equal(Reminder, talks[0].Type);
    });

    /// <summary>The player walks away until Tamsin is out of sight, and returns.</summary>
    [Fact]
    public void Favour_CanBeHandedInAfterAWalk() => FreshClient.Run(static () =>
    {
        // The quest is open without recorded progress, so the three feathers in the bag have to be
        // counted on entering.
        using var valley = new PopulatedValley(new Vector2(-56, -4), """
            "errands": { "done": [2000, 2001, 2002, 2003, 2005, 2011, 2016], "open": { "2017": {} } },
            "belongings": { "bag": [{ "kind": "feather", "place": 1, "count": 3 }] }
            """);
        valley.Player.Enter();
        PassTimeUntil(CanHandIn);
        valley.WalkTo(new Vector3(-20, 0, -4));
        valley.WalkTo(new Vector3(0, 0, 0));
        // Makes sure that the client has really dropped the unit. Otherwise the last wait could be
        // met by the old component, and the return would test nothing.
        PassTimeUntil(() => Tamsin() == null);
        valley.WalkTo(new Vector3(-20, 0, -4));
        valley.WalkTo(new Vector3(-56, 0, -4));
        PassTimeUntil(CanHandIn);

        static UnitBase? Tamsin() => GameApp.Instance.UnitManager.GetUnitByObjName("traveller");

        // False while the unit or its component is missing, so it can be polled both before she
        // first appears and while she is out of sight.
        static bool CanHandIn() => Tamsin()?.Component?.GetComponent<NpcGracesTaskCheck>()?.NpcState.taskState == NPCPop.TaskStateE.Complete;
    });

    /// <summary>The player walks away from the hunter, who has a quest. At night, the hunter's campfire disappears before he does.</summary>
    [Fact]
    public void NpcLeftInTheDark_StaysOnTheMap() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            new Vector2(-6, -4), """ "errands": { "done": [2000, 2001, 2002, 2003, 2005, 2019] }, "body": { "health": 9000 } """, NightTests.Night);
        valley.Player.Enter();
        // The hunter has to be seen first, or the later wait for his absence would succeed at
        // once.
        PassTimeUntil(static () => Hunter() != null);
        valley.WalkTo(new Vector3(-20, 0, -4));
        valley.WalkTo(new Vector3(-56, 0, -4));
        PassTimeUntil(static () => Hunter() == null);
        // The unit is gone by now, so the position must come from what NpcManager remembers. The
        // map must also show a movable icon at exactly that spot.
        Assert.True(GameApp.Instance.NpcManager.TryGetNPCMiniMapPos("hunter", out var position));
        Assert.Contains(GameApp.Instance.LevelManager!.WorldMap!.MiniMap!.MiniMapIconList,
            icon => icon.type == MiniMapIcon.IconType.Movable && icon.pos == position);

        static UnitBase? Hunter() => GameApp.Instance.UnitManager.GetUnitByObjName("hunter");
    });

    /// <summary>The player is collecting feathers for Tamsin, who also has a new quest.</summary>
    [Fact]
    public void SignAboveAnNpc_ShowsTheNewQuest() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(-56, -4), """
            "errands": { "done": [2000, 2001, 2002, 2003, 2005, 2011, 2016], "open": { "2017": {} } }
            """);
        valley.Player.Enter();
        NpcGracesTaskCheck? favour = null;
        // Keeps the component as soon as the unit has one. A missing link yields null, and the
        // wait goes on.
        PassTimeUntil(() =>
            (favour = GameApp.Instance.UnitManager.GetUnitByObjName("traveller")?.Component?.GetComponent<NpcGracesTaskCheck>()) != null);
        // The main window must be open before TaskCheck runs, as the star is looked for among its
        // children.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        favour!.TaskCheck();
        // The bag holds no feathers, so the favour itself is merely pending. The star must appear
        // despite that.
        Assert.Equal(NPCPop.TaskStateE.Pending, favour.NpcState.taskState);
        var mainWindow = ((Window)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        Assert.Contains(mainWindow.Children, static part => part.Icon == "ui://Common/mark-star");
    });

    /// <summary>Talks to Tamsin, who collects three feathers.</summary>
    /// <param name="open">The part of the character's record that lists accepted quests.</param>
    /// <param name="before">The state of the icon above the NPC.</param>
    static void DoFavour(int feathers, string open, NPCPop.TaskStateE before, NPCPop.TaskStateE after)
    {
        const int TamsinNpcId = 213;
        // The favour asks for three feathers, so two leave it pending and three complete it.
        const int FeatherQuest = 2017;
        // With $$, single braces are plain JSON and double braces insert a value. The inserted
        // part must end with a comma because "done" follows it.
        using var valley = new PopulatedValley(new Vector2(-56, -4), $$"""
            "errands": { {{open}} "done": [2000, 2001, 2002, 2003, 2005, 2011, 2016] },
            "belongings": { "bag": [{ "kind": "feather", "place": 1, "count": {{feathers}} }] }
            """);
        valley.Player.Enter();
        uint tamsin = 0;
        PassTimeUntil(() => (tamsin = valley.Entities.FirstOrDefault(static entity => entity.Value.Prefab == "traveller").Key) != 0);
        UnitComponent? components = null;
        // The entity can be listed before the client has built its unit, so this is a separate
        // wait.
        PassTimeUntil(() => (components = GameApp.Instance.UnitManager.GetUnitByObjId(tamsin)?.Component) != null);
        NPCPop.TaskStateE? IconState() => components!.GetComponent<NpcGracesTaskCheck>()?.NpcState.taskState;
        PassTimeUntil(() => IconState() == before);
        Assert.Equal(0, valley.DoAction(Com_Actions.Npcaction, tamsin));
        Listen();
        // Hearing the villager out must not accept or hand in the favour. That takes the explicit
        // requests below.
        Assert.Equal(before, IconState());

        // Repeated requests have no effect.
        var accepted = new List<uint>();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerGetIntimacyTaskRsp, e =>
            accepted.Add(((Server_Get_Intimacy_Task_Rsp)e.Data!).TaskId));
        for (int time = 0; time < 2; time++)
        {
            // Each round submits first and then asks for the favour. If it was complete, the
            // request to accept comes right after the reward and must not start the same favour
            // again.
            GNetUtil.SendNetMessage(
                new Client_Submit_Intimacy_Task_Req { TaskId = FeatherQuest, NpcId = TamsinNpcId }, GGameTcpConnect.Name);
            GNetUtil.SendNetMessage(new Client_Get_Intimacy_Task_Req { ObjectId = tamsin, NpcId = TamsinNpcId }, GGameTcpConnect.Name);
        }
        PassTimeUntil(() => accepted.Count == 2);
        // An id of 0 means that nothing was accepted. An acceptable favour gives 2017 and then 0,
        // while a completed one gives 0 twice.
        Assert.Equal([before == NPCPop.TaskStateE.Acceptable ? FeatherQuest : 0u, 0u], accepted);
        Listen();
        PassTimeUntil(() => IconState() == after);
        bool done = after == NPCPop.TaskStateE.None;
        // The tuple compares completion, feathers and potions in one go: (false, 2, 0) after
        // accepting with two feathers, (true, 0, 1) after the reward.
        PassTimeUntil(() => (Tasks.IsTaskCompleted(FeatherQuest), CountItems("feather"), CountItems("potion"))
            == (done, done ? 0 : feathers, done ? 1 : 0));

        void Listen()
        {
            var talk = components!.GetComponent<NPCComponent>()!;
            PassTimeUntil(() => talk.talkState);
            // The loop passes no time between clicks, so it relies on the clicks themselves to end
            // the talk.
            while (talk.talkState)
                GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Raise();
        }
    }

    /// <summary>A player who is named like an NPC could deceive newcomers. The servers have their own list of the NPCs' names.</summary>
    [Fact]
    public void NamesOfNpcs_AreTaken() => FreshClient.Run(static () =>
    {
        Start();
        var figures = DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset;
        // These are text keys, not names: the figures of creatures that have a greeting, and the
        // senders of letters. GetText turns them into names below.
        string[] known =
        [
            .. Servers.Json.Table<JsonObject>("creatures")["kinds"]!.AsObject().Where(static kind => kind.Value!["greeting"] != null)
                .Select(kind => figures[(string)kind.Value!["prefab"]!].RawData.Name),
            .. Servers.Json.Table<JsonObject>("letters").Select(static letter => (string)letter.Value!["sender"]!).Where(static key => key != ""),
        ];
        var book = new CharacterStore(new Database(Folders.Persistent));
        // The same keys give different names in each language, and the names must be refused in
        // all three.
        foreach (var language in new[] { GameLanguage.english, GameLanguage.german, GameLanguage.chinese_s })
        {
            LanguageManager.Instance.CurLanguage = language;
            // The exact reason matters, since a name that is rejected for another cause would hide
            // a gap in the servers' list.
            Assert.All(known, key => Assert.Equal(
                RoleCreationError.NameOfVillager, book.ReasonToReject("ann", new Role_Base_Info { Name = LanguageManager.Instance.GetText(key) })));
        }
    });

    /// <summary>
    /// FindItem returns a quantity here, and 0 if the bag has none of the item, so the result can
    /// be compared with counts directly.
    /// </summary>
    static int CountItems(string item) => GameApp.Instance.GameData.Self.BagData.FindItem(item);
}
