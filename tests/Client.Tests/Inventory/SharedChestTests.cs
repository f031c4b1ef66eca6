/*
 * Checks that items neither vanish nor multiply when players share a chest or give things to each
 * other. The first test drives two bare connections with random requests and compares what each
 * player was told, what they are told on arriving again, and what the realm saved. The other two
 * run the client beside a second player, Bob, who is only a connection, and operate it through Lua
 * calls, raised events and queued input. Where saved records are checked, the realm or valley is
 * disposed first; Count and StacksIn then reduce them to totals by kind.
 */
using System.Numerics;
using System.Text.Json;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using Tovrin;

namespace Game.Tests;

/// <summary>Two players move items in and out of the same chest, while their connections break again and again.</summary>
public sealed class SharedChestTests
{
    /// <summary>
    /// The loop makes 10,000 / 20 = 500 rounds, and in each round both players send Burst / 2 = 10
    /// random actions.
    /// </summary>
    const int Operations = 10_000;
    const int Burst = 20;

    /// <summary>
    /// Each kind may appear only once, because the first test turns these stacks into a dictionary
    /// by kind, which throws on a duplicate key. An entry without "count" is a single item.
    /// </summary>
    const string Items = """
        {
          "bag": [
            { "kind": "plank", "place": 1, "count": 12 }, { "kind": "rope", "place": 2, "count": 5 },
            { "kind": "berries", "place": 3, "count": 35 }, { "kind": "log", "place": 5, "count": 20 },
            { "kind": "axe", "place": 6, "left": 60 }, { "kind": "spear", "place": 7 }, { "kind": "strawhat", "place": 9 },
            { "kind": "backpack", "place": 10 }
          ]
        }
        """;

    [Fact]
    public void SharedChest_LosesAndDuplicatesNothing() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        // The fixed seed repeats the same draws in each run. The item ids in the requests still
        // depend on what the server has reported by then.
        var chance = new Random(7);
        PlayerWithBags[] owners = [new(world.Realm, "Ann", Items, "chest"), new(world.Realm, "Bob", Items)];
        owners[0].Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "chest", X = 100 });
        // Both players must see the chest before the loop starts, because EntityIdOf returns 0
        // until then and Open would have no target.
        owners[0].Until(() => owners.All(owner => owner.EntityIdOf("chest") > 0));
        for (int done = 0; done < Operations; done += Burst)
        {
            foreach (var owner in owners)
            {
                // At 1 in 40, each player reconnects about 12 times in 500 rounds. Their own last
                // burst has been synced by then, but when Bob reconnects, Ann's burst of this
                // round may still be under way.
                if (chance.Next(40) == 0)
                    owner.Reconnect();
                // Reconnect forgets the bags, so without opening the chest again, RandomSlot would
                // find no item ids for its slots.
                owner.Open("chest");
                for (int i = 0; i < Burst / 2; i++)
                    owner.DoRandomAction(chance);
            }
            // This is a loop of its own so that the bursts of both players are under way together
            // and compete for the same slots. Syncing right after each burst would make them take
            // turns.
            foreach (var owner in owners)
                owner.Sync();
        }

        // Each player has received their own changes, but maybe not the latest ones of the other player.
        foreach (var owner in owners)
            owner.Sync();

        // After all changes, the players must see the same as if they had just arrived.
        foreach (var owner in owners)
        {
            // Must be read before Reconnect, which clears the bags.
            var contents = owner.Contents();
            owner.Reconnect();
            owner.Open("chest");
            owner.Sync();
            // Two empty lists would be equal, too.
            Assert.NotEmpty(contents);
            Assert.Equal(owner.Contents(), contents);
            owner.Reconnect();
        }

        // The chest was made from six planks and a rope.
        world.Realm.Dispose();
        // An item may have ended up with either player or in the room, so only the sum over all
        // records can be predicted.
        var saved = Count(world.Records);
        // Both players started with the same items, hence the factor 2. That leaves 12 * 2 - 6 =
        // 18 planks and 5 * 2 - 1 = 9 ropes.
        var expected = StacksIn(JsonDocument.Parse(Items).RootElement).ToDictionary(stack => stack.Kind, stack => stack.Count * 2);
        (expected["plank"], expected["rope"]) = (expected["plank"] - 6, expected["rope"] - 1);
        Assert.Equal(expected.OrderBy(kind => kind.Key), saved.OrderBy(kind => kind.Key));
    });

    /// <summary>
    /// Bob leaves after the gift was chosen, but before its amount is confirmed.
    /// </summary>
    [Fact]
    public void GiftForAPlayerWhoHasLeft_ShowsAMessage() => FreshClient.Run(static () =>
    {
        var place = new Vector2(-5, 2.5f);
        using var valley = new PopulatedValley(place, $$""" "belongings": {{Items}}, "errands": { "done": [2000] } """);
        valley.Player.Enter();
        var bob = valley.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        bob.SetPosition(place + Vector2.UnitX);
        // The end of this block disconnects Bob while the window for the amount is still open.
        using (RemotePlayer.Enter(valley.Realm, bob))
        {
            Headless.PassTimeUntil(() => FindBob() is { Alive: true });
            // The gift is a Lua global, so it outlives this call and can be used again once Bob is
            // gone.
            LuaInstance.luaEnv.Run($"gift = require 'Items'.Gifts(CS.GameApp.Instance.UnitManager:GetUnitByUserId({bob.Card.RoleId}))[1]");
            LuaInstance.luaEnv.Run("gift.act()");
        }
        // Until the client has noticed that Bob left, a click would still concern a player who is
        // there.
        Headless.PassTimeUntil(() => FindBob() == null);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        LuaInstance.luaEnv.Run("uiMgr.open.AmountWnd:Child('yes'):FireClick()");
        Assert.Equal(["Bob has left."], toasts);

        // The same happens if the menu with the gifts was still open.
        toasts.Clear();
        LuaInstance.luaEnv.Run("gift.act() uiMgr.open.AmountWnd:Child('yes'):FireClick()");
        Assert.Equal(["Bob has left."], toasts);

        UnitBase? FindBob() => GameApp.Instance.UnitManager.GetUnitByUserId((long)bob.Card.RoleId);
    });

    /// <summary>
    /// The 35 berries leave in three portions: 1 through the item's menu, 1 through Bob's menu, and
    /// the other 33 by dragging. The 20 logs are dragged to him while he sits.
    /// </summary>
    [Fact]
    public void ItemForAPlayer_CanBeGivenInSeveralWays() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        // Declared outside the block, because the receiver's record is read after the valley has
        // been disposed.
        ulong receiver;
        using (var valley = new PopulatedValley(start: new Vector2(-5, 2.5f), $$""" "belongings": {{Items}}, "errands": { "done": [2000] } """))
        {
            valley.Player.Enter();
            var self = GameApp.Instance.GameData.Self;
            var bob = valley.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
            receiver = bob.Card.RoleId;
            bob.SetPosition(new Vector2(-3, 2.5f)); // Near the bench.
            using var connection = RemotePlayer.Enter(valley.Realm, bob);
            var units = GameApp.Instance.UnitManager;
            Vector2 seen = default;
            Headless.PassTimeUntil(SeesBob);

            // A click on a player only walks there.
            Assert.False(self.PlayerSelf!.Data!.CanAction(Com_Actions.Givealltoplayer));

            // The menu of an item offers to give it to a player who is near.
            var berries = self.BagData.GetItemList().Find(item => item.Prefab == "berries")!;
            Headless.PassTimeUntil(() => berries.Actions.GetActionList().Contains((int)Com_Actions.Givealltoplayer));
            int berriesBefore = self.BagData.FindItem("berries");
            // Finds the action by its title, which is the text of the give button. Running it
            // opens the window whose amount is then lowered to 1.
            LuaInstance.luaEnv.Run("""
                local Items, give = require 'Items', CS.DBManager.Getinstance():GetResactionbutton(CS.Com_Actions.Givealltoplayer)
                for _, place in ipairs(Items.Own()) do
                  for _, action in ipairs(place.name == 'berries' and Items.Actions(place) or {}) do
                    if action.title == require 'Text'(give.ButtonNameID) then action.act() end
                  end
                end
                uiMgr.open.AmountWnd:SetAmount(1)
                uiMgr.open.AmountWnd:Child('yes'):FireClick()
                """);
            Headless.PassTimeUntil(() => self.BagData.FindItem("berries") == berriesBefore - 1);

            // So does the menu of the player, which one Escape closes.
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
            Headless.PassTimeUntil(() => self.PlayerSelf.State.CurState is ActorStateIdleWithNoTag && !self.PlayerSelf.IsLocked());
            GameEvents.LevelMsg_ClickOnPlayer.Raise(units.GetUnitByUserId((long)receiver)!);
            Headless.PassTimeUntil(static () => GRoot.Instance.HasAnyPopup);
            Choose("friends.give");
            Choose("goods.berries");
            LuaInstance.luaEnv.Run("uiMgr.open.AmountWnd:SetAmount(1)");
            Press(((LuaWindow)GRoot.Instance.GetChild("AmountWnd")!).ContentPane!.GetChild("yes")!);
            Headless.PassTimeUntil(() => self.BagData.FindItem("berries") == berriesBefore - 2);
            GameEvents.LevelMsg_ClickOnPlayer.Raise(units.GetUnitByUserId((long)receiver)!);
            Headless.PassTimeUntil(static () => GRoot.Instance.HasAnyPopup);
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyDown, Code: (int)Key.Escape));
            Headless.Step(0.1);
            Assert.False(GRoot.Instance.HasAnyPopup);
            // The same key press must not go on to open the settings.
            Assert.Null(GRoot.Instance.GetChild("SettingWnd"));

            berries = self.BagData.GetItemList().Find(item => item.Prefab == "berries")!;
            GameApp.Instance.InteractionManager.DefaultPreselectDistance = 1; // Bob is two units away
            Assert.DoesNotContain((int)Com_Actions.Givealltoplayer, berries.Actions.GetActionList());

            // The click on the window's button was also one on the ground, and the player has walked there.
            Headless.PassTimeUntil(() => self.PlayerSelf.State.CurState is ActorStateIdleWithNoTag && SeesBob());
            // The wait above ended with a call of SeesBob, so the target is where Bob was just
            // seen. Dragging gives the whole stack, not a single berry.
            GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_DragItemOnScene, new ClientLua_DragItemReqInfoMsg
            {
                itemObjectId = berries.ItemObjId,
                targetScreenPos = seen,
            });
            Headless.PassTimeUntil(() => self.BagData.FindItem("berries") == 0);

            // Players can also give items to somebody who sits on a bench.
            var bench = units.UnitLst.Where(static unit => unit.Alive && unit.Data.Prefab == "bench")
                .MinBy(static unit => unit.Skin!.Position.LengthSquared())!;
            var other = units.UnitLst.Find(static unit => unit.Alive && unit.Data.Name == "Bob")!;
            connection.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
            {
                ActionType = Com_Actions.Sitdown, TargetObjId = (int)bench.Data!.UserObjId, Extra = 1,
            });
            // Bob's place on the screen is only measured once he sits and the animation loops,
            // because he moves until then.
            Headless.PassTimeUntil(() => other.Owner == bench && other.Skin!.WexaAnimRender!.AnimName == "sit_loop"
                && !self.PlayerSelf.IsLocked());
            // SeesBob aims one unit above the feet. For the sitting Bob, the target is only a
            // quarter of a unit above the root of his figure.
            seen = WorldMapManager.WorldToScreenPos(other.Skin!.PrefabRootObj!.Transform.Position + Vector3.UnitY / 4);
            var logs = self.BagData.GetItemList().Find(item => item.Prefab == "log")!;
            GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_DragItemOnScene, new ClientLua_DragItemReqInfoMsg
            {
                itemObjectId = logs.ItemObjId,
                targetScreenPos = seen,
            });
            Headless.PassTimeUntil(() => self.BagData.FindItem("log") == 0);

            // Picks a menu row by its translated text, and throws if there is no such row.
            static void Choose(string text)
            {
                var menu = (GObject)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd.menu.ContentPane:GetChild 'list'")[0]!;
                Press(((GList)menu).Children.First(row => row.Text == LoginDriver.Text(text)));
            }

            // Clicks the centre of a part through the window's input queue. Both events are queued
            // before the single step that handles them.
            static void Press(GObject part)
            {
                var at = part.LocalToGlobal(part.Size / 2);
                foreach (var kind in new[] { InputKind.PointerDown, InputKind.PointerUp })
                    ((ScriptedWindow)Screen.Window).Enqueue(new(kind, at.X, at.Y, Code: 1, Clicks: 1));
                Headless.Step(0.1);
            }

            // Has a side effect: it stores the screen point in "seen" for later drags. It is true
            // only if looking up that point finds Bob himself, and not another unit in front of
            // him.
            bool SeesBob()
            {
                if (units.UnitLst.Find(unit => unit.Alive && unit.Data.Name == "Bob") is not { } other)
                    return false;
                seen = WorldMapManager.WorldToScreenPos(other.Skin!.Position + Vector3.UnitY);
                return units.GetSeen(WorldMapManager.ScreenToWorldPos(seen)) == other;
            }
        }
        // The total is still 35 after three gifts, so none was lost or doubled on the way.
        Assert.Equal(35, Count(SavedWorld.All(PopulatedValley.Folder))["berries"]);
        Assert.Contains("berries", SavedWorld.Read(PopulatedValley.Folder, $"Willowmere/roles/{receiver}"));
    });

    /// <summary>Counts the items of all players and rooms by kind.</summary>
    static Dictionary<string, int> Count((string Name, string Json)[] records) => records
        .SelectMany(record => StacksIn(JsonDocument.Parse(record.Json).RootElement))
        .GroupBy(stack => stack.Kind).ToDictionary(kind => kind.Key, kind => kind.Sum(stack => stack.Count));

    /// <summary>
    /// Searches arrays and objects recursively. An object with a "place" is a stack and isn't
    /// searched further; other values contain nothing. For example, a bag with 12 planks and an axe
    /// without a count yields ("plank", 12) and ("axe", 1).
    /// </summary>
    static IEnumerable<(string Kind, int Count)> StacksIn(JsonElement element) => element.ValueKind switch
    {
        JsonValueKind.Array => element.EnumerateArray().SelectMany(StacksIn),
        JsonValueKind.Object when element.TryGetProperty("place", out _) =>
            [(element.GetProperty("kind").GetString()!, element.TryGetProperty("count", out var count) ? count.GetInt32() : 1)],
        JsonValueKind.Object => element.EnumerateObject().SelectMany(property => StacksIn(property.Value)),
        _ => [],
    };
}
