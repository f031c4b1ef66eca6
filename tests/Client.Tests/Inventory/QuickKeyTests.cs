using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;

namespace Game.Tests;

public sealed class QuickKeyTests
{
    /// <summary>Players remember which key selects their axe, so the keys must not change by themselves.</summary>
    [Fact]
    public void Items_KeepTheirQuickKeyUntilThePlayerMovesThem() => FreshClient.Run(static () =>
    {
        // The first quest is done. Otherwise, the game would show its introduction.
        using var valley = new PopulatedValley(roleParts: """
            "errands": { "done": [2000] }, "body": { "hunger": 50 },
            "belongings": { "bag": [
                { "kind": "twigs", "place": 1 }, { "kind": "axe", "place": 2 }, { "kind": "pickaxe", "place": 3 },
                { "kind": "berries", "place": 4 }, { "kind": "bread", "place": 5 }, { "kind": "torch", "place": 6 },
                { "kind": "honey", "place": 7 }, { "kind": "spear", "place": 8 }] }
            """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Await("axe,pickaxe,berries,bread,torch,honey", held: "");

        // The quick keys are 4 to 9.
        WindowTests.Press(Key.Digit4);
        Await("axe,pickaxe,berries,bread,torch,honey", held: "axe");

        // Players who press it again still want the axe.
        Headless.Frame(0.1);
        LuaTimers.inst.Update();
        WindowTests.Press(Key.Digit4);
        valley.DoAction(Com_Actions.Attack, target: 0); // Then the server has responded to the key, too.
        Await("axe,pickaxe,berries,bread,torch,honey", held: "axe");

        WindowTests.Press(Key.Digit5);
        Await("axe,pickaxe,berries,bread,torch,honey", held: "pickaxe");
        WindowTests.Press(Key.Digit6); // Eats the berries. The spear had no key, and gets theirs.
        Await("axe,pickaxe,spear,bread,torch,honey", held: "pickaxe");

        // The axe is now in the third slot of the bag. The player drags it to the last key.
        Slot(5).Dispatch("onDrop", LuaInstance.luaEnv.Run("return require 'Items'.Own()[3]")[0]);
        Await("honey,pickaxe,spear,bread,torch,axe", held: "pickaxe");
    });

    [Fact]
    public void QuickKeyWithAnOpenChest_StillPutsTheToolOn() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(roleParts: """
            "errands": { "done": [2000] }, "belongings": { "bag": [ { "kind": "axe", "place": 1 }] }
            """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Await("axe,,,,,", held: "");
        Headless.PassTimeUntil(() => valley.Entities.Any(static entity => entity.Value.Prefab == "chest"));
        var (chest, (_, place)) = valley.Entities.First(static entity => entity.Value.Prefab == "chest");
        valley.WalkTo(new Vector3(place.X - 1, 0, place.Y));
        Assert.Equal(0, valley.DoAction(Com_Actions.Rummage, chest));
        WindowTests.Press(Key.Digit4);
        Await("axe,,,,,", held: "axe");
    });

    /// <summary>The player changes their mind and clicks a tree, all before the server can respond.</summary>
    [Fact]
    public void ToolFromAQuickKey_WorksAtOnce() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(3, 12.8f), """
            "errands": { "done": [2000] },
            "belongings": { "bag": [{ "kind": "axe", "place": 1 }, { "kind": "pickaxe", "place": 2 }], "worn": [{ "kind": "spear", "place": 1 }] }
            """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Await("spear,axe,pickaxe,,,", held: "spear");
        Headless.PassTimeUntil(() => valley.EntityAt("fir", 3, 14) != 0);
        WindowTests.Press(Key.Digit6);
        WindowTests.Press(Key.Digit5);
        GameApp.Instance.InteractionManager.Update();
        GameApp.Instance.InteractionManager.ClickUnit(valley.EntityAt("fir", 3, 14));
        Headless.PassTimeUntil(() => valley.EntityAt("fir-stump", 3, 14) != 0);
    });

    [Fact]
    public void TorchFromAQuickKey_LightsWhatThePlayerClicksNext() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var valley = new PopulatedValley(new Vector2(-2, 20), """
            "errands": { "done": [2000] }, "belongings": { "bag": [{ "kind": "torch", "place": 1 }] }
            """, NightTests.Night);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Await("torch,,,,,", held: "");
        UnitBase? sapling = null;
        Headless.PassTimeUntil(() =>
            (sapling = GameApp.Instance.UnitManager.GetUnitByObjName("sapling")) != null);
        UnitStage.Show(sapling!);
        WindowTests.Press(Key.Digit4);
        var point = Camera.Main!.WorldToScreen(sapling!.Skin!.HalfHeadUpPosition);
        GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_ClickOnScene, new Vector2(point.X, point.Y));
        Headless.PassTimeUntil(() => GameApp.Instance.GameData.Self.BagData.FindItem("twigs") > 0);
    });

    static GButton Slot(int index) =>
        (GButton)((GComponent)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd:Child 'hands.slots'")[0]!).GetChildAt(index);

    static void Await(string keys, string held)
    {
        string seen = "";
        Headless.Until(() =>
        {
            LuaTimers.inst.Update(); // windows aren't drawn in this test
            seen = string.Join(',', Enumerable.Range(0, 6).Select(static index => Slot(index).Icon?.Split('/')[^1]));
            seen += $" {LuaInstance.luaEnv.Run("return require 'Items'.Worn()[1].name")[0]}";
            return seen == $"{keys} {held}";
        }, $"{keys} {held}", () => seen);
    }
}
