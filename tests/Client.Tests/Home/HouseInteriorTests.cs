/*
 * Follows players into a house and out again, and checks the view, the door, sitting, gifts and
 * keys there. Three tests begin with EnterHouse, which prepares winter and a cabin, logs Ann in
 * and goes through UseDoor; the remaining one tries a locked door in a PopulatedValley. Server and
 * client work with some delay, so the tests wait for a unit or state to appear before the next
 * step depends on it. Messages give positions in hundredths of the units that the client uses.
 */
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class HouseInteriorTests
{
    /// <summary>
    /// Read anew at each use, so the helpers work with the instance that is current at that time.
    /// </summary>
    static GameApp Game => GameApp.Instance;

    [Fact]
    public void PlayerLeavingTheHouse_ReturnsToTheDoor() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterHouse(world);
        Assert.Equal(LevelTypeE.interior, Game.LevelManager!.LevelType);
        Headless.Until(() => Find("bed") != null && Find("shelf") != null);
        var weather = Game.GameData.CurLevelData.weatherData;
        // EnterHouse has set winter, yet no snow may lie indoors.
        Assert.Equal((season_type.Winter, 0), (weather.SeasonType, weather.snowlevel));

        // However narrow the window becomes, the whole width of the floor stays visible.
        foreach (int width in new[] { 1280, 800 })
        {
            Screen.SetSize(width, 720);
            Headless.Step(0.05);
            // The point is near the right front corner of the floor. It must appear in the right
            // half of the window: between 640 and 1280 at the first width, between 400 and 800 at
            // the second.
            Assert.InRange(Camera.Main!.WorldToScreen(new Vector3(8.9f, 0, -5.9f)).X, width / 2, width);
        }

        // Players who look at the camera show their faces.
        var self = Game.UnitManager.Self!;
        self.FaceSkin2Camera();
        Assert.Equal(ActorFaceEnum.FACING_DOWN, self.Skin!.FaceDirection);

        // Has to be remembered before leaving, because the role's room changes with the player.
        string interior = world.RoleOfAnn.Room;
        UseDoor(player, "parlour_door");
        Assert.Equal(LevelTypeE.home, Game.LevelManager!.LevelType);
        // This is where EnterHouse had the player stand before using the door: X 50 and Z -100 in
        // the message are 0.5 and -1 here.
        Assert.Equal(new Vector3(0.5f, 0, -1), Game.UnitManager.Self!.Skin!.Position);

        // Players can only enter the house through its door.
        player.Call($"ChangeRoom('{interior}')");
        Headless.Until(() => player.Message == LoginDriver.Text("room.closed"));
    });

    [Fact]
    public void DoorOfSomebodyElsesHouse_IsLocked() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(5, 5), """ "errands": { "done": [2000] } """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var lines = new List<string>();
        // Listens before the click, so that the answer can't be missed.
        Game.AddEventListener(GameMessage.MainWnd_AddTalkByString, e => lines.Add(((Server_Chat_Ntf)e.Data!).ChatContent));
        Headless.PassTimeUntil(static () => Find("hut-lit") != null);
        Game.InteractionManager.ClickUnit(Find("hut-lit")!.Data!.UserObjId);
        Headless.PassTimeUntil(() => lines.Contains("The door is locked."));
    });

    [Fact]
    public void GiftAcrossTheTable_ArrivesWhileBothSit() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var realm = world.Servers.Realms[0];
        // The berries are put into the bag before Ann logs in. There are two, one for each gift.
        realm.Players.Create("ann", new Role_Base_Info { Name = "Ann", ModId = 2 })!.Parts["belongings"] =
            JsonDocument.Parse("""{ "bag": [{ "kind": "berries", "place": 1, "count": 2 }] }""").RootElement;
        EnterHouse(world);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        // This first connection only makes the friendship and is closed before Bob enters the
        // house.
        using (var lobby = RemotePlayer.EnterLobby(realm, bob))
            lobby.BecomeFriends();
        // Bob doesn't come through the door. His role is placed in Ann's room before he connects.
        bob.Room = world.RoleOfAnn.Room;
        using var bobInside = RemotePlayer.Enter(realm, bob);
        Headless.PassTimeUntil(static () => Find("chair") != null && FindBob() != null);
        // Sorted from left to right, so Ann takes the left chair and Bob the right one.
        var chairs = Game.UnitManager.UnitLst.Where(static unit => unit.Data?.Prefab == "chair")
            .OrderBy(static unit => unit.Skin!.Position.X).ToArray();
        var self = Game.GameData.Self;

        Game.InteractionManager.ClickUnit(chairs[0].Data!.UserObjId);
        // While a player sits, the chair is the owner of the player's unit.
        Headless.PassTimeUntil(() => self.PlayerSelf!.Owner == chairs[0]);
        bobInside.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = -2, Z = -11, IsIdle = true }); // Behind the table.
        // The Z of -11 becomes -0.11 on the client, which is just beyond this limit.
        Headless.PassTimeUntil(static () => FindBob()!.Skin!.Position.Z < -0.1f);
        GiveBerry();

        bobInside.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 180, Z = -195, IsIdle = true }); // In front of the other chair.
        bobInside.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Sitdown, TargetObjId = (int)chairs[1].Data!.UserObjId, Extra = 1,
        });
        Headless.PassTimeUntil(() => FindBob()!.Owner == chairs[1]);
        GiveBerry();
        // Giving must not make Ann stand up.
        Assert.Same(chairs[0], self.PlayerSelf!.Owner);

        // Takes the first item of the bag, which works as long as the berries are all that Ann
        // carries. Waiting until exactly one is gone completes a gift before the next step.
        void GiveBerry()
        {
            int before = self.BagData.FindItem("berries");
            self.PlayerSelf!.DoBagAction(self.BagData.GetItemList()[0], (int)Com_Actions.Givealltoplayer, 1, FindBob());
            Headless.PassTimeUntil(() => self.BagData.FindItem("berries") == before - 1);
        }

        static UnitBase? FindBob() => Game.UnitManager.UnitLst.Find(static unit => unit.Alive && unit.Data.Name == "Bob");
    });

    [Fact]
    public void KeysInsideTheHouse_KnowThatItIsHome() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterHouse(world);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var messages = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(messages.Add);
        // Calls the window's handler for the key directly. Building is refused indoors with a
        // message.
        LuaInstance.luaEnv.Run("uiMgr.open.MainWnd.keys[CS.Key.V]()");
        Assert.Contains(LanguageManager.Instance.GetText("build.indoors"), messages);
        LuaInstance.luaEnv.Run("uiMgr.open.MainWnd.keys[CS.Key.H]()");
        // From inside the house, this key must lead out of the home to a common room, as it would
        // from the yard.
        Headless.Until(() => player.Stage == "room" && Game.LevelManager?.LevelType == LevelTypeE.common);
    });

    /// <summary>Ann enters a cabin at her home. It's winter.</summary>
    static LoginDriver EnterHouse(TestWorld world)
    {
        const int winter = 24000; // in seconds
        // The clock is changed before the login, so Ann finds winter when she arrives.
        world.Servers.Realms[0].Clock.SkipNight(online: 0, static _ => winter);
        var player = new LoginDriver();
        player.Enter();
        // Has to be stored before the player goes home, so that the cabin stands there on arrival.
        world.WriteRoom(
            Realm.HomeOf(world.RoleOfAnn.Card.RoleId), """{ "structures": [ { "kind": "cabin", "x": 200, "z": 100 } ] }""");
        player.CallAndAwait("GoHome()", "entering");
        player.Await("room");
        Game.ConnectManager.SendNetMessage(new Client_Role_Move { X = 50, Z = -100, IsIdle = true });
        // The server must know this position before the door is used, as leaving the house leads
        // back to it.
        Headless.Until(() => world.RoleOfAnn.X == 50);
        UseDoor(player, "cabin");
        return player;
    }

    static void UseDoor(LoginDriver player, string door)
    {
        // The request needs the object id of the door, which is known only once its unit has
        // appeared.
        Headless.Until(() => Find(door) != null);
        Game.ConnectManager.SendNetMessage(new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Switchworld, TargetObjId = (int)Find(door)!.Data!.UserObjId,
        });
        // The stage is already "room" when the door is used. Waiting for "entering" first makes
        // sure that the next line means the new room.
        player.Await("entering");
        player.Await("room");
    }

    /// <summary>
    /// Returns the first match, or null while no such unit is present; units without data are
    /// passed over.
    /// </summary>
    static UnitBase? Find(string prefab) => Game.UnitManager.UnitLst.FirstOrDefault(unit => unit.Data?.Prefab == prefab);
}
