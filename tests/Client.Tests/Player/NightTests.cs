/*
 * Plays the client through nights and attacks without a real window and checks what the player
 * gets to see. Two tests run against a whole realm, PopulatedValley, where the realm decides when
 * the night ends and when a warning is due. The others use ActionStage, which records the client's
 * requests and lets the test send server messages by hand. Nothing happens between two statements
 * unless the test lets time pass, so the waits and steps belong to the scenario, and moving them
 * changes what is tested.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>The night ends when all players sleep. Those who are awake are in danger.</summary>
public sealed class NightTests
{
    /// <summary>The record of a room in which it is night.</summary>
    internal const string Night = """{ "seconds": 900, "days": 900 }""";

    /// <summary>
    /// Three players decide about the night: the local one and Bob in the valley, and Tom in
    /// another room. They drop out one by one, and the day may change only after the last of them.
    /// </summary>
    [Fact]
    public void Night_EndsWhenAllPlayersSleep() => FreshClient.Run(static () =>
    {
        // The player starts beside the tent at (7, 0). Roles store hundredths of a unit, so Bob's
        // 700 and -120 below are the same spot.
        using var valley = new PopulatedValley(new Vector2(7, -1.2f), room: Night);
        uint day = 0;
        int messages = 0;
        // Both receivers must exist before the player enters, or notifications sent during the
        // entry would be missed.
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerDayChangeNtf, e => day = ((Server_Day_Change_Ntf)e.Data!).PassDay);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerToastNtf, _ => messages++);
        valley.Player.Enter();
        var role = valley.Realm.Players.Create("Bob", new Role_Base_Info { Name = "Bob" })!;
        (role.X, role.Z) = (700, -120);
        using var bob = RemotePlayer.Enter(valley.Realm, role);
        var tomsMessages = new ReceivedMessages();
        var tom = valley.Realm.Players.Create("Tom", new Role_Base_Info { Name = "Tom" })!;
        // The room has to be set before Tom enters. It puts him in his own home, away from the
        // tent.
        tom.Room = Realm.HomeOf(tom.Card.RoleId);
        using var tomAtHome = RemotePlayer.Enter(valley.Realm, tom, tomsMessages);
        // The wait has a side effect: it stores the id of the tent, which stays 0 until the entity
        // exists. Bob must be visible too, so that he counts as awake before anyone lies down.
        uint tent = 0;
        Headless.PassTimeUntil(() => (tent = valley.EntityAt("tent", 7, 0)) != 0
            && GameApp.Instance.UnitManager.UnitLst.Any(unit => unit.Data?.Name == "Bob"));

        // Lying down repeatedly notifies everyone only once.
        for (int i = 0; i < 3; i++)
            Assert.Equal(0, valley.DoAction(Com_Actions.Sleepin, tent));
        // Ten seconds give the night time to end wrongly. Bob and Tom are still awake, so the day
        // must stay at 1, and the three attempts may have caused a single toast.
        double later = Clock.RealTime + 10;
        Headless.PassTimeUntil(() => Clock.RealTime > later);
        Assert.Equal((1u, 1), (day, messages));

        // Players in other rooms must know that they could sleep, too.
        tomsMessages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser);

        // Players who are on the way to another room need the night, too.
        using var tomOnTheWay = RemotePlayer.EnterLobby(valley.Realm, tom);
        // Now both players in the valley sleep, in the same tent. Only Tom keeps the night going,
        // from the lobby.
        bob.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Sleepin, TargetObjId = (int)tent });
        later = Clock.RealTime + 10;
        Headless.PassTimeUntil(() => Clock.RealTime > later);
        Assert.Equal(1u, day);
        // Nobody lies down any more. This request from Tom is all that still separates day 1 from
        // day 2.
        tomOnTheWay.Send(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.PassTimeUntil(() => day == 2);
    });

    /// <summary>
    /// Waits for an attack of the realm itself. The warning is a question that must appear over the
    /// open map, and answering yes must close the map as well, so that no top window remains.
    /// </summary>
    [Fact]
    public void PlayerWithAnOpenMap_IsWarnedOfAttacks() => FreshClient.Run(static () =>
    {
        // A new player would see the introduction instead of the map.
        using var valley = new PopulatedValley(
            new Vector2(-14, 12), """ "body": { "health": 9000 }, "errands": { "done": [2000] } """, Night);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) uiMgr:OpenWindow('MapWnd', false)");
        Headless.PassTimeUntil(static () => LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'QuestionWnd'")[0] is true);
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child 'yes':FireClick()");
        Assert.Equal([true], LuaInstance.luaEnv.Run("return uiMgr:TopWindow() == nil"));
    });

    /// <summary>Another question would count as the answer no.</summary>
    [Fact]
    public void PlayerWithAnOpenQuestion_CanStillAnswerItAfterAnAttack() => FreshClient.Run(static () =>
    {
        // The refuse function sets a Lua global, which is nil until then. If an attack replaced
        // the question, refuse would run and the last check would see true instead of null.
        using var stage = new ActionStage();
        LuaInstance.luaEnv.Run("""
            uiMgr:OpenWindow('MainWnd', false)
            uiMgr:OpenWindow('QuestionWnd', false, { text = 'Enter?', yes = 'Enter', refuse = function() isRefused = true end })
            """);
        // Whatever health the stage starts with, 80 after 90 is a loss, so the client sees at
        // least one attack.
        foreach (int health in new[] { 90, 80 })
        {
            stage.SendFromServer(ServerMessageID.ServerPropChange, new Server_Prop_Change
            {
                Prop = new Server_Prop
                {
                    ObjId = ActionStage.Self.Data!.UserObjId,
                    PropertyInt = { new Property_Info_int { Type = Tovrin.ValueType.PropHealthCurrent, Value = health } },
                },
            });
        }
        Assert.Equal([null], LuaInstance.luaEnv.Run("return isRefused"));
    });

    /// <summary>
    /// Three rounds: picking without a light is refused, then picking and attacking with a light
    /// are both requested.
    /// </summary>
    [Fact]
    public void ClickOnSomethingInTheDark_NeedsATorch() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var stage = new ActionStage(Com_Actions.Pick, Com_Actions.Attack);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Night;
        foreach (var (action, lightRadius) in new[] { (Com_Actions.Pick, 0), (Com_Actions.Pick, 300), (Com_Actions.Attack, 300) })
        {
            stage.AddEntity(90001, "mossback", new Vector3(-5, 0, -5), action);
            var entity = GameApp.Instance.UnitManager.GetUnitByObjId(90001)!;
            UnitStage.Show(entity);
            // The previous round may have made the player walk, so each one starts again at the
            // origin, about 7 units from the entity.
            ActionStage.Self.Skin!.Position = Vector3.Zero;
            ActionStage.Self.Data!.Prop[Tovrin.ValueType.PropLightRadius] = lightRadius;
            ActionStage.Advance(1);
            GameApp.Instance.InteractionManager.ClickScene(entity.Skin!.HalfHeadUpPosition);
            ActionStage.Advance(3);
            // Distinct is needed because an action may be requested repeatedly within the three
            // seconds.
            Assert.Equal(lightRadius == 0 ? [] : [action], stage.TakeRequests().Select(static request => request.ActionType).Distinct());
            // The first round adds this line. The rounds with a light must not add a second one.
            Assert.Equal(["It's too dark. I need a light."], stage.ChatLines);
            // The id must be free again before the next round adds its entity.
            stage.SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = 90001, Reason = 1 });
        }
    });

    /// <summary>
    /// Goes through the reasons for a failed attack in turn. The key is pressed in five situations,
    /// and the toasts are cleared in between, so that each check sees only its own.
    /// </summary>
    [Fact]
    public void PlayerInTheLight_IsToldWhyAnEnemyInTheDarkCannotBeAttacked() => FreshClient.Run(static () =>
    {
        var window = new ScriptedWindow(640, 360, new NullGpu());
        Screen.Open(window);
        using var stage = new ActionStage(Com_Actions.Attack);
        Screen.TargetFrameRate = 0;
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        stage.AddEntity(90001, "mossback", new Vector3(3, 0, 0), Com_Actions.Attack);
        var messages = new List<string>();
        GameApp.Instance.AddEventListener(GameMessage.GameMsg_ShowToast, e => messages.Add((string)e.Data!));
        PressF();

        // The player has locked the enemy, and can follow it when it runs away.
        var enemy = GameApp.Instance.UnitManager.GetUnitByObjId(90001)!.Skin!;
        // At 11 units, an enemy that wasn't locked would cause the toast about no enemy being
        // close enough. Silence shows that the lock from the first key press still holds.
        enemy.Position = new Vector3(11, 0, 0);
        ActionStage.Advance(0.1f);
        PressF();
        Assert.Empty(messages);
        // Relative to the player, who may have moved while following the enemy.
        enemy.Position = ActionStage.Self.Skin!.Position + new Vector3(3, 0, 0);
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Night;
        ActionStage.Self.Data!.Prop[Tovrin.ValueType.PropLightRadius] = 200;
        ActionStage.Advance(0.1f);
        messages.Clear();
        // The player's own place is lit, so the refusal below can only come from the place of the
        // enemy, 3 units away.
        Assert.True(InteractionHelper.CheckInLightArea(ActionStage.Self));
        PressF();
        Assert.Equal([LanguageManager.Instance.GetText("hud.dark")], messages);

        // Without an enemy nearby, the reason is another one.
        messages.Clear();
        stage.SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = 90001, Reason = 1 });
        ActionStage.Advance(0.1f);
        PressF();
        Assert.Equal(["No enemy is close enough."], messages);

        // The dead can't use anything anyway.
        messages.Clear();
        ActionStage.Self.Data.Prop[Tovrin.ValueType.PropGhostFlag] = 1;
        PressF();
        Assert.Empty(messages);

        // Sends the key through the window, as real input would come. Press and release get frames
        // of their own, so they are never handled in the same one, and the key is up again before
        // the next call.
        void PressF()
        {
            foreach (var kind in new[] { InputKind.KeyDown, InputKind.KeyUp })
            {
                window.Enqueue(new InputEvent(kind, Code: (int)Key.F));
                GameLoop.Step();
                GameLoop.Step();
            }
        }
    });
}
