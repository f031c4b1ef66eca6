/*
 * Checks the map and the ways in which players find things with it: walking to a clicked
 * destination, signs and icons, explored land, and the target of the main button. Most tests start
 * a PopulatedValley, let its player enter, and pass game time until the server's messages have had
 * their effect on the client. Saved files for a second player are written before the valley is
 * created, so that its realm knows them. The members at the end read the current map's icons, walk
 * the player and compare the explored tiles with a walked path.
 */
using System.Numerics;
using Engine.Ui;
using Minimap;
using Tovrin;

namespace Game.Tests;

public sealed class ExploringTests
{
    /// <summary>The distance, in tiles, up to which players explore the map around them.</summary>
    const float Sight = 6.8f;

    /// <summary>
    /// Map and Self look up the current objects at each use, so they stay right after a player
    /// leaves and enters again. They can only be used once the player is in a room.
    /// </summary>
    static MiniMapGenerator Map => GameApp.Instance.LevelManager!.WorldMap!.MiniMap!;

    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    /// <summary>The quest's destination is outside of the map's view, so its sign is at the edge.</summary>
    [Fact]
    public void ClickOnADistantDestination_WalksAllTheWay() => FreshClient.Run(static () =>
    {
        // The destination at (338, 126) is about 202 units from this place, or 50 tiles of 4
        // units.
        using var valley = new PopulatedValley(new Vector2(150, 200), """
            "errands": { "open": { "2021": {} }, "done": [2000, 2020] }
            """);
        valley.Player.Enter();
        var quests = GameApp.Instance.TaskManager;
        // The quest comes from the server, so it can only be made the current one after it has
        // arrived.
        Headless.PassTimeUntil(() => quests.ActiveDict.ContainsKey(2021));
        quests.CurrentTaskItem = quests.ActiveDict[2021];
        // The variable "map" is a Lua global on purpose, because the click below runs in another
        // chunk and needs it again. The result is a point on the sign in the coordinates of the
        // whole stage, as the input expects.
        var sign = (Vector2)LuaInstance.luaEnv.Run("""
            map = uiMgr:OpenWindow('MapWnd', false)
            map:Zoom(9)
            return map.aim:LocalToGlobal(CS.Vector2(map.aim.Width / 2, 17))
            """)[0]!;
        // The dispatched event carries no position, so the place of the click must be in the last
        // input beforehand.
        var input = Stage.Instance.LastInput;
        (input.X, input.Y) = (sign.X, sign.Y);
        LuaInstance.luaEnv.Run("map:Child 'sheet.ground':Dispatch 'onClick'");
        Headless.PassTimeUntil(static () => Vector3.Distance(GameApp.Instance.UnitManager.Self!.Skin!.Position, new Vector3(338, 0, 126)) < 3);
    });

    /// <summary>
    /// New players press Space to talk to Odo, also once more after a conversation. Nothing else must be nearer to them. In this saved world,
    /// the campfire was.
    /// </summary>
    [Fact]
    public void SpaceInTheFirstCamp_IsForOdo() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(room: """{ "structures": [{ "kind": "campfire", "x": -100, "z": 200 }] }""");
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        string[] camp = ["villager", "campfire", "pot", "bench"];
        // All four things must be there before the target is checked. Otherwise, Odo could be
        // chosen just because the campfire hasn't arrived yet.
        Headless.PassTimeUntil(() => camp.All(static thing => GameApp.Instance.UnitManager.GetNearest(thing) != null));
        Headless.Wait(1);
        var actions = GameApp.Instance.InteractionManager;
        uint odo = GameApp.Instance.UnitManager.GetNearest("villager")!.Data!.UserObjId;
        Assert.Equal(odo, actions.GetTargetID(InteractionManager.MainButton));
        actions.ClickUnit(odo);
        // The click starts the conversation. After this time, the button must lead to Odo again.
        Headless.Wait(3);
        Assert.Equal(odo, actions.GetTargetID(InteractionManager.MainButton));
    });

    /// <summary>Another player can take the last flint while this one reads the quest.</summary>
    [Fact]
    public void QuestWhoseTargetIsGone_StillOpensTheMap() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(150, 200));
        valley.Player.Enter();
        Headless.PassTimeUntil(static () => MiniMapManager.FindNPC("villager") != null);
        // The replaced function returns nothing, so the window gets nil instead of a position when
        // the button is clicked. The map must open all the same.
        LuaInstance.luaEnv.Run("""
            require('Destination').Position = function() end
            uiMgr:OpenWindow('TaskWnd', false):Child('show'):FireClick()
            assert(uiMgr:IsShowing 'MapWnd')
            """);
        // An error in the window may only have been recorded, without failing the call above, so
        // the record is searched, too.
        Assert.DoesNotContain(Headless.Errors, static error => error.Contains("TaskWnd"));
    });

    /// <summary>Far from the player, the map is blank. The target alone would tell them nothing.</summary>
    [Fact]
    public void DistantTarget_IsShownTogetherWithThePlayer() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(150, 200));
        valley.Player.Enter();
        Headless.PassTimeUntil(static () => MiniMapManager.FindNPC("villager") != null);
        // Seen from the player at (150, 200), the targets are about 243, 202 and 1 units away, and
        // in different directions.
        foreach (var target in new[] { new Vector3(1.6f, 0, 8), new Vector3(338, 0, 126), new Vector3(151, 0, 200) })
        {
            // A part only counts as visible if its whole rectangle is on the sheet: one that is 20
            // wide and starts 10 before the right edge doesn't. The titles are each followed by a
            // semicolon, so that they can't run into each other.
            object?[] result = LuaInstance.luaEnv.Run($"""
                local map = uiMgr:OpenWindow('MapWnd', false)
                map:ShowPosition(CS.Vector3({target.X}, 0, {target.Z}))
                local sheet, names = map:Child 'sheet', ''
                for _, sign in ipairs(map.signs) do names = names .. sign.title .. ';' end
                local function isVisible(part)
                  return part.X >= 0 and part.Y >= 0 and part.X + part.Width <= sheet.Width and part.Y + part.Height <= sheet.Height
                end
                return isVisible(map.me), isVisible(map.aim), names
                """);
            // The target is on both sides just to be named in the message when the check fails.
            Assert.Equal((target, true, true), (target, (bool)result[0]!, (bool)result[1]!));
            Assert.Contains("Odo;", (string)result[2]!); // the NPC has a quest, but is out of sight
        }
    });

    [Fact]
    public void ExploredMap_IsSaved() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();

        // The harbour is only grass, so nothing is in the player's way.
        client.Player.Call("ChangeRoom('harbour')");
        client.AwaitRoom("harbour");
        // These are the centers of the tiles 0 and 5 in the middle row, as 2 / 4 = 0.5 and 22 / 4
        // = 5.5. AssertKnownAroundTheWalk relies on both.
        Walk(new Vector3(2, 0, 2));
        Walk(new Vector3(22, 0, 2));

        // Wait until the server knows that the player has stopped. Otherwise, it would expect them to walk on.
        Headless.PassTimeUntil(() => client.Role.X == (int)(Self.Skin!.Position.X * 100)
            && Self.State.CurState is not HeroStatePathfinding);
        AssertKnownAroundTheWalk();
        // Invalid zoom levels are ignored, and all others are rounded.
        foreach (var (scale, result) in new[] { (9, 3), (2.4f, 2), (3.5f, 4) })
        {
            // The rounds build on each other: 9 leaves the earlier scale of 3, and the last round
            // leaves 4, which must still be set after the player has come back.
            Map.TweenSetScale(scale);
            Map.ValidateScale(anim: false);
            Assert.Equal(result, Map.GetScale());
        }

        // Leaving and entering again makes the client load the room anew, so the same checks now
        // show what has been saved. Lua counts from 1, so this is the first role.
        client.Player.CallAndAwait("LeaveRoom()", "roles");
        client.Player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
        client.AwaitRoom("harbour");
        AssertKnownAroundTheWalk();
        Assert.Equal(4, Map.GetScale());
    });

    [Fact]
    public void Resources_AreOnTheMapWhileTheyExist() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(-2, 7.8f));
        var icons = new List<string>();
        // The listener must be added before the player enters, or it would miss the icons that are
        // added while the room loads.
        GameEvents.LevelMsg_OnAddIcon.Add(icon => icons.Add(icon.iconName));
        valley.Player.Enter();
        // An icon takes 4 entries, so more than 100 entries mean more than 25 icons.
        Headless.PassTimeUntil(() => icons.Contains("homes/camp") && IconCorners.Count > 100);
        Assert.NotNull(MiniMapManager.FindNPC("pedlar"));
        Assert.Null(MiniMapManager.FindNPC("ore"));

        // The map only shows this NPC during certain quests.
        Assert.Null(MiniMapManager.FindNPC("traveller"));

        uint bush = 0;
        Headless.PassTimeUntil(() => (bush = valley.EntityAt("berrybush-full", -2, 9)) != 0);
        // The count is taken after the bush has arrived and before it is picked, so the difference
        // of 4 is exactly its icon.
        int count = IconCorners.Count;
        Assert.Equal(0, valley.DoAction(Com_Actions.Pick, bush));
        Headless.PassTimeUntil(() => IconCorners.Count == count - 4);

        // Resources stay on the map when they are out of sight.
        valley.WalkTo(new Vector3(-60, 0, 0));
        // Once nothing to the right of the middle is known to the client, many resources are out
        // of sight, yet no icon may be missing.
        Headless.PassTimeUntil(() => !valley.Entities.Values.Any(static entity => entity.Place.X > 0));
        Assert.Equal(count - 4, IconCorners.Count);
    });

    [Fact]
    public void BerriesThatSomebodyElsePicks_DisappearFromTheMap() => FreshClient.Run(static () =>
    {
        // Bob stands at (-2, 7.8), where Ann starts, so the bush at (-2, 9) is within his reach.
        SavedWorld.Write(PopulatedValley.Folder, ("Willowmere/roles/7002",
            """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "x": -200, "z": 780 }"""));
        using var valley = new PopulatedValley(new Vector2(-2, 7.8f));
        valley.Player.Enter();
        uint bush = 0;
        Headless.PassTimeUntil(() => (bush = valley.EntityAt("berrybush-full", -2, 9)) != 0 && IconCorners.Count > 100);
        // Ann has to be so far away that her client drops the bush. Its icon must then vanish
        // without her seeing the bush change.
        valley.WalkTo(new Vector3(-60, 0, 0));
        Headless.PassTimeUntil(() => valley.EntityAt("berrybush-full", -2, 9) == 0);
        // The position is in hundredths here, and the map's entries are compared in its own
        // coordinates. The icon must be found first, or its absence later would mean nothing.
        var middle = Map.WorldPos2MiniInt100(new GridPoint(-200, 900));
        Assert.Contains(IconCorners, corner => corner.pos == middle);
        using var bob = RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!);
        // The ID was stored while Ann could see the bush. EntityAt would give 0 by now.
        bob.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Pick, TargetObjId = (int)bush });
        Headless.PassTimeUntil(() => IconCorners.All(corner => corner.pos != middle));
    });

    [Fact]
    public void ExploredMap_IsSharedWithFriends() => FreshClient.Run(static () =>
    {
        SavedWorld.Write(
            PopulatedValley.Folder,
            ("Willowmere/friends/7001", """{ "friends": [7002] }"""),
            ("Willowmere/friends/7002", """{ "friends": [7001] }"""),
            // Bob is on the tile (50, 30).
            ("Willowmere/roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "x": 20200, "z": 12200 }"""));
        using var valley = new PopulatedValley();
        valley.Player.Enter();
        Assert.False(Map.IsSeen(50, 30));
        // Bob is only connected within this statement. When Ann enters again below, he is gone, so
        // the tile must come from what was kept for her.
        using (RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!))
            Headless.PassTimeUntil(() => Map.IsSeen(50, 30));
        valley.Player.CallAndAwait("LeaveRoom()", "roles");
        valley.Player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
        Headless.PassTimeUntil(() => Map.IsSeen(50, 30));
    });

    /// <summary>Their positions aren't compared, because they walk around and may have left the explored land.</summary>
    [Fact]
    public void Bosses_StayOnTheMapAfterAReconnect() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(8, 0));
        valley.Player.Enter();
        valley.WalkTo(new Vector3(-60, 0, 0));
        // The IDs are remembered before the connection is lost, to be compared with those after
        // it.
        string bosses = Bosses("true");
        Assert.NotEqual("", Bosses("MapSigns.PositionOf(sign)"));
        foreach (var peer in valley.Realm.Games.SelectMany(static server => server.Peers))
            peer.Drop();
        // The states must be awaited in this order. Waiting for the room alone could succeed
        // before the client has noticed the loss.
        valley.Player.Await("reconnecting");
        valley.Player.Await("room");
        Headless.PassTimeUntil(() => Bosses("true") == bosses);
        Assert.NotEqual("", Bosses("not MapSigns.PositionOf(sign)")); // on unexplored land

        // Lists the icons of the beasts' signs that meet a Lua condition, where "true" takes all
        // of them. They are sorted, because the signs may come in another order after the
        // reconnect. The doubled dollar sign lets Lua's single braces stand as they are.
        static string Bosses(string condition) => (string)LuaInstance.luaEnv.Run($$"""
            local MapSigns, bosses = require 'MapSigns', {}
            for _, sign in ipairs(MapSigns.All()) do
              if sign.kind == MapSigns.kinds.beasts and {{condition}} then table.insert(bosses, sign.icon.id) end
            end
            table.sort(bosses)
            return table.concat(bosses, ' ')
            """)[0]!;
    });

    static LinkedList<GMinimapImage.MeshInfo> IconCorners => Map.NormalIconImage.customMeshInfo!;

    /// <summary>
    /// Returns as soon as the player is within half a unit, when they may still be walking.
    /// </summary>
    static void Walk(Vector3 goal)
    {
        Self.OnPathFinding(goal);
        Headless.PassTimeUntil(() => Vector3.Distance(Self.Skin!.Position, goal) < 0.5f);
    }

    /// <summary>The player has walked from the tile in the middle to the fifth one on its right.</summary>
    static void AssertKnownAroundTheWalk()
    {
        var grid = GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.worldGen!;
        for (int x = -grid.OffsetX; x < grid.OffsetX; x++)
        {
            for (int y = -grid.OffsetY; y < grid.OffsetY; y++)
            {
                // Clamping x gives the nearest tile of the walk, from 0 to 5 in row 0. The tile
                // (8, 0) is 3 away from (5, 0) and must be known, but (5, 7) is 7 away and must
                // not.
                float distance = Vector2.Distance(new Vector2(x, y), new Vector2(Math.Clamp(x, 0, 5), 0));
                // The comparison works both ways: a near tile that is unknown fails, and so does a
                // distant one that is known.
                Assert.True(distance < Sight == Map.IsSeen(x, y), $"{x},{y}");
            }
        }
    }
}
