/*
 * Checks what the client asks of the server when the player presses buttons, clicks on entities or
 * walks to them, and what the player is told when nothing is sent. The tests run inside
 * FreshClient.Run and build an ActionStage with the actions that the player can do; entities
 * around the player offer matching ones. After some frames, TakeRequests shows what was sent since
 * its last call, so a bare call to it just discards earlier requests. Steps within a test build on
 * each other: the player's position, the locked enemy and a repeated action carry over unless a
 * line resets them. A few tests cover neighbouring features, such as the quest arrow, the revival
 * countdown and the report of a boss.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using PallixResource;
using Tovrin;
using static Game.Tests.ActionStage;

namespace Game.Tests;

/// <summary>Actions with entities: the player walks there, and the action is sent to the server.</summary>
public sealed class ActionTests
{
    /// <summary>
    /// Object ids for the entities of a test, which can be reused after a removal. Units have them
    /// as uint, but requests carry int, hence the casts in the checks.
    /// </summary>
    const uint First = 90001;
    const uint Second = 90002;
    const uint Third = 90003;

    /// <summary>
    /// Follows the main button through a walk, a change of target, a double click, slow frames, a
    /// click while running and a long hold. The three entities stay in the world until the end, so
    /// later clicks can go to any of them.
    /// </summary>
    [Fact]
    public void Button_LetsThePlayerWalkToItsTargetAndAct() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Chop);
        var button = AddButton("main_btn");
        // The player can chop, but nothing nearby offers it yet. The button needs both sides
        // before it is enabled.
        Assert.False(button.Enabled);
        stage.AddEntity(First, "dockhare", new Vector3(3, 0, 0), Com_Actions.Chop);
        Assert.Equal((true, "Chop"), (button.Enabled, button.Text));
        Click(button);
        // The walk starts within the click itself, before another frame runs.
        Assert.IsType<HeroStatePathfinding>(Self.State.CurState);
        Advance(1);
        Assert.IsType<ActorStateIdleWithNoTag>(Self.State.CurState);
        // The player stops 0.5 to 2 units before the entity at x = 3, not on top of it.
        Assert.InRange(Self.Skin!.Position.X, 1, 2.5f);
        var sentRequest = Assert.Single(stage.TakeRequests());
        Assert.Equal(((int)First, Com_Actions.Chop, 0), (sentRequest.TargetObjId, sentRequest.ActionType, sentRequest.ActionState));

        // A new action replaces the previous one.
        stage.AddEntity(Second, "bramblehog", new Vector3(-4, 0, 0), Com_Actions.Chop);
        stage.AddEntity(Third, "mossback", new Vector3(4, 0, -4), Com_Actions.Chop);
        Manager.BtnClickPathFinding(Second);
        // Too short to reach the second entity, so the next choice comes during the walk. If the
        // first choice survived, its id would be among the requests below.
        Advance(0.2f);
        Manager.BtnClickPathFinding(Third);
        Advance(3);
        Assert.Equal([(int)Third], stage.TakeRequests().Select(static request => request.TargetObjId));

        // The player clicks again before the server can respond.
        Click(button);
        // No frame runs between the clicks, yet both must be sent: the client may not merge them
        // into one.
        Click(button);
        Advance(1);
        Assert.Equal(2, stage.TakeRequests().Length);

        // A short press counts as a click even if a long frame follows, at once or after one normal frame.
        for (int normalFrames = 0; normalFrames < 2; normalFrames++)
        {
            // The clock jumps by 0.3 s without a frame, so the press looks long although the
            // client had little chance to notice it. The first pass runs no frame before the jump,
            // since Advance(0) does nothing, and the second runs one. Exactly one request means
            // that the click was neither lost nor taken for a held button.
            Manager.PressBtn(InteractionManager.MainButton);
            Advance(normalFrames * 0.01f);
            Headless.Time.Advance(0.3);
            Manager.ReleaseBtn(InteractionManager.MainButton);
            Advance(1);
            Assert.Single(stage.TakeRequests());
        }

        // A running player clicks before they release the stick.
        Self.Skin.Position = Vector3.Zero;
        Move(Vector3.UnitX);
        Advance(0.1f);
        Click(button);
        // The stick returns to its centre after the click. That must not count as a movement that
        // cancels the walk to the target.
        Move(Vector3.Zero);
        Advance(3);
        Assert.Single(stage.TakeRequests());

        // The action is repeated while the button is held.
        Manager.PressBtn(InteractionManager.MainButton);
        Advance(1);
        // Moves the player away from the target while the button stays down, so the repetition has
        // to include a new walk.
        Self.Skin.Position = Vector3.Zero;
        Advance(3);
        Manager.ReleaseBtn(InteractionManager.MainButton);
        // The wide range leaves room for the walks within the 4 s. It only rules out a single
        // action and one request per frame, which would be about 128.
        Assert.InRange(stage.TakeRequests().Length, 5, 20);
    });

    [Fact]
    public void Scripts_CanReadThePossibleActions() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Chop);
        AddButton("main_btn");
        stage.AddEntity(First, "mossback", new Vector3(3, 0, -3), Com_Actions.Chop);
        // The script reaches these members by name, so renaming one of them in C# still builds and
        // only fails when a script runs. The ids pass through math.tointeger so that they are
        // printed without a decimal point. The last value is nil because the player holds no
        // weapon here.
        Assert.Equal($"true {First} {First} nil", LuaInstance.luaEnv.Run("""
            local actions, chop = CS.InteractionManager.Instance, CS.Com_Actions.Chop
            local function id(unit) return math.tointeger(unit.Data.UserObjId) end
            return table.concat({
              tostring(actions.HostAllActions:Contains(chop)), id(actions.NearestActUnitLookUp[chop]), id(actions.Btns[2].LockUnit),
              tostring(actions.currentWeapon),
            }, ' ')
            """)[0]);
    });

    [Fact]
    public void SortingForScripts_UsesTheCriteriaInTheButtonsTableRow() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Chop);
        // The number 1 selects the same table row that GetConfig(1) returns below, which is why a
        // change to that row affects this button.
        var button = new InteractionMainBtn(1, new GComponent());
        stage.AddEntity(First, "dockhare", new Vector3(1, 0, 0), Com_Actions.Chop);
        stage.AddEntity(Second, "dockhare", new Vector3(3, 0, 0), Com_Actions.Chop);
        var (near, far) = (GameApp.Instance.UnitManager.GetUnitByObjId(First)!, GameApp.Instance.UnitManager.GetUnitByObjId(Second)!);
        // A result of -1 puts the first unit before the second. By distance, 1 unit comes before
        // 3, but SortLock gives 0, a tie, because the row lists no criteria yet.
        Assert.Equal((-1, 0), (button.SortDistance(near, far), button.SortLock(near, far)));
        DBManager.Getinstance().GetResActBtnCfgList().GetConfig(1)!.LTargetFilterLst.AddRange(
            [(int)FilterBehaviour.Normal, (int)FilterBehaviour.Distance]);
        // The same button object now sees the criteria, although they were added after its
        // construction. Normal doesn't separate the two hares, so Distance decides.
        Assert.Equal(-1, button.SortLock(near, far));
    });

    [Fact]
    public void UnreachableTarget_IsReportedToThePlayer() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Pick, Com_Actions.Attack);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        stage.AddEntity(First, "flint", new Vector3(5, 0, 0), Com_Actions.Pick);
        Manager.TargetPathfinding(new NetActionCmdInfo(TargetUnit: First, Action: Com_Actions.Pick, BtnState: BtnState.Click), 1);
        // Ends the walk by hand while the player is still about 5 units from the flint. Arriving
        // without being in reach must lead to a message instead of a request.
        Manager.IsPathfindingFinished = true; // such as at a wall
        Manager.DoPathArrived(needFind: true);
        Assert.Equal(["You can't get there."], toasts);
        Assert.Empty(stage.TakeRequests());

        // The player follows a target that moves.
        Manager.TargetPathfinding(new NetActionCmdInfo(TargetUnit: First, Action: Com_Actions.Pick, BtnState: BtnState.Click), 1);
        var target = GameApp.Instance.UnitManager.GetUnitByObjId(First)!.Skin!;
        // The flint moves 100 × 0.05 = 5 units in about 3.1 s, as Advance(0.03f) runs one frame. A
        // player who only walked to its old place would end up too far away, so the single request
        // proves that the walk follows the target.
        for (int frame = 0; frame < 100; frame++)
        {
            target.Position += new Vector3(0.05f, 0, 0);
            Advance(0.03f);
        }
        Assert.Equal([(int)First], stage.TakeRequests().Select(static request => request.TargetObjId));
        Self.Skin!.Position = Vector3.Zero;

        // The server decides how far attacks reach, such as across a fence.
        AddButton("attack_btn");
        stage.AddEntity(Second, "bramblehog", new Vector3(0, 0, 2), Com_Actions.Attack);
        Manager.ClickUnit(Second);
        // Holds the player at the origin, 2 units from the enemy, and declares each walk finished
        // at once. For a gathering action this would bring up the message from above, but attacks
        // must still go to the server, which judges their reach itself.
        for (int frame = 0; frame < 60; frame++)
        {
            Self.Skin!.Position = Vector3.Zero;
            Manager.IsPathfindingFinished |= Self.State.CurState is HeroStatePathfinding;
            Advance(0.03f);
        }
        // Still only the message from the first part: neither the moving flint nor the attacks
        // have added one.
        Assert.Single(toasts);
        Assert.InRange(stage.TakeRequests().Length, 3, 20);
    });

    /// <summary>
    /// The friend stands in front of a tree that could be chopped with the axe from the bag. If the
    /// click fell through to the tree, the client would ask to equip the axe in the middle of a
    /// fight. An empty list of requests shows that it does neither that nor an attack.
    /// </summary>
    [Fact]
    public void ClickOnAFriendInAFight_KeepsTheWeapon() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var stage = new ActionStage(Com_Actions.Attack);
        AddButton("attack_btn");
        AddButton("main_btn");
        (Manager.IsLockModel, Manager.ClickScenePathfinding) = (true, true);
        // Removes what the room already contains, so that only the entities of this test can be
        // hit or chosen.
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        stage.FillBag(bag_type.Inventorybag, "axe", Com_Actions.Equip, Com_Actions.Chop);
        var tree = new Vector3(3, 0, -3);
        stage.AddEntity(First, "mossback", tree, Com_Actions.Chop);
        // Less than full health, 5 of 9, makes this a fight.
        stage.AddEntity(
            Second, "bramblehog", new Vector3(-4, 0, 0), Com_Actions.Attack, (ValueType.PropHealthCurrent, 5), (ValueType.PropHealthMax, 9));
        // Stands 0.2 units from the tree against the camera's direction, so it covers the tree on
        // the screen. The height is removed from the direction before it is normalized, which
        // keeps the friend on the ground.
        stage.AddEntity(
            Third, "mossback", tree - Vector3.Normalize(Camera.Main!.Transform.Forward with { Y = 0 }) * 0.2f, Com_Actions.Cook);
        foreach (uint id in new[] { First, Second, Third })
            UnitStage.Show(GameApp.Instance.UnitManager.GetUnitByObjId(id)!);
        var friend = GameApp.Instance.UnitManager.GetUnitByObjId(Third)!;
        // The entity arrives like any other and only becomes another player through this change,
        // so it has to come before the click.
        friend.Data!.NewType = NewUnitType.Player;
        stage.TakeRequests();
        GameApp.Instance.DispatchEvent(
            GameMessage.LevelMsg_ClickOnScene, WorldMapManager.WorldToScreenPos(friend.Skin!.HalfHeadUpPosition));
        Advance(2);
        Assert.Empty(stage.TakeRequests());
    });

    [Fact]
    public void MainButton_PrefersWhatThePlayersFigureDoesNotHide() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Pick);
        AddButton("main_btn");
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        // Lies on the line from the camera through the player, at most 1 unit behind the player.
        // It is therefore the nearest of the three, yet hidden by the player's figure.
        stage.AddEntity(First, "barleytail", Camera.Main!.Transform.Forward with { Y = 0 }, Com_Actions.Pick);
        stage.AddEntity(Second, "barleytail", new Vector3(1, 0, -1), Com_Actions.Pick);
        stage.AddEntity(Third, "dockhare", new Vector3(3, 0, -3), Com_Actions.Pick);
        var hidden = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;
        UnitStage.Show(hidden);
        hidden.Skin!.PrefabRootObj!.Transform.LocalScale *= 0.5f; // smaller than the player's figure
        Advance(0.1f);
        Manager.PressBtn(InteractionManager.MainButton); // From now on, the button prefers more of the same.
        Manager.ReleaseBtn(InteractionManager.MainButton);
        // The hidden entity comes last although it is the nearest one and of the same kind as the
        // first target. Being visible thus counts for more than distance, and also for more than
        // the preference for the same kind, as the hare comes before it.
        foreach (uint target in new[] { Second, Third, First })
        {
            Advance(0.1f);
            Assert.Equal(target, Manager.GetTargetID(InteractionManager.MainButton));
            // The target is gone before the next pass, whose first frames let the button choose
            // again.
            stage.RemoveEntity(target);
        }
    });

    [Fact]
    public void ClickByAScript_IsRepeatedUntilNothingIsLeft() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Pick);
        AddButton("main_btn");
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        // The first pass clicks by script and expects requests. The second puts a new flint with
        // the same id in the same place without a click and expects none, which shows that the
        // repetition has ended and doesn't wait for the next thing of that kind.
        foreach (bool picks in new[] { true, false })
        {
            stage.AddEntity(First, "flint", new Vector3(2, 0, 0), Com_Actions.Pick);
            if (picks)
                Manager.SimulateClick3Btn(InteractionManager.MainButton);
            Advance(2);
            Assert.Equal(picks, stage.TakeRequests().Length > 0);
            stage.RemoveEntity(First);
            // Gives the repetition time to find that nothing is left. Without it, the next flint
            // could still belong to the first click.
            Advance(1);
        }
    });

    [Fact]
    public void ActionOnTheWay_EndsTheWalk() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Pick);
        stage.AddEntity(First, "flint", Vector3.UnitX, Com_Actions.Pick);
        // A walk of almost 13 units, far longer than the time until the next command, so the
        // player is certainly still on the way.
        Self.OnPathFinding(new Vector3(-9, 0, -9));
        Advance(0.1f);
        Manager.BtnClickPathFinding(First);
        Advance(1);
        Assert.Equal((int)First, Assert.Single(stage.TakeRequests()).TargetObjId);
        // The player ends near the flint at x = 1. Resuming the old walk after the action would
        // carry them far out of this range.
        Assert.InRange(Self.Skin!.Position.Length(), 0, 1.5f);
    });

    [Fact]
    public void ClickOnAnNpcDuringAFight_WalksThereWithoutTalking() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Npcaction);
        // The window is opened because the test compares the chat lines that the stage collects.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        stage.AddEntity(First, "hunter", new Vector3(-6, 0, -6), Com_Actions.Npcaction);
        // The first pass walks about 8.5 units during a fight. The second starts beside the
        // hunter, as the player isn't moved back, and may talk.
        foreach (bool fights in new[] { true, false })
        {
            Self.Data!.FightState = fights;
            Manager.ClickUnit(First);
            // An animation from the server arrives just after the click. It must not end the walk
            // or swallow the conversation.
            stage.SendFromServer(
                ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play { ObjId = Self.Data.UserObjId, Animname = fights ? "hurt" : "chop" });
            Advance(3);
            Assert.InRange(Vector3.Distance(new Vector3(-6, 0, -6), Self.Skin!.Position), 0, 2);
            Assert.Equal(fights ? 0 : 1, stage.TakeRequests().Length);
            // One line after both passes: the first pass adds it, and the second adds nothing.
            Assert.Equal(["Not now, there's a fight going on!"], stage.ChatLines);
        }
    });

    /// <summary>The settings offer to stay on an enemy, or to attack the nearest one.</summary>
    [Fact]
    public void NearestEnemy_IsAttackedFirst() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        // The preference is set before the window opens, so the window finds it already in place.
        LuaInstance.luaEnv.Run("CS.Preferences.Set('ChangesFoes', 1) uiMgr:OpenWindow('MainWnd')");
        stage.AddEntity(First, "dockhare", Vector3.UnitX, Com_Actions.Attack, Health(9));
        stage.AddEntity(Second, "bramblehog", new Vector3(-4, 0, 0), Com_Actions.Attack, Health(1));
        // The hare is 1 unit away with full health, the other enemy 4 units away with 1 of 9.
        // Distance decides, not weakness.
        Assert.Equal(First, Manager.GetTargetID(InteractionManager.AttackButton));

        // Each press chooses an enemy. Its repetitions stay on that one, even when another comes nearer.
        foreach (uint enemy in new[] { First, Second })
        {
            Manager.PressBtn(InteractionManager.AttackButton);
            Manager.ReleaseBtn(InteractionManager.AttackButton);
            GameApp.Instance.UnitManager.GetUnitByObjId(Second)!.Skin!.Position = Self.Skin!.Position;
            Advance(1);
            Assert.Equal([(int)enemy], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
        }

        static (ValueType, int)[] Health(int current) =>
            [(ValueType.PropHealthCurrent, current), (ValueType.PropHealthMax, 9), (ValueType.PropCompFlag, 1)];
    });

    /// <summary>
    /// The entity and the finished task belong together by kind alone, so the kind isn't enough to
    /// point the arrow at it. Only a unit with an NPCComponent may become the destination.
    /// </summary>
    [Fact]
    public void ArrowToAQuestGiver_IgnoresAnimalsOfTheSameKind() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage();
        stage.AddEntity(First, "gloombell", new Vector3(5, 0, 0), Com_Actions.Attack);
        stage.SendFromServer(ServerMessageID.ServerTaskScheduleNtf, new Server_TaskSchedule_Ntf
        {
            IsAccept = 1,
            Tasks = { new Task_Entry { TaskId = 2025, ObjectiveId = "feather", Status = (int)TaskState.Complete } },
        });
        // No frame is run in between, so this relies on the message having been handled when
        // SendFromServer returns.
        GameApp.Instance.TaskManager.CurrentTaskItem = GameApp.Instance.TaskManager.ActiveDict[2025];
        Assert.False(HasArrow());
        GameApp.Instance.UnitManager.GetUnitByObjId(First)!.Component!.GetOrAddComponent<NPCComponent>();
        Assert.True(HasArrow());

        // The comparison with nil happens in Lua, so the result is a boolean that can be unboxed
        // directly.
        static bool HasArrow() => (bool)LuaInstance.luaEnv.Run("return require('Destination').Position() ~= nil")[0]!;
    });

    [Fact]
    public void Purchase_NeedsAConfirmation() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Buy);
        LuaInstance.luaEnv.Run("require 'DungeonCamp'(uiMgr:OpenWindow('MainWnd', false))"); // as in the dungeon
        // The player needs something to pay with. The item offers no actions, so it can't act as a
        // tool here.
        stage.FillBag(bag_type.Inventorybag, "gold");
        stage.AddEntity(First, "rope", new Vector3(1, 0, 0), Com_Actions.Buy, (ValueType.PropRlshopPrice, 1));
        Assert.StartsWith("Trade 1 × Gold nugget for 1 × ", Ask().GetChild("question")!.Text);
        Ask().GetChild("yes")!.Dispatch(UIEvent.Click);
        // The pattern matches only a list of exactly one request. With none or several, the right
        // side is a default value that can't equal the expected pair, so the check fails instead
        // of throwing.
        Assert.Equal(((int)First, Com_Actions.Buy), stage.TakeRequests() is [var request] ? (request.TargetObjId, request.ActionType) : default);

        // Another player buys it first.
        var question = Ask();
        stage.RemoveEntity(First);
        Advance(0.1f);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        question.GetChild("yes")!.Dispatch(UIEvent.Click);
        Assert.Equal(["Sold out"], toasts);
        Assert.Empty(stage.TakeRequests());

        // Requests the purchase and returns the contents of the question. It also checks that the
        // request alone sends nothing, so a purchase in the caller can only come from the answer.
        GComponent Ask()
        {
            DInteractionUtil.SendNetMsg(new NetActionCmdInfo(TargetUnit: First, Action: Com_Actions.Buy, BtnState: BtnState.Click));
            Assert.Empty(stage.TakeRequests());
            return ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!;
        }
    });

    /// <summary>
    /// One attack is started again and again and ended in different ways: by a report from the
    /// server, the stick, a walk and death. Then the test covers targets that the server rejects,
    /// and leaving the room.
    /// </summary>
    [Fact]
    public void Attack_IsRepeatedUntilThePlayerMovesOrDies() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        var button = AddButton("attack_btn");
        Manager.IsLockModel = true;
        (ValueType, int)[] alive = [(ValueType.PropHealthCurrent, 5), (ValueType.PropHealthMax, 9), (ValueType.PropCompFlag, 1)];

        // The nearest unit has no health, so another one is the target.
        stage.AddEntity(First, "dockhare", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "bramblehog", new Vector3(0.9f, 0, 0), Com_Actions.Attack, alive);
        // At 0.8 units, it is slightly nearer than the other living one at 0.9, which makes it the
        // expected target.
        stage.AddEntity(Third, "mossback", new Vector3(0, 0, 0.8f), Com_Actions.Attack, alive);
        Click(button);
        // The lock is set within the click, before another frame runs.
        Assert.Equal(Third, Manager.CurrentLockObjectID);
        Assert.Equal([(int)Third], Targets());
        Advance(1.3f);
        // The 42 frames last about 1.31 s, so 3 to 5 requests mean one every 0.26 to 0.44 s.
        Assert.InRange(Targets().Length, 3, 5);

        // The server reports that the player is already attacking.
        ReportAction(Com_Actions.Attack, Third);
        Advance(1);
        Assert.Empty(Targets());
        ReportAction(Com_Actions.Invalid, 0);
        Advance(0.5f);
        Assert.NotEmpty(Targets());
        // The stick moves and returns without a frame in between. Even that ends the repetition,
        // and it doesn't resume by itself.
        Move(Vector3.UnitX);
        Move(Vector3.Zero);
        Advance(1);
        Assert.Empty(Targets());
        Click(button);
        Advance(1);
        Assert.NotEmpty(Targets());
        // A walk that comes from elsewhere than the stick ends the repetition too.
        Self.OnPathFinding(new Vector3(2, 0, 2));
        Advance(1);
        Assert.Empty(Targets());
        Click(button);
        Advance(1);
        Assert.NotEmpty(Targets());
        // The player is a ghost for only 0.1 s. The attack must stay ended after the flag is
        // cleared again, so it isn't enough to skip attacks during that time.
        Self.Data!.Prop[ValueType.PropGhostFlag] = 1;
        Advance(0.1f);
        Self.Data.Prop[ValueType.PropGhostFlag] = 0;
        // Discards attacks from before the death, which would otherwise be counted below.
        stage.TakeRequests();
        Advance(1);
        Assert.Empty(Targets());

        // For a moment, a dying unit can't be a target.
        const int Dying = 2;
        stage.SendFromServer(ServerMessageID.ServerPlayActionRsp, new Server_Play_Action_Rsp { Errorcode = Dying, ObjId = (int)Third });
        Advance(0.1f);
        // The rejected unit loses the lock, and the next living one becomes the target although it
        // is farther away.
        Assert.Equal((0u, Second), (Manager.CurrentLockObjectID, Manager.GetTargetID(InteractionManager.AttackButton)));
        Advance(1.1f);
        // After about 1.2 s in total, the rejected unit can be chosen again and wins by distance.
        // The exclusion must therefore expire by itself, without another message.
        Assert.Equal(Third, Manager.GetTargetID(InteractionManager.AttackButton));

        // Leaving the room ends the action.
        var again = new NetActionCmdInfo(TargetUnit: Third, Action: Com_Actions.Attack);
        ReportAction(Com_Actions.Attack, Third);
        Advance(0.1f);
        // The method returns false when the server already reports this action with this target,
        // and true when a request would be new.
        Assert.False(Manager.CheckServerCurrentAction(again));
        // Clear must also forget the reported action. Otherwise, the same action would still count
        // as running in the next room.
        Manager.Clear();
        Assert.True(Manager.CheckServerCurrentAction(again));

        // Taking the requests empties the log, so two calls in a row cover separate spans of time.
        int[] Targets() => [.. stage.TakeRequests().Select(static request => request.TargetObjId)];

        void ReportAction(Com_Actions action, uint target) => stage.SendFromServer(ServerMessageID.ServerActionState,
            new Server_Action_State { Actiontype = (int)action, Targetid = (int)target });
    });

    /// <summary>The list of nearby entities is only updated later in the frame.</summary>
    [Fact]
    public void AttackKey_WorksWhenSomethingNearbyHasJustDisappeared() => FreshClient.Run(static () =>
    {
        // The player has no actions at all here, so the key can't lead to an attack. What matters
        // is that handling it raises no error.
        using var stage = new ActionStage();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        stage.AddEntity(First, "flint", Vector3.UnitX, Com_Actions.Pick);
        // Removes the unit at once and without a frame, so the list of nearby entities still
        // refers to it when the key is handled.
        GameApp.Instance.UnitManager.DestroyByIdImmediately(First);
        // Errors from before the key press are read and discarded here, so that the check below is
        // about the key alone.
        _ = Headless.Errors;
        WindowTests.Press(Engine.Display.Key.F);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>Players press the key for an enemy that they see, even if it is far away.</summary>
    [Fact]
    public void AttackKey_IsForTheAnimalsInView() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var messages = new List<string>();
        GameApp.Instance.AddEventListener(GameMessage.GameMsg_ShowToast, e => messages.Add((string)e.Data!));
        (ValueType, int)[] alive = [(ValueType.PropCompFlag, 1), (ValueType.PropHealthCurrent, 5)];
        Advance(1);
        // Nothing can be attacked yet, which leads to the first of the two messages.
        PressF();
        // The hare is in reach but belongs to the peaceful camp, so the key must name that as the
        // reason and not attack it.
        stage.AddEntity(First, "dockhare", new Vector3(7, 0, 0), Com_Actions.Attack, [.. alive, (ValueType.PropFightCamp, 1)]);
        PressF();
        Assert.Equal(["No enemy is close enough.", LanguageManager.Instance.GetText("hud.peaceful")], messages);
        Assert.Empty(stage.TakeRequests());
        // At 12 units, this one is farther away than the peaceful hare at 7, yet it is attacked.
        // No third message may appear, as the key has now found an enemy.
        stage.AddEntity(Second, "capcroak", new Vector3(0, 0, 12), Com_Actions.Attack, alive);
        PressF();
        Assert.Equal([(int)Second], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
        Assert.Equal(2, messages.Count);

        static void PressF()
        {
            WindowTests.Press(Engine.Display.Key.F);
            // Long enough for the walk of up to 12 units and the first attacks after it.
            Advance(4);
        }
    });

    [Fact]
    public void HeldAttackButton_FightsOneEnemy() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        Manager.IsLockModel = true;
        AddButton("attack_btn");
        Manager.PressBtn(InteractionManager.AttackButton); // before an enemy is near
        Advance(1);
        stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(0.7f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Third, "bramblehog", new Vector3(0.9f, 0, 0), Com_Actions.Attack);
        // The first enemy is the nearest. Of the other two, the one at 0.9 units comes before the
        // one at 0.7 because it chases the player.
        foreach (uint enemy in new[] { First, Third, Second })
        {
            Advance(1);
            Assert.Equal([(int)enemy], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
            stage.RemoveEntity(enemy);
            Advance(1);
            // The button is still held and other enemies are within a unit, but the removal ends
            // the attack. Going on to the next enemy takes a new press.
            Assert.Empty(stage.TakeRequests());

            // Now the third one chases the player, so it comes before the hare.
            stage.SendFromServer(ServerMessageID.ServerReverseHatredsRsp, new Server_ReverseHatreds_Rsp { ObjIds = { Third } });
            Advance(0.1f);
            // Starts a new press after the frames in which the message about the chasing enemy
            // takes effect, as the press itself makes the choice.
            Manager.ReleaseBtn(InteractionManager.AttackButton);
            Manager.PressBtn(InteractionManager.AttackButton);
        }

        // The enemy dies before the first hit.
        stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(0.7f, 0, 0), Com_Actions.Attack);
        Advance(0.1f);
        Manager.ReleaseBtn(InteractionManager.AttackButton);
        Manager.PressBtn(InteractionManager.AttackButton);
        // No frame runs between the press and the removal, so the chosen enemy is gone before
        // anything could be sent to it. The press must not move on to the hare.
        stage.RemoveEntity(First);
        stage.TakeRequests();
        Advance(1);
        Assert.Empty(stage.TakeRequests());
    });

    /// <summary>The player is still taking something, or waits for the server, and the enemy isn't there yet.</summary>
    [Fact]
    public void AttackClickedWhileBusy_HitsTheEnemyThatHasArrived() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        AddButton("attack_btn");
        // Covers both settings for the target and both reasons to wait: an action that the server
        // reports, and a lock in the client that expires after 0.3 s.
        foreach (var (staysOnEnemy, takes) in new[] { (true, true), (true, false), (false, true), (false, false) })
        {
            Manager.IsLockModel = staysOnEnemy;
            Advance(0.1f);
            if (takes)
                ReportAction(Com_Actions.Pickup, 7);
            else
                Self.SetTimeOutOperationLock(0.3f);
            Manager.PressBtn(InteractionManager.AttackButton);
            // The click is over before the enemy exists, so the client has to remember it and
            // choose the target only when the player is free again.
            Manager.ReleaseBtn(InteractionManager.AttackButton);
            // Takes two frames, about 0.06 s, so the lock of 0.3 s still holds when the enemy
            // appears.
            stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
            ReportAction(Com_Actions.Invalid, 0);
            Advance(1);
            // The case is repeated on both sides so that a failure shows which one it was. Other
            // loops in this class do the same.
            Assert.Equal((staysOnEnemy, takes, true), (staysOnEnemy, takes, stage.TakeRequests().Length > 0));
            stage.RemoveEntity(First);
            // Lets the attack end before the next pass, which must start without an enemy and
            // without a remembered click.
            Advance(1);
            stage.TakeRequests();
        }

        void ReportAction(Com_Actions action, int target) => stage.SendFromServer(
            ServerMessageID.ServerActionState, new Server_Action_State { Actiontype = (int)action, Targetid = target });
    });

    /// <summary>The player prefers the nearest enemy, which dies between the press and the release.</summary>
    [Fact]
    public void ClickWhileAnEnemyDies_AttacksTheNextOne() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        Manager.IsLockModel = false;
        AddButton("attack_btn");
        stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(0.7f, 0, 0), Com_Actions.Attack);
        // The press chooses the nearer enemy, and the button isn't released until that one has
        // been gone for some frames. With this setting, the release must choose again rather than
        // drop the click.
        Manager.PressBtn(InteractionManager.AttackButton);
        stage.RemoveEntity(First);
        Advance(0.1f);
        Manager.ReleaseBtn(InteractionManager.AttackButton);
        Advance(1);
        Assert.Equal([(int)Second], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
    });

    /// <summary>The settings offer to attack the nearest enemy, instead of staying on one.</summary>
    [Fact]
    public void HeldAttackButton_AttacksTheNearestEnemy() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        (Manager.IsLockModel, Manager.UnLockModelSelectType) = (false, 1);
        AddButton("attack_btn");
        stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(4, 0, 0), Com_Actions.Attack);
        // The player stands 0.5 units from one enemy and 4 from the other, then the other way
        // round. Both remain within reach of a walk, so only the distance can explain the choice.
        foreach (var (x, nearest) in new[] { (0, First), (4.5f, Second) })
        {
            Self.Skin!.Position = new Vector3(x, 0, 0);
            Advance(0.1f);
            // The frames above may still have sent something for the previous position.
            stage.TakeRequests();
            Manager.PressBtn(InteractionManager.AttackButton);
            Advance(1);
            Manager.ReleaseBtn(InteractionManager.AttackButton);
            Assert.Equal([(int)nearest], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
            Manager.BreakAutoClickState(); // as when the player moves away
        }
    });

    /// <summary>On the way, somebody fells the tree, the fight ends, or the player takes an axe in the hand.</summary>
    [Fact]
    public void ReasonThatEndsDuringTheWalk_IsNotExplained() => FreshClient.Run(static () =>
    {
        // The player can talk but not chop, so both trees give a reason for an explanation at the
        // end of the walk, as does the hunter during a fight.
        using var stage = new ActionStage(Com_Actions.Npcaction);
        AddButton("main_btn");
        Manager.ClickScenePathfinding = true;
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        // Each case has an obstacle at the click and a change that removes it on the way. The axe
        // comes last because it stays in the player's hand, where it would remove the obstacle of
        // another tree from the start.
        foreach (var (prefab, action, change) in new (string, Com_Actions, Action<ActionStage>)[]
        {
            ("mossback", Com_Actions.Chop, static stage => stage.RemoveEntity(First)),
            ("hunter", Com_Actions.Npcaction, static _ => Self.Data!.FightState = false),
            ("mossback", Com_Actions.Chop, static stage => stage.FillBag(bag_type.Equipbag, "axe", Com_Actions.Chop)),
        })
        {
            Self.Skin!.Position = Vector3.Zero;
            // Only the conversation is hindered by a fight. For the trees, the state is reset so
            // that the missing tool is the only obstacle.
            Self.Data!.FightState = action == Com_Actions.Npcaction;
            stage.AddEntity(First, prefab, new Vector3(-6, 0, -6), action);
            Manager.ClickUnit(First);
            Advance(0.3f);
            // The walk of about 8.5 units is still going on. Clearing the lines here limits the
            // check to what is said after the change.
            stage.ChatLines.Clear();
            change(stage);
            Advance(4);
            Assert.Empty(stage.ChatLines);
            // In the first case the tree has already gone, so the client gets a second removal of
            // the same id and has to put up with it.
            stage.RemoveEntity(First);
        }
    });

    /// <summary>The animal may have run in front of what the player wanted to click. A sleeping enemy nearby doesn't matter.</summary>
    [Fact]
    public void FirstClickOnAPeacefulAnimal_OnlySelectsIt() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        AddButton("attack_btn");
        (Manager.IsLockModel, Manager.ClickScenePathfinding) = (true, true);
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        (ValueType, int)[] peaceful = [(ValueType.PropFightCamp, 1), (ValueType.PropCompFlag, 1), (ValueType.PropHealthCurrent, 5)];
        // Has no health or camp, unlike the two animals, and is never clicked. It is there to show
        // that its presence alone doesn't turn the first click into an attack.
        stage.AddEntity(First, "ivywing", new Vector3(0, 0, -7.5f), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(0, 0, 1.5f), Com_Actions.Attack, peaceful);
        stage.AddEntity(Third, "bramblehog", new Vector3(12, 0, 0), Com_Actions.Attack, peaceful);
        // The third animal comes twice. Selecting another one in between must make it count as not
        // selected again, so its next click once more only selects it, even though it has been
        // attacked before.
        foreach (uint animal in new[] { Third, Second, Third })
        {
            stage.ChatLines.Clear();
            // Ends the attack on the previous animal, whose requests would otherwise appear after
            // the first click of this pass.
            Manager.BreakAutoClickState();
            stage.TakeRequests();
            Manager.ClickUnit(animal);
            Advance(4);
            Assert.Empty(stage.TakeRequests());
            Assert.Equal(["It's peaceful. Click it again or press F to hunt it."], stage.ChatLines);
            Manager.ClickUnit(animal);
            Advance(4);
            Assert.Equal([(int)animal], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());
        }
    });

    [Fact]
    public void RunningAway_EndsWhatThePlayerWantedBefore() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack, Com_Actions.Pickup);
        Manager.IsLockModel = true;
        AddButton("attack_btn");
        AddButton("main_btn");
        stage.AddEntity(First, "bramblehog", new Vector3(1, 0, 1), Com_Actions.Attack);
        stage.AddEntity(Second, "log", new Vector3(2, 0, 2), Com_Actions.Pickup);

        // A short press counts even if the player turns meanwhile.
        foreach (var (seconds, attacks) in new[] { (0.6f, false), (0.05f, true) })
        {
            Self.Skin!.Position = Vector3.Zero;
            Manager.PressBtn(InteractionManager.AttackButton);
            Advance(0.05f);
            Move(-Vector3.UnitZ);
            Advance(seconds);
            Manager.ReleaseBtn(InteractionManager.AttackButton);
            Advance(1);
            Assert.Equal((seconds, attacks), (seconds, stage.TakeRequests().Length > 0));
            Move(Vector3.Zero);
        }

        // The player clicks on the next thing while taking one, then runs away, or only releases two keys one after the other.
        foreach (var (before, after, requests) in new[] { (Vector3.Zero, -Vector3.UnitZ, 0), (new Vector3(1, 0, 1), Vector3.UnitX, 1) })
        {
            Self.Skin!.Position = Vector3.Zero;
            Move(before);
            // The player is busy, so the click below can only wait. What happens to the stick in
            // the meantime decides whether it is still wanted.
            ReportAction(Com_Actions.Pickup, 7);
            Manager.ClickUnit(Second);
            Move(after);
            Advance(0.1f);
            Move(Vector3.Zero);
            // The player is free again. Only now could a remembered click be carried out.
            ReportAction(Com_Actions.Invalid, 0);
            Advance(2);
            Assert.Equal((after, requests), (after, stage.TakeRequests().Length));
        }

        void ReportAction(Com_Actions action, int target) => stage.SendFromServer(
            ServerMessageID.ServerActionState, new Server_Action_State { Actiontype = (int)action, Targetid = target });
    });

    [Fact]
    public void SwitchButton_LocksTheNextEnemyOrUnlocks() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        Manager.IsLockModel = true;
        AddButton("attack_btn");
        var button = AddButton("ui_cancel_lock_atk_btn");
        stage.AddEntity(First, "bramblehog", new Vector3(0.5f, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Second, "dockhare", new Vector3(0.7f, 0, 0), Com_Actions.Attack);
        Advance(0.1f);
        // Starts without a lock, takes the nearest enemy, then the next one, and returns to the
        // first after the last.
        foreach (uint enemy in new[] { First, Second, First })
        {
            Click(button);
            Assert.Equal(enemy, Manager.CurrentLockObjectID);
        }

        // A long press unlocks the enemy.
        button.Dispatch(UIEvent.TouchBegin);
        // Runs 6 frames, or about 0.19 s, while the clicks above take no time at all. That is long
        // enough to unlock instead of going on to the next enemy.
        Advance(0.17f);
        button.Dispatch(UIEvent.TouchEnd);
        Assert.Equal(0u, Manager.CurrentLockObjectID);
    });

    [Fact]
    public void LockedEnemyOutOfSight_IsUnlocked() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        stage.AddEntity(First, "bramblehog", new Vector3(9, 0, 0), Com_Actions.Attack);
        // Stands on the player's starting point and carries the light. The radius is in
        // hundredths, so 1000 gives the 10 m named below.
        stage.AddEntity(Second, "mossback", new Vector3(0, 0, 0), Com_Actions.Lookat, (ValueType.PropLightRadius, 1000));
        var enemy = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;

        // At night, enemies are only visible in the light, which reaches 10 m. By day, they are unlocked at 14 m.
        foreach (var (x, night, isVisible) in new[] { (9, true, true), (11, true, false), (11, false, true), (14, false, false) })
        {
            GameApp.Instance.GameData.CurLevelData.weatherData.DayType = night ? day_night_type.Night : day_night_type.Day;
            enemy.Skin!.Position = new Vector3(x, 0, 0);
            Advance(0.1f);
            // The lock is set after the frames that handle the new position and light, so what the
            // check sees comes from the frames that follow.
            Manager.CurrentLockObjectID = First;
            Advance(0.1f);
            Assert.Equal((x, isVisible), (x, Manager.CurrentLockObjectID == First));
        }
    });

    [Fact]
    public void WalkRequestedByAWindow_EndsAtItsTarget() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage();
        stage.AddEntity(First, "dockhare", new Vector3(4, 0, 0), Com_Actions.Lookat);
        int called = 0;
        // Five ways to request a walk: an event with and without a radius, an action of a window,
        // and two methods with a callback. The last number is the allowed distance at the end,
        // which is the requested radius plus 0.1, or 1.2 for the action, which gets no radius.
        // Each walk starts where the previous one ended.
        foreach (var (walk, goal, near) in new (Action Walk, Vector3 Goal, float Near)[]
        {
            (() => Raise(new Vector3(-2, 0, -2), 0), new Vector3(-2, 0, -2), 0.1f),
            (() => Raise(new Vector3(-2, 0, 2), 1), new Vector3(-2, 0, 2), 1.1f),
            (() => Self.UIPathfindingAction(First, (int)Com_Actions.Lookat), new Vector3(4, 0, 0), 1.2f),
            (() => Manager.PathFindPositionAndCallBack(new Vector3(-2, 0, -2), 1, () => called++), new Vector3(-2, 0, -2), 1.1f),
            (() => Manager.FindPositionAndCallBack(new Vector3(3, 0, -3), 2, () => called++), new Vector3(3, 0, -3), 2.1f),
        })
        {
            walk();
            Assert.IsType<HeroStatePathfinding>(Self.State.CurState);

            // A long frame must not lead the player off the path.
            Headless.FrameWithServer(0.25f);
            Advance(2);
            Assert.IsType<ActorStateIdleWithNoTag>(Self.State.CurState);
            Assert.InRange(Vector3.Distance(goal, Self.Skin!.Position), 0, near);
        }
        // Only the last two walks have a callback, and it must run once for each of them.
        Assert.Equal(2, called);
        // The walk for Lookat only brings the player there; the action itself isn't sent.
        Assert.Empty(stage.TakeRequests());

        static void Raise(Vector3 position, float near) => GameApp.Instance.DispatchEvent(
            GameMessage.LevelMsg_RoleStartPathfinding, new ClientLua_PathfindingReqInfoMsg { targetPos = position, ArriveRd = near });
    });

    [Fact]
    public void InvalidTablesAndScripts_StillAllowActions() => FreshClient.Run(static () =>
    {
        // An enum variable in C# can hold a number without a name, so the client may receive such
        // an action and has to get by without a name or table row for it.
        const Com_Actions Unknown = (Com_Actions)999;
        using var stage = new ActionStage(Com_Actions.Chop, Unknown);
        var settings = DBManager.Getinstance().GetResgamesettingList();
        // The values are text in the table, and this one can't be read as a number.
        foreach (var row in settings.Rows.Where(static row => row.Key is "MaxLockSqrLength" or "reborn_cast_chaneling"))
            row.Value = "far";
        // No row for any button is left, so the buttons have to work without their settings.
        DBManager.Getinstance().GetResActBtnCfgList().dictTable.Clear();
        DBManager.Getinstance().GetResActBtnCfgList().FormatData();
        stage.AddEntity(First, "dockhare", new Vector3(1, 0, 0), Unknown);

        // No button is registered yet.
        Manager.UnlockClickUnit(GameApp.Instance.UnitManager.GetUnitByObjId(First)!);
        // Neither call may throw while the list of buttons is empty.
        Manager.SimulateClick3Btn(InteractionManager.AttackButton);
        stage.AddEntity(Second, "mossback", new Vector3(1, 0, 0), Com_Actions.Chop);
        var button = AddButton("main_btn");
        // Registering the same button again must not connect its events twice: the single click
        // below may send only one request.
        Manager.InitBtn("main_btn", button); // for the second time
        Advance(0.1f);
        Click(button);
        Assert.Single(stage.TakeRequests());

        // Instead of the invalid value, the default applies: targets stay locked up to a distance of 14 m.
        (Manager.CurrentLockObjectID, GameApp.Instance.UnitManager.GetUnitByObjId(First)!.Skin!.Position) = (First, new Vector3(13.9f, 0, 0));
        // At 13.9 units, the square is 193.21 and still below 14² = 196. A limit of 0 in place of
        // the invalid text would unlock the target within these frames.
        Advance(0.1f);
        Assert.Equal(First, Manager.CurrentLockObjectID);
    });

    [Fact]
    public void ActionsOfWindows_AreSentUnlessTheTableForbidsIt() => FreshClient.Run(static () =>
    {
        // The player has no actions here, so nothing is sent on its own, and the requests below
        // come only from the direct calls.
        using var stage = new ActionStage();
        stage.AddEntity(First, "dockhare", new Vector3(1, 0, 0), Com_Actions.Lookat);
        var table = DBManager.Getinstance().GetResaction_uiList();

        // Despite its name, SendActionToNet = 1 means that the action isn't sent.
        table.dictTable[9001L] = new Resaction_ui { ID = 9001, Action = (int)Com_Actions.Lookat, FUIWindowName = "Look", SendActionToNet = 1 };
        table.dictTable[9002L] = new Resaction_ui { ID = 9002, Action = (int)Com_Actions.Cook, FUIWindowName = "Cook" };
        table.FormatData();
        var events = new List<string>();
        // The listeners note the type of the event. Joined with spaces, the notes show which
        // events came, how many, and in which order.
        foreach (string name in new[] { GameMessage.LevelMsg_OnSleepIn, GameMessage.UI_Custom_Action_Msg, GameMessage.FUI_Buddle_Action_Msg })
            GameApp.Instance.AddEventListener(name, e => events.Add(e.Type!));

        // Sleepin and Bubbleshow have events of their own and send nothing. Lookat and Cook have a
        // table row and open a window, but only Cook is also sent, as its SendActionToNet keeps
        // the default 0. Pick has no row and is just sent.
        foreach (var (action, expectedEvents, requestCount) in new[]
        {
            (Com_Actions.Sleepin, GameMessage.LevelMsg_OnSleepIn, 0),
            (Com_Actions.Bubbleshow, GameMessage.FUI_Buddle_Action_Msg, 0),
            (Com_Actions.Lookat, GameMessage.UI_Custom_Action_Msg, 0),
            (Com_Actions.Cook, GameMessage.UI_Custom_Action_Msg, 1),
            (Com_Actions.Pick, "", 1),
        })
        {
            DInteractionUtil.SendNetMsg(new NetActionCmdInfo(TargetUnit: First, Action: action, BtnState: BtnState.Click));
            AssertEvents(action, expectedEvents, requestCount);
        }

        // The same rules hold for actions that windows request. Conversations start when the button is released.
        const int Pressed = 1;
        const int Released = 2;
        // The third value is the state of the button. Npcaction sends nothing when pressed and one
        // request when released. Build raises the event for windows and sends nothing, although
        // this test adds no row for it.
        foreach (var (action, state, expectedEvents, requestCount) in new[]
        {
            (Com_Actions.Sleepin, 0, GameMessage.LevelMsg_OnSleepIn, 0),
            (Com_Actions.Build, 0, GameMessage.UI_Custom_Action_Msg, 0),
            (Com_Actions.Npcaction, Pressed, "", 0),
            (Com_Actions.Npcaction, Released, "", 1),
            (Com_Actions.Pick, 0, "", 1),
        })
        {
            var hare = GameApp.Instance.UnitManager.GetUnitByObjId(First);
            Self.SendCommonActionMsg(new PathfindingTargetInfo { targetUnit = hare, actionTypes = action, buttonState = state });
            AssertEvents(action, expectedEvents, requestCount);
        }

        // Checks one case and empties both the events and the requests, so that the next case
        // starts from nothing.
        void AssertEvents(Com_Actions action, string expectedEvents, int requestCount)
        {
            var requests = stage.TakeRequests();
            Assert.Equal((action, expectedEvents, requestCount), (action, string.Join(' ', events), requests.Length));
            // ActionState is 0 in the request even if the button state was Released, so the state
            // isn't passed on.
            Assert.All(requests, request => Assert.Equal(((int)First, action, 0), (request.TargetObjId, request.ActionType, request.ActionState)));
            events.Clear();
        }
    });

    [Fact]
    public void Building_NeedsThePlayerToBeClose() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage();
        var position = new Vector3(4, 0, 3.25f);
        // The stick is never released in this test, and the walk to the building site has to
        // prevail over it.
        Move(Vector3.UnitX); // The player still holds a movement key.
        Build(position);
        Assert.InRange(Vector3.Distance(Self.Skin!.Position, position), 0, 2);
        var request = Assert.Single(stage.TakeRequests(ClientMessageID.ClientManufactureReq, Client_Manufacture_Req.Parser));
        // The position is sent in hundredths: 4 becomes 400 and 3.25 becomes 325.
        Assert.Equal(("tent", 400, 325), (request.RecipeName, request.X, request.Z));

        // A position in the sea is out of reach.
        var map = GameApp.Instance.LevelManager!.WorldMap!;
        var sea = Self.Skin!.Position;
        // Looks for the shore by going diagonally from the player until the ground can't be walked
        // on. There is no other end to the loop, so it needs a map with water in this direction.
        while (WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(sea)))
            sea += new Vector3(1, 0, -1);
        // Goes about 8.5 units beyond the shore, so that the player can't come close enough even
        // from the last walkable ground.
        Build(sea + new Vector3(6, 0, -6));
        Assert.Empty(stage.TakeRequests(ClientMessageID.ClientManufactureReq, Client_Manufacture_Req.Parser));
        Assert.Equal(["That's too far away to build."], stage.ChatLines);

        static void Build(Vector3 position)
        {
            GameApp.Instance.DispatchEvent(GameMessage.GenerateItem_gotoAndBuild,
                new ClientLua_PathfindingReqInfoMsg { targetPos = position, prefabName = "tent" });
            // Waits for the end of the walk, however long it takes. The event has to start the
            // walk at once, as the loop would otherwise end before it has begun.
            while (Self.State.CurState is HeroStatePathfinding)
                Advance(0.5f);
        }
    });

    [Fact]
    public void ItemDraggedIntoTheWorld_IsDroppedOnFreeGround() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var stage = new ActionStage();
        const int Twigs = 55;
        var bag = new Server_All_Bag_Ntf { OwnerObjid = (int)Self.Data!.UserObjId, Type = bag_type.Inventorybag, Maxsize = 4 };
        bag.Info.Add(new Common_Item { ItemObjid = Twigs, Type = bag_type.Inventorybag, Index = 1, PrefabName = "twigs", Num = 3 });
        stage.SendFromServer(ServerMessageID.ServerAllBagNtf, bag);
        var position = Self.Skin!.Position + new Vector3(-2, 0, -2);

        // The player has just done something else, and still holds a movement key.
        Self.SetTimeOutOperationLock(PlayerSelf.TIMEOUT_OPEARATION_LOCK_INTERVAL);
        Move(Vector3.UnitX);
        Drag(position);
        var request = Assert.Single(stage.TakeRequests());
        // The item goes into CondItemObjId, and the target is 0 because it is put on the ground
        // and not given to an entity.
        Assert.Equal((Twigs, Com_Actions.Drop, 0), (request.CondItemObjId, request.ActionType, request.TargetObjId));
        // Compares distances from the world's origin in hundredths and allows a difference of 3,
        // since the position has gone through whole pixels of the screen and back.
        Assert.Equal((position * 100).Length(), new Vector2(request.Pos.X, request.Pos.Z).Length(), 3f);

        stage.AddEntity(First, "mossback", position, Com_Actions.Pick);
        var entity = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;
        UnitStage.Show(entity);
        // The entity no longer offers anything that could be done with the item. It just occupies
        // the spot, so the drop has to fail.
        entity.Data!.actions.Clear();
        // Starts as null so that the check can tell a failed walk from one that was never
        // reported: Assert.False also fails for null.
        bool? isSuccess = null;
        GameEvents.LevelMsg_RoleEndPathfinding.Add(walk => isSuccess = walk.isSuccess);
        Drag(entity.Skin!.HalfHeadUpPosition);
        Assert.False(isSuccess);
        Assert.Empty(stage.TakeRequests());

        static void Drag(Vector3 position)
        {
            GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_DragItemOnScene, new ClientLua_DragItemReqInfoMsg
                { itemObjectId = Twigs, targetScreenPos = WorldMapManager.WorldToScreenPos(position) });
            Advance(1.5f);
        }
    });

    /// <summary>
    /// Follows the entry of a fallen team member before, during and after the countdown. The entry
    /// itself stays in the list the whole time, and only its numbers change.
    /// </summary>
    [Fact]
    public void RevivalOfATeamMember_IsCountedDown() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage();
        stage.AddEntity(First, "halvek", new Vector3(2, 0, 0), Com_Actions.Backtolife, (ValueType.PropGhostFlag, 1));
        // The same user id is entered in the team below. Together with the ghost flag, this makes
        // the unit a fallen team member.
        GameApp.Instance.UnitManager.GetUnitByObjId(First)!.Data!.UserId = 77;
        Manager.MyTeammates.AddRange([GameApp.Instance.GameData.Self.SelfUserId, 77]);

        // Each entry contains the seconds that are left, and the rest of the progress ring. The seconds are -1 without a countdown.
        var shown = new List<string>();
        RecordCountdown();
        // Uptime is in hundredths of a second, so 300 gives the 3 s that are counted down.
        stage.SendFromServer(ServerMessageID.ServerBackToLifeTime, new Server_BackToLife_Time { Uptime = 300, Objid = First });
        for (int second = 0; second < 3; second++)
        {
            RecordCountdown();
            Advance(1);
        }
        // Goes just past the end of the 3 s, after which the entry shows no countdown again.
        Advance(0.1f);
        RecordCountdown();
        // The ring shows the rest of the time as a share of the whole: 3 of 3 s is 1.0, 2 of 3 is
        // 0.7 and 1 of 3 is 0.3 after rounding.
        Assert.Equal(["-1 0.0", "3 1.0", "2 0.7", "1 0.3", "-1 0.0"], shown);

        void RecordCountdown()
        {
            // Runs a frame so that the list is up to date before it is read.
            Headless.Frame();
            var fallen = Assert.Single(PlayerDeathManager.Instance.ShowBubbleList);
            // The invariant format keeps the decimal point on computers whose language uses a
            // comma.
            shown.Add(FormattableString.Invariant($"{fallen.LastTime:0} {fallen.fillAmount:0.0}"));
        }
    });

    /// <summary>
    /// Goes through one scene with a tree, an enemy and a third entity whose role changes: first
    /// something the player can't use, then another player, then another player in front of a
    /// target. The clicks are positions on the screen, so they also test what is hit.
    /// </summary>
    [Fact]
    public void ClickOnAnEntity_DoesTheMostLikelyAction() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var stage = new ActionStage(Com_Actions.Chop, Com_Actions.Attack, Com_Actions.Givealltoplayer);
        AddButton("attack_btn");
        AddButton("main_btn");
        (Manager.IsLockModel, Manager.ClickScenePathfinding) = (true, true);
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        stage.AddEntity(First, "mossback", new Vector3(3, 0, -3), Com_Actions.Chop);
        stage.AddEntity(Second, "bramblehog", new Vector3(-4, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Third, "mossback", new Vector3(-4, 0, -4), Com_Actions.Cook);
        foreach (uint id in new[] { First, Second, Third })
            UnitStage.Show(GameApp.Instance.UnitManager.GetUnitByObjId(id)!);
        Click(First);
        Assert.Equal([(int)First], stage.TakeRequests().Select(static request => request.TargetObjId));
        // The first click locks the enemy. The attack is broken off before the second click, so
        // that the requests after it can only come from that one.
        Click(Second);
        Assert.Equal(Second, Manager.CurrentLockObjectID);
        Manager.BreakAutoClickState(); // as when the player moves away
        stage.TakeRequests();
        Click(Second);
        Assert.Contains(stage.TakeRequests(), static request => request.TargetObjId == (int)Second);

        // Without a possible action, the player only walks there.
        stage.TakeRequests();
        // Offers Cook, which isn't among the player's actions. The walk ends near it, without a
        // request and without an explanation.
        Click(Third);
        Assert.Empty(stage.TakeRequests());
        Assert.InRange(Vector3.Distance(new Vector3(-4, 0, -4), Self.Skin!.Position), 0, 3);
        Assert.Empty(stage.ChatLines);
        // The same click now has a reason that can be explained: the player is a visitor.
        Self.Data!.IsVisitor = 1;
        Click(Third);
        Assert.Equal(["That isn't mine. Only the owner can use it."], stage.ChatLines);
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Night;
        Click(Third);
        // Only the last line is compared, because the one about the owner is still in the list.
        // Darkness comes before ownership as a reason, since the player is still a visitor.
        Assert.Equal("It's too dark. I need a light.", stage.ChatLines[^1]);
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Day;

        // Other players have a menu, but not while somebody fights near the player.
        var otherPlayer = GameApp.Instance.UnitManager.GetUnitByObjId(Third)!;
        otherPlayer.Data!.NewType = NewUnitType.Player;
        // Adds an action that the player also has, so this unit would now be worth a click even
        // without its menu.
        otherPlayer.Data.actions.Add(Com_Actions.Givealltoplayer);
        UnitBase? clicked = null;
        GameEvents.LevelMsg_ClickOnPlayer.Add(unit => clicked = unit);
        // The enemy's health stands for the fight: 5 of 9 means that one is going on, and 9 of 9
        // that there is none.
        var enemy = GameApp.Instance.UnitManager.GetUnitByObjId(Second)!.Data!.Prop;
        (enemy[ValueType.PropHealthCurrent], enemy[ValueType.PropHealthMax]) = (5, 9);
        Click(Third);
        Assert.Null(clicked);
        enemy[ValueType.PropHealthCurrent] = 9;
        Click(Third);
        Assert.Same(otherPlayer, clicked);

        // The same holds for a player in front of something, even if it can be attacked.
        clicked = null;
        var covered = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;
        // The tree now offers Attack instead of Chop, so that a click can mean either an attack on
        // it or the menu of the player in front.
        covered.Data!.actions.Clear();
        covered.Data.actions.Add(Com_Actions.Attack);
        // Moves the other player 0.2 units from the target against the camera's direction, so that
        // both lie under the same point on the screen.
        otherPlayer.Skin!.Position = covered.Skin!.Position + Vector3.Normalize(Camera.Main!.Transform.Forward with { Y = 0 }) * -0.2f;
        Click(First);
        Assert.Same(otherPlayer, clicked);
        clicked = null;
        // With the fight back on, the same click passes through the other player and attacks what
        // is behind.
        enemy[ValueType.PropHealthCurrent] = 5;
        stage.TakeRequests();
        Click(First);
        Assert.Null(clicked);
        Assert.Equal([(int)First], stage.TakeRequests().Select(static request => request.TargetObjId).Distinct());

        // Clicks on the point of the screen where the unit appears, so whatever stands in front of
        // it there can be hit instead. The 2 s include the walk.
        static void Click(uint id)
        {
            var position = GameApp.Instance.UnitManager.GetUnitByObjId(id)!.Skin!.HalfHeadUpPosition;
            GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_ClickOnScene, WorldMapManager.WorldToScreenPos(position));
            Advance(2);
        }
    });

    /// <summary>
    /// A hammer would take apart what the player has built, and items that can be given to a friend aren't tools. A torch isn't needed by day,
    /// but a weapon is needed in a fight.
    /// </summary>
    [Fact]
    public void Click_TakesOnlyToolsForGatheringOutOfTheBag() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        AddButton("main_btn");
        Manager.IsLockModel = false;
        Self.Data!.Prop[ValueType.PropLightRadius] = 500;
        var bag = new Server_All_Bag_Ntf { OwnerObjid = (int)Self.Data.UserObjId, Type = bag_type.Inventorybag, Maxsize = 2 };
        foreach (var (prefab, action) in new[] { ("axe", Com_Actions.Chop), ("hammer", Com_Actions.Hammer) })
        {
            // The count is read before the item is added, so the axe gets id 51 and index 1, and
            // the hammer 52 and 2.
            bag.Info.Add(new Common_Item
            {
                ItemObjid = 51 + bag.Info.Count, Type = bag.Type, Index = 1 + bag.Info.Count, EquipSlot = 1, PrefabName = prefab, Num = 1,
                Acions = { Com_Actions.Equip, Com_Actions.Givealltoplayer, action },
            });
        }
        stage.SendFromServer(ServerMessageID.ServerAllBagNtf, bag);
        // Only the last case may use the bag: the axe is equipped first and then used, in this
        // order. The same tree during a fight gives nothing, because the axe would replace the
        // weapon. Both items could be given away or equipped, but that doesn't make them tools for
        // the first two cases.
        foreach (var (fights, action, requests) in new[]
        {
            (false, Com_Actions.Hammer, ""), (false, Com_Actions.Givealltoplayer, ""), (true, Com_Actions.Chop, ""), (false, Com_Actions.Chop, "Equip Chop"),
        })
        {
            Self.Data.FightState = fights;
            stage.AddEntity(First, "mossback", new Vector3(2, 0, 0), action);
            Manager.ClickUnit(First);
            Advance(1);
            Assert.Equal(
                (fights, action, requests), (fights, action, string.Join(' ', stage.TakeRequests().Select(static request => request.ActionType))));
            stage.RemoveEntity(First);
        }
    });

    /// <summary>The second click of a double click waits, and the first one may have given away the item.</summary>
    [Fact]
    public void DoubleClickOnAGift_GivesNothingElse() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Givealltoplayer);
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        stage.AddEntity(First, "mossback", Vector3.UnitX, Com_Actions.Givealltoplayer);
        stage.FillBag(bag_type.Inventorybag, "berries", Com_Actions.Givealltoplayer);
        stage.TakeRequests();
        var berries = GameApp.Instance.GameData.Self.BagData.GetInventoryItem(51)!;
        // Both calls come without a frame in between, so the second one finds the first still
        // under way and has to wait.
        for (int click = 0; click < 2; click++)
            Self.DoBagAction(berries, (int)Com_Actions.Givealltoplayer, 1, GameApp.Instance.UnitManager.GetUnitByObjId(First));
        int self = (int)Self.Data!.UserObjId;
        var axe = new Common_Item
        {
            ItemObjid = 52, Type = bag_type.Inventorybag, Index = 1, PrefabName = "axe", Num = 1, Acions = { Com_Actions.Givealltoplayer },
        };
        // The server removes the berries and puts an axe with the same possible action into the
        // same place, index 1. If the waiting click remembered only the place in the bag, it would
        // now give away the axe.
        stage.SendFromServer(ServerMessageID.ServerUpdateBagList, new Server_Update_BagList
        {
            Updatelist = { new Server_Update_Bag { OwnerObjid = self, DelObj = 51 }, new Server_Update_Bag { OwnerObjid = self, Additem = axe } },
        });
        Advance(1);
        // Whether the second click is sent again or dropped doesn't matter, as long as no request
        // names the axe.
        Assert.Equal([51], stage.TakeRequests().Select(static request => request.CondItemObjId).Distinct());
    });

    /// <summary>While the player walks, the world moves under the pointer.</summary>
    [Fact]
    public void Click_IsForWhatThePlayerHasPressedOn() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        using var stage = new ActionStage(Com_Actions.Pick);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        var (here, away) = (new Vector3(3, 0, -3), new Vector3(-3, 0, 3));
        stage.AddEntity(First, "mossback", here, Com_Actions.Pick);
        stage.AddEntity(Second, "mossback", away, Com_Actions.Pick);
        var units = new[] { First, Second }.Select(static id => GameApp.Instance.UnitManager.GetUnitByObjId(id)!).ToArray();
        foreach (var unit in units)
            UnitStage.Show(unit);
        // Calculated once, before the units change places, so that the press and the release
        // happen at exactly the same point.
        var point = WorldMapManager.WorldToScreenPos(units[0].Skin!.HalfHeadUpPosition);
        Send(InputKind.PointerDown);
        (units[0].Skin!.Position, units[1].Skin!.Position) = (away, here);
        // The second entity is now under the pointer, but the press was on the first one. The
        // requests must name the first, which the player has to walk to at its new place.
        Send(InputKind.PointerUp);
        Advance(2);
        Assert.Equal([(int)First], stage.TakeRequests().Select(static request => request.TargetObjId));

        void Send(InputKind kind)
        {
            ((ScriptedWindow)Screen.Window).Enqueue(new(kind, point.X, Screen.Height - point.Y, Code: 1, Clicks: 1));
            // Runs a step for each event, so that the press is handled before the units change
            // places.
            Headless.Step(0.03);
        }
    });

    [Fact]
    public void RightClickOnAFriend_OpensTheMenuEvenInAFight() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        using var stage = new ActionStage(Com_Actions.Attack);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        stage.AddEntity(First, "mossback", new Vector3(3, 0, -3), Com_Actions.Givealltoplayer);
        var friend = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;
        UnitStage.Show(friend);
        friend.Data!.NewType = NewUnitType.Player;
        Self.Data!.FightState = true;
        var clicked = new List<UnitBase>();
        GameEvents.LevelMsg_ClickOnPlayer.Add(clicked.Add);
        var point = WorldMapManager.WorldToScreenPos(friend.Skin!.HalfHeadUpPosition);
        foreach (int button in new[] { 1, 3 }) // left and right
        {
            // In the second pass, this checks the left click before it: during a fight, that one
            // must not open the menu.
            Assert.Empty(clicked);
            foreach (var kind in new[] { InputKind.PointerDown, InputKind.PointerUp })
                ((ScriptedWindow)Screen.Window).Enqueue(new(kind, point.X, Screen.Height - point.Y, Code: button, Clicks: 1));
            Headless.Step(0.03);
        }
        // The right click reports the friend exactly once.
        Assert.Equal([friend], clicked);
    });

    [Fact]
    public void ClickOnADistantEnemy_WalksThereAndAttacksAgainAndAgain() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Attack);
        AddButton("attack_btn");
        Manager.IsLockModel = true;
        // About 15.6 units away, which is beyond the 14 at which a locked enemy is otherwise
        // unlocked. The click must still lead the player there.
        stage.AddEntity(First, "bramblehog", new Vector3(11, 0, 11), Com_Actions.Attack);
        Manager.ClickUnit(First);
        Advance(7);
        var requests = stage.TakeRequests();
        // One click is enough for repeated attacks, without a button being held.
        Assert.True(requests.Length > 1);
        Assert.All(requests, static request => Assert.Equal((Com_Actions.Attack, (int)First), (request.ActionType, request.TargetObjId)));

        // Another click doesn't end the fight.
        Manager.ClickUnit(First);
        Advance(1);
        Assert.NotEmpty(stage.TakeRequests());

        // Neither does a click after the player has dodged or used a skill.
        Self.Data!.FightState = true;
        // Breaks off the repetition while the fight state is on. The next click has to start it
        // again and not just select the enemy.
        Manager.BreakAutoClickState();
        stage.TakeRequests();
        Manager.ClickUnit(First);
        Advance(1);
        Assert.NotEmpty(stage.TakeRequests());
        Self.Data.FightState = false;

        // The next enemy is only attacked after a click.
        stage.AddEntity(Second, "dockhare", new Vector3(11, 0, 11), Com_Actions.Attack);
        stage.RemoveEntity(First);
        Advance(1);
        Assert.Equal(0u, Manager.CurrentLockObjectID);
        // Discards what was sent up to the time when the lock was lost, so that the next second
        // shows whether anything goes on.
        stage.TakeRequests();
        Advance(1);
        Assert.Empty(stage.TakeRequests());
        Manager.ClickUnit(Second);
        Advance(1);
        Assert.Contains(stage.TakeRequests(), static request => request.TargetObjId == (int)Second);
    });

    /// <summary>
    /// These updates run for each frame, where even small allocations add up and cause pauses for
    /// garbage collection. The scene has several buttons and targets so that the search has
    /// something to compare.
    /// </summary>
    [Fact]
    public void SearchForTargets_AllocatesNothing() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Chop, Com_Actions.Attack, Com_Actions.Dig);
        foreach (string name in new[] { "attack_btn", "main_btn", "sub_btn", "ui_cancel_lock_atk_btn" })
            AddButton(name);
        stage.AddEntity(First, "mossback", new Vector3(3, 0, -3), Com_Actions.Chop);
        stage.AddEntity(Second, "bramblehog", new Vector3(-2, 0, 0), Com_Actions.Attack);
        stage.AddEntity(Third, "dockhare", new Vector3(-3, 0, -3), Com_Actions.Attack);
        // Lets the entities load and the caches fill, so that the first use isn't measured.
        Advance(3);
        long least = long.MaxValue;
        // Takes the lowest of nine runs, because a single one may contain an allocation that isn't
        // repeated, such as a list that grows. An allocation in each update would raise all nine
        // and so the lowest too.
        for (int i = 0; i < 9; i++)
        {
            // Counts only this thread, so work in the background doesn't disturb the measurement.
            long before = GC.GetAllocatedBytesForCurrentThread();
            Manager.Update();
            PlayerDeathManager.Instance.Update();
            GameApp.Instance.UnitUptMgr.OnUpdate();
            GameApp.Instance.UnitManager.CullingObjectCoverPlayer();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        Assert.Equal(0, least);
    });

    [Fact]
    public void ApproachingABoss_IsReportedOnce() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage(Com_Actions.Npcaction);

        // The square of 10 m.
        DBManager.Getinstance().GetResgamesettingList().Rows.First(static row => row.Key == "BOSS_TRIGGER_RANGE").Value = "100";
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        stage.AddEntity(First, "bramblehog", new Vector3(30, 0, 0), Com_Actions.Npcaction);
        var boss = GameApp.Instance.UnitManager.GetUnitByObjId(First)!;
        boss.Data!.IsBoss = true;
        var events = new List<string>();
        foreach (string name in new[] { GameMessage.FUIMsg_MainWnd_NearBossInfo, GameMessage.FUIMsg_MainWnd_FarBossInfo })
            GameApp.Instance.AddEventListener(name, e => events.Add(e.Type!));
        // Added after the entity has appeared, so its appearance isn't in the list and the only
        // entry of this kind comes from ClearActions below.
        GameApp.Instance.AddEventListener(GameMessage.FUIMsg_Unit_Action_Appear_Or_Disappear,
            e => events.Add($"talk {((UnitUptMgr.FUIActionIdAppearMsg)e.Data!).HasAction}"));

        // Listeners may add and remove units.
        GameApp.Instance.AddEventListener(GameMessage.FUIMsg_MainWnd_NearBossInfo, _ =>
        {
            // Changes the collection of units while the client is reporting an event about one of
            // them. The update must survive that, which the check for errors at the end confirms.
            GameApp.Instance.UnitManager.RemoveUnitFromUnitManager(boss);
            GameApp.Instance.UnitManager.AddUnit2UnitManager(boss);
        });
        // Only a change of side is reported: 30 gives far, 11 nothing new, 9 near, 8 nothing new.
        // At 10 the boss is far again, so the limit itself lies outside the range.
        foreach (float distance in new[] { 30, 11, 9, 8, 10 })
        {
            boss.Skin!.Position = new Vector3(distance, 0, 0);
            Advance(0.1f);
        }
        // Without actions, the unit can no longer be talked to, which the client reports once as
        // "talk False".
        boss.Data.ClearActions();
        Advance(0.1f);
        Assert.Equal(["MainWnd.FarBossInfo", "MainWnd.NearBossInfo", "MainWnd.FarBossInfo", "talk False"], events);
        Assert.Empty(Headless.Errors);
    });
}
