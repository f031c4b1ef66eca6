/*
 * Aims, casts and cancels one skill on a client whose server is played by an ActionStage.
 * StartWithSkill teaches the skill with a server message and adds two units at x = 2 and x = 4. A
 * test then sets columns of the shared row, moves the stick by event, button or key, lets time
 * pass with Advance, and checks the requests, chat lines or window contents that follow. The skill
 * table holds the same row object, so a changed column counts without reloading, but it has to be
 * set before the stick moves.
 */
using System.Numerics;
using Engine.Ui;
using PallixResource;
using Tovrin;
using static Game.Tests.ActionStage;

namespace Game.Tests;

/// <summary>Skills are aimed, rejected or cast. The server receives the position and the targets.</summary>
public sealed class SkillTests
{
    const int Skill = 7;
    const uint Near = 90001;
    const uint Far = 90002;

    // What a skill hits: the units in an area, a unit that was found before, or the locked unit.
    const int Circle = 1;
    const int Line = 2;
    const int FoundBefore = 4;
    const int OnLocked = 5;
    const int Rectangle = 6;

    /// <summary>A skill that hits units with health.</summary>
    static readonly Resskill row = new()
    {
        ID = Skill, DirectionEffect = 2, AOEhitrange = 1.2f, SkillRect = new Vector2(1, 4), TargetRange = "1", TargetRangeLst = [1],
    };

    [Fact]
    public void ShapeOfASkill_DeterminesTheTargets() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        // The lock is on Far while SkillTarget is Near, so the two sources can't be mixed up:
        // FoundBefore gives 90001 at 200, OnLocked 90002 at 400. The circle is also centred on
        // Far, and Near is 2 units from there, outside the hit range of 1.2.
        Manager.CurrentLockObjectID = Far;

        // Each request contains the targets, the position in hundredths and the direction in degrees.
        foreach (var (shape, range, expected) in new[]
        {
            (Circle, 3, "90002 at 400 turned 0"),
            (Line, 5, "90001 90002 at 499 turned 0"),
            (FoundBefore, 0, "90001 at 200 turned 0"),
            (OnLocked, 0, "90002 at 400 turned 0"),
            (Rectangle, 1, "90001 90002 at 100 turned 90"),
        })
        {
            (row.AOEtype, row.DirectionRadius, row.SkillTarget) = (shape, range, (int)Near);
            MoveStick(ClientLua_JoystickRight.Cast);
            // Sent takes the requests off the stage, so the request of the shape before isn't
            // counted again.
            var sent = Assert.Single(Sent(stage));
            string hits = string.Join(' ', sent.TargetObjIds);
            // The shape stands on both sides only so that a failed comparison names it. A request
            // without a position would read as 0.
            Assert.Equal((shape, expected), (shape, $"{hits} at {sent.Pos?.X ?? 0} turned {sent.Direction}"));
            Advance(0.4f);
        }
    });

    [Fact]
    public void MarkerOnTheGround_ShowsTheRange() => FreshClient.Run(static () =>
    {
        const int LineMarker = 31;
        const int CircleMarker = 32;
        using var stage = StartWithSkill();
        (row.DirectionRadius, row.AOEhitrange) = (5, 2);
        (row.AOEtype, row.DirectionEffect) = (Line, LineMarker);
        MoveStick(ClientLua_JoystickRight.Aiming);
        var marker = Self.SkillDirectionEffect!.EffectGameObjectRoot!.Transform;

        // The arrow's head is 1 unit long, and its body 4. The body's scale is 10 for each unit.
        Assert.Equal((4, 40), (marker.Find("head")!.LocalPosition.Z, marker.Find("body")!.LocalScale.X));
        MoveStick(ClientLua_JoystickRight.Cancelled);
        (row.AOEtype, row.DirectionEffect) = (Circle, CircleMarker);
        MoveStick(ClientLua_JoystickRight.Aiming);
        Assert.Equal(new Vector3(0.4f), Self.SkillDirectionEffect!.EffectGameObjectRoot!.Transform.LocalScale);
        MoveStick(ClientLua_JoystickRight.Cancelled);
        Advance(0.1f);
        Assert.Null(GameApp.Instance.EffectManager.GetEffectById(Self.Data!.UserObjId, CircleMarker));
    });

    [Fact]
    public void RejectedSkill_TellsThePlayerWhy() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        var weather = GameApp.Instance.GameData.CurLevelData.weatherData;
        (row.AOEtype, row.DirectionRadius) = (Circle, 3);

        // Far from the light of the camp.
        Self.Skin!.Position = new Vector3(-60, 0, 0);
        weather.DayType = day_night_type.Night;
        AssertRejected("It's too dark. I need a light.");
        // Light and place go back to normal, or the darkness could still be the reason for the
        // next rejection.
        Self.Skin.Position = Vector3.Zero;
        weather.DayType = day_night_type.Day;

        // These columns contain the id of the message for the player. 0 allows the skill.
        row.NeedTarget = 5242000;
        AssertRejected("No enemy is close enough.");
        (row.NeedTarget, row.TerrianCheck, row.DirectionRadius) = (0, 130, 9000);
        AssertRejected("That's too far away to build.");

        // By the server's clock, the cooldown isn't over yet.
        stage.ChatLines.Clear();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        stage.SendFromServer(ServerMessageID.ServerPlayerAttackRsp, new Server_Player_Attack_Rsp { Result = 1 });
        Assert.Equal(["Not yet, I need to catch my breath."], stage.ChatLines);

        // Aims and casts, and expects one message for both steps together. Nothing may reach the
        // server, and no skill may stay selected, or the next call would start from an unfinished
        // aim.
        void AssertRejected(string why)
        {
            stage.ChatLines.Clear();
            MoveStick(ClientLua_JoystickRight.Aiming);
            MoveStick(ClientLua_JoystickRight.Cast);
            Assert.Equal([why], stage.ChatLines);
            Assert.Empty(Sent(stage));
            Assert.Null(Self.CurrentSkill);
        }
    });

    [Fact]
    public void SkillThatNeedsATarget_IsOnlyEnabledNearIt() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");

        // The target must be within 3 units.
        (row.PreCondition, row.PreConditionParam1, row.SkillTargets) = (1, 3, [(int)Near]);
        // Near is at x = 2, so the distances are 2, 11 and 2. The last step shows that the button
        // is enabled again after it was disabled.
        foreach (int x in new[] { 0, -9, 0 })
        {
            Self.Skin!.Position = new Vector3(x, 0, 0);
            for (int i = 0; i < 40; i++)
            {
                Advance(0.03f);
                LuaTimers.inst.Update(); // Only drawn frames update these timers.
            }
            Assert.Equal(x == 0, LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd:Child('hands.skills'):GetChildAt(0).Enabled")[0]);
        }
    });

    [Fact]
    public void PlayerWhoDiesOrSwitchesToAnotherProgram_StopsAiming() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        (row.AOEtype, row.DirectionRadius) = (Circle, 3);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        var button = (GObject)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd:Child('hands.skills'):GetChildAt(0)")[0]!;
        var states = new List<int>();
        GameApp.Instance.AddEventListener(
            GameMessage.LevelMsg_RightStick, e => states.Add(((ClientLua_JoystickRight)e.Data!).ReleaseState));
        button.Dispatch(UIEvent.TouchBegin);
        Stage.Instance.Dispatch(UIEvent.ProgramLeft);
        // The finger leaves the button after the aim was cancelled. This must add no third state,
        // since a Cast here would fire the skill.
        button.Dispatch(UIEvent.TouchEnd);
        Assert.Equal([ClientLua_JoystickRight.Aiming, ClientLua_JoystickRight.Cancelled], states);

        button.Dispatch(UIEvent.TouchBegin);
        Assert.Same(row, Self.CurrentSkill);
        // The button is still held, so only this message can end the aim.
        stage.SendFromServer(ServerMessageID.ServerGhostFlagChange, new Server_Ghost_Flag_Change { GhostFlag = 1 });
        for (int i = 0; i < 5; i++)
        {
            Advance(0.03f);
            LuaTimers.inst.Update();
        }
        Assert.Null(Self.CurrentSkill);
    });

    /// <summary>The server's response to the last skill may arrive while the player already holds the key of the next one.</summary>
    [Fact]
    public void CooldownOfAnotherSkill_DoesNotCancelTheAimedOne() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        (row.AOEtype, row.DirectionRadius) = (Circle, 3);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        var button = (GObject)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd:Child('hands.skills'):GetChildAt(0)")[0]!;
        var key = new Engine.Ui.InputEvent { Key = Engine.Display.Key.Digit1 };
        // The key and the button are tried in turn, since both can hold an aim. In each pass, the
        // cooldown arrives between press and release.
        foreach (var (press, release) in new (Action, Action)[]
        {
            (() => Stage.Instance.Dispatch(UIEvent.KeyDown, key), () => Stage.Instance.Dispatch(UIEvent.KeyUp, key)),
            (() => button.Dispatch(UIEvent.TouchBegin), () => button.Dispatch(UIEvent.TouchEnd)),
        })
        {
            press();
            // Skill + 1 is not the aimed skill, and the list doesn't mention the aimed one at all.
            // If the client took this as a reason to stop aiming, the release would send nothing.
            stage.SendFromServer(ServerMessageID.ServerUpdateSkillRsp,
                new Server_UpdateSkill_Rsp { Skills = { new Skill_Info { Skillid = Skill + 1, Skillleftcd = 7000 } } });
            release();
            Assert.Equal(Skill, Assert.Single(Sent(stage)).Skillid);
        }
    });

    [Fact]
    public void NeitherAHitNorASecondPress_InterruptsASlowSkill() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        (row.AOEtype, row.DirectionRadius, row.Spelltime) = (Circle, 3, 5);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        MoveStick(ClientLua_JoystickRight.Cast);
        Advance(2);
        // Two of the five seconds are over. A cast that began again here would put the bar back to
        // 0.
        MoveStick(ClientLua_JoystickRight.Cast);
        stage.SendFromServer(
            ServerMessageID.ServerShowTakeDamage, new Server_Show_Take_Damage { ObjId = Self.Data!.UserObjId, Damage = 1 });
        Advance(0.2f);
        object?[] bar = LuaInstance.luaEnv.Run("local bar = uiMgr.open.MainWnd:Child 'cast' return bar.Visible, bar.Value");
        Assert.Equal(true, bar[0]);
        // 2.2 of 5 seconds are 0.44. After a restart by the second press, the bar would only be at
        // 0.2 / 5 = 0.04.
        Assert.InRange(Convert.ToDouble(bar[1]), 0.4, 0.5);
    });

    /// <summary>Otherwise, the next step would interrupt the skill.</summary>
    [Fact]
    public void SlowSkill_StopsAPlayerWhoStillHoldsTheKeys() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        (row.AOEtype, row.DirectionRadius, row.Spelltime) = (Circle, 3, 2);
        Move(new Vector3(0.7f, 0, 0.7f));
        Advance(0.2f);
        MoveStick(ClientLua_JoystickRight.Cast);
        var position = Self.Skin!.Position;
        Assert.NotEqual(Vector3.Zero, position);
        Advance(0.5f);
        // The direction changes without becoming zero in between, so this counts as the old
        // movement and not as a new one.
        Move(Vector3.UnitX); // The player releases one key before the other.
        Advance(0.2f);
        Assert.Equal(position, Self.Skin.Position);
        Move(Vector3.Zero);
        // Zero and then a direction is a new press. Only 0.7 of the 2 seconds are over, so the
        // player moves because of it and not because the skill has ended.
        Move(Vector3.UnitX);
        Advance(0.2f);
        Assert.NotEqual(position, Self.Skin.Position);
    });

    [Fact]
    public void Attack_GoesOnAfterASkill() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        Self.Data!.actions.Add(Com_Actions.Attack);
        AddButton("attack_btn");
        Advance(0.1f);
        Manager.ClickUnit(Near);
        // An instant skill lets the attack go on within a second. With 2 seconds, the first check
        // comes after 1 second and finds no request, the second after 2.5 seconds and finds some.
        foreach (int seconds in new[] { 0, 2 })
        {
            (row.AOEtype, row.DirectionRadius, row.Spelltime) = (Circle, 3, seconds);
            Advance(1);
            MoveStick(ClientLua_JoystickRight.Cast);
            // This drops the request of the cast and the attacks before it, so that the later
            // checks only see new ones.
            stage.TakeRequests();
            Advance(1);
            Assert.Equal((seconds, seconds == 0), (seconds, stage.TakeRequests().Length > 0));
            Advance(1.5f);
            Assert.NotEmpty(stage.TakeRequests());
        }
    });

    [Fact]
    public void HealedPlayer_SeesHowMuch() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage();
        // The first value arrives before the window opens, so it can't appear there as healing.
        SetHealth(30);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        SetHealth(31); // A single point comes back by itself.
        SetHealth(46);
        // Children without a number part give null and are left out. The step from 30 to 31 adds
        // no text, the one from 31 to 46 adds +15.
        var numbers = ((GComponent)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd.view")[0]!).Children
            .Select(static child => (child as GComponent)?.GetChild("number")?.Text).Where(static text => text != null);
        Assert.Equal(["+15"], numbers);

        void SetHealth(int value) => stage.SendFromServer(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop
            {
                ObjId = Self.Data!.UserObjId, PropertyInt = { new Property_Info_int { Type = ValueType.PropHealthCurrent, Value = value } },
            },
        });
    });

    /// <summary>The server sends cooldowns in milliseconds, but -1 isn't a duration.</summary>
    [Fact]
    public void CooldownOfMinusOne_NeverEnds() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        // Divided by 1000 like a duration, -1 would become -0.001, which is 0 within the
        // tolerance, and -1000 would become -1, the mark of an endless cooldown. So -1 has to stay
        // as it is, and -1000 has to end at 0.
        foreach (var (milliseconds, left) in new[] { (1500, 1.5), (-1, -1), (-1000, 0) })
        {
            stage.SendFromServer(ServerMessageID.ServerUpdateSkillRsp,
                new Server_UpdateSkill_Rsp { Skills = { new Skill_Info { Skillid = Skill, Skillleftcd = milliseconds } } });
            Assert.Equal(left, GameApp.Instance.CdManager.GetRemainCd(Skill, type: 0), 0.2);
        }
    });

    /// <summary>Its table row may have changed since.</summary>
    [Fact]
    public void KnownSkill_KeepsItsSlotWhenItIsLearnedAgain() => FreshClient.Run(static () =>
    {
        using var stage = StartWithSkill();
        var changed = new Resskill { ID = Skill, StrengthTime = 3 };
        DBManager.Getinstance().GetResskillList().dictTable[(long)Skill] = changed;
        // The skill id is known already. The entry must be replaced and not added, so the
        // container holds one object, and that is the new row.
        stage.SendFromServer(ServerMessageID.ServerLearnSkillRsp, new Server_LearnSkill_Rsp { Skill = new Skill_Info { Skillid = Skill } });
        Assert.Same(changed, Assert.Single(Self.SkillContrainer));
    });

    static ActionStage StartWithSkill()
    {
        var stage = new ActionStage();
        // Other units could be hit as well or be nearer, so only the player and the two units
        // below remain.
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        (ValueType, int)[] alive = [(ValueType.PropCompFlag, 1), (ValueType.PropHealthCurrent, 5)];
        // The row must be in the table before the message below, which only carries the skill's
        // id.
        DBManager.Getinstance().GetResskillList().dictTable[(long)Skill] = row;
        stage.SendFromServer(ServerMessageID.ServerLearnSkillRsp, new Server_LearnSkill_Rsp { Skill = new Skill_Info { Skillid = Skill } });
        stage.AddEntity(Near, "dockhare", new Vector3(2, 0, 0), Com_Actions.Attack, alive);
        stage.AddEntity(Far, "bramblehog", new Vector3(4, 0, 0), Com_Actions.Attack, alive);
        return stage;
    }

    static void MoveStick(int state) => GameApp.Instance.DispatchEvent(
        GameMessage.LevelMsg_RightStick, new ClientLua_JoystickRight { SkillID = Skill, ReleaseState = state });

    static Client_Player_Attack_Req[] Sent(ActionStage stage) =>
        stage.TakeRequests(ClientMessageID.ClientPlayerAttackReq, Client_Player_Attack_Req.Parser);
}
