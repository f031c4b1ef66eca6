using System.Numerics;
using Engine.Ui;
using Tovrin;
using static Game.Tests.ActionStage;

namespace Game.Tests;

/// <summary>At home, the buttons use and upgrade buildings, and unlock land.</summary>
public sealed class HomeButtonTests
{
    const uint Workbench = 90001;
    const uint Hare = 90002;
    const uint Friend = 90003;
    const uint Carrots = 90004;
    const uint Fallen = 90005;

    static readonly Vector3 middle = new(8, 0, 8);

    [Fact]
    public void Buttons_DependOnTheNearestEntity() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out var use, out var upgrade);
        Assert.Equal((false, false), (use.Visible, upgrade.Visible));

        // A hare has no button. Things on the ground can be taken, a friend can be revived, an NPC can be talked to, and a workbench can also
        // be upgraded.
        stage.AddEntity(Hare, "dockhare", middle + Vector3.UnitX * 3, Com_Actions.Pick);
        Assert.Equal((false, false), (use.Visible, upgrade.Visible));
        stage.AddEntity(Carrots, "carrot", middle + Vector3.UnitX, Com_Actions.Pickup);
        Assert.True(use.Visible);
        stage.RemoveEntity(Carrots);
        stage.AddEntity(Fallen, "halvek", middle + Vector3.UnitX, Com_Actions.Backtolife);
        GameApp.Instance.UnitManager.GetUnitByObjId(Fallen)!.Data!.UserId = Fallen;
        Manager.MyTeammates.AddRange([GameApp.Instance.GameData.Self.SelfUserId, Fallen]);
        Advance(0.2f);
        Assert.True(use.Visible);
        stage.RemoveEntity(Fallen);
        stage.AddEntity(Friend, "hunter", middle + Vector3.UnitX * 2, Com_Actions.Npcaction);
        Assert.Equal((true, false), (use.Visible, upgrade.Visible));
        stage.AddEntity(Workbench, "workbench", middle + Vector3.UnitX, Com_Actions.Openhomebuilding);
        Assert.Equal((true, true, true, true), (use.Visible, use.Enabled, upgrade.Visible, upgrade.Enabled));
        Click(use);
        Advance(1);
        Assert.Equal("CraftWnd", Opened());
        Assert.Equal(Com_Actions.Openhomebuilding, Assert.Single(stage.TakeRequests()).ActionType);

        // The server receives nothing until the player decides in the window.
        SendLuaValues? offered = null;
        GameEvents.FUI_OpenHomeLevelupWnd.Add(values => offered = values);
        Self.Skin!.Position = middle - Vector3.UnitX * 2;
        Advance(0.1f);
        Click(upgrade);
        Advance(2);
        const int WorkbenchRow = 38; // in the table of buildings
        Assert.Equal((WorkbenchRow, Workbench), (offered!.ID, offered.ObjID));
        Assert.Empty(stage.TakeRequests());

        // Visitors can't upgrade anything.
        Manager.IsFriendHome = true;
        Advance(0.1f);
        Assert.False(upgrade.Visible);

        // Visitors can't use the workbench, but they can talk to the hunter behind it, and take a little of the ripe crops.
        Self.Data!.IsVisitor = 1;
        Advance(0.1f);
        Assert.Equal(Friend, Manager.GetTargetID(InteractionManager.MainButton));
        stage.AddEntity(Carrots, "carrot_plant", Self.Skin.Position + Vector3.UnitX, Com_Actions.Steal);
        Assert.True(use.Visible && use.Enabled);
        Click(use);
        Advance(1);
        Assert.Equal((int)Carrots, Assert.Single(stage.TakeRequests(ClientMessageID.ClientStealResource, Client_Steal_Resource.Parser)).Objid);
    });

    /// <summary>The server offers guests only what they may do, so the button must not be disabled.</summary>
    [Fact]
    public void Guests_CanUseTheButtonForAllThatTheyAreOffered() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out var use, out _);
        (string Prefab, Com_Actions Action)[] offers =
        [
            ("bed", Com_Actions.Sleepin), ("tent", Com_Actions.Sleepin), ("well", Com_Actions.Steal), ("log", Com_Actions.Pickup),
        ];
        stage.SendFromServer(ServerMessageID.ServerActionsChange, new Server_Actions_Change
        {
            ObjId = Self.Data!.UserObjId, Actions = { offers.Select(static offer => offer.Action) },
        });
        Self.Data.IsVisitor = 1;
        for (int i = 0; i < offers.Length; i++)
        {
            var (prefab, action) = offers[i];
            uint id = Workbench + (uint)i;
            float distance = offers.Length - i; // The button uses the nearest.
            stage.AddEntity(id, prefab, middle + Vector3.UnitX * distance, action);
            Assert.Equal((prefab, id, true), (prefab, Manager.GetTargetID(InteractionManager.MainButton), use.Enabled));
        }
    });

    [Fact]
    public void UnlockableLand_IsOfferedUnlessABuildingIsCloser() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out var use, out var upgrade);
        stage.AddEntity(Workbench, "workbench", middle + Vector3.UnitX * 2, Com_Actions.Openhomebuilding);
        var map = (HomeWorldMap)GameApp.Instance.LevelManager!.WorldMap!;
        const long Land = 422;
        var tile = map.GetTile((int)Land)!;
        GameApp.Instance.GameData.CurLevelData.CurHomeTileInfo = tile;
        tile.Config!.OpenHomeLevel = 2;

        // Only a home of level 2 can unlock the land. The workbench is 2 units away.
        foreach (var (distance, homeLevel, landOffered, enabled) in new[] { (1, 1, true, false), (3, 1, false, true), (1, 2, true, true) })
        {
            map.HomeLevel = homeLevel;
            GameEvents.GameMsg_RefreshUnlockTilePosition.Raise(middle + Vector3.UnitZ * distance);
            Advance(0.1f);
            Assert.Equal((distance, !landOffered, enabled), (distance, upgrade.Visible, use.Enabled));
        }
        Click(use);
        Assert.Equal("HomeLevelupWnd", Opened());
        Assert.Equal(["SetHomeArea", false, Land], LuaInstance.luaEnv.Run("return table.unpack(called)"));
        GameEvents.GameMsg_HideUnlockTileArrow.Raise();
        Advance(0.1f);
        Assert.True(upgrade.Visible);
    });

    [Fact]
    public void ClickOnAnEmptyWell_TellsThePlayerWhyNothingHappens() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out _, out _);
        Manager.ClickScenePathfinding = true;
        stage.AddEntity(Workbench, "well", middle + Vector3.UnitX * 2, Com_Actions.Fertilize);
        stage.AddEntity(Carrots, "slow_farmplot", middle - Vector3.UnitX * 2, Com_Actions.Fertilize);
        Manager.ClickUnit(Carrots);
        Advance(1);
        Assert.Empty(stage.ChatLines);
        Manager.ClickUnit(Workbench);
        Advance(1);
        Assert.Equal(["There's nothing to collect yet."], stage.ChatLines);
    });

    [Fact]
    public void ClickBesideTheHome_TellsThePlayerWhyNothingHappens() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out _, out _);
        Manager.ClickScenePathfinding = true;
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        Manager.ClickScene(new Vector3(-500, 0, -500));
        Assert.Equal(["You can't get there."], toasts);
    });

    /// <summary>A player who holds the button to gather may come close to land that can be unlocked.</summary>
    [Fact]
    public void UnlockableLand_DoesNotInterruptAHeldButton() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out var use, out _);
        GameApp.Instance.GameData.CurLevelData.CurHomeTileInfo = ((HomeWorldMap)GameApp.Instance.LevelManager!.WorldMap!).GetTile(422);
        Manager.PressBtn(InteractionManager.MainButton);
        GameEvents.GameMsg_RefreshUnlockTilePosition.Raise(middle + Vector3.UnitZ);
        Advance(0.5f);
        Manager.ReleaseBtn(InteractionManager.MainButton);
        Assert.Null(Opened());
        Advance(0.1f);
        Click(use);
        Assert.Equal("HomeLevelupWnd", Opened());
    });

    [Fact]
    public void Building_LocksThePlayerUntilTheServerResponds() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out _, out _);
        stage.AddEntity(Workbench, "workbench", middle + Vector3.UnitX, Com_Actions.Openhomebuilding);
        const int NotEnough = 2; // The player lacks materials.
        int before = GameApp.Instance.UnitManager.UnitLst.Count;

        // The player upgrades the workbench. Then they build a fence, but the server doesn't respond, so the lock ends after 2 seconds.
        foreach (var (begin, hasResponse) in new (Action Begin, bool HasResponse)[]
        {
            (() => Self.State.OnHeroBuilding(Workbench), true),
            (() => Self.State.OnHeroBuilding("fence", middle), false),
        })
        {
            begin();
            var scaffold = GameApp.Instance.UnitManager.UnitLst[^1].Skin!;
            Headless.Until(() => !scaffold.FirstLoadLock);
            Advance(0.1f);
            Assert.Equal((true, "level_small"), (scaffold.HasFindModel, scaffold.WexaAnimRender!.AnimName));
            Assert.Equal(("build_loop", true, before + 1),
                (Self.Skin!.WexaAnimRender!.AnimName, Self.IsLocked(), GameApp.Instance.UnitManager.UnitLst.Count));
            if (hasResponse)
                stage.SendFromServer(ServerMessageID.ServerUpgradeBuildingRsp, new Server_Upgrade_Building_Rsp { Ret = NotEnough });
            else
                Advance(2);
            Advance(0.1f);
            Assert.Equal(("idle_loop", false, before),
                (Self.Skin.WexaAnimRender.AnimName, Self.IsLocked(), GameApp.Instance.UnitManager.UnitLst.Count));
        }

        // A campfire has no scaffold and doesn't lock the player. Only the animation plays.
        Self.State.OnHeroBuilding("campfire", middle);
        Advance(0.1f);
        Assert.Equal(("build_loop", false, before),
            (Self.Skin!.WexaAnimRender!.AnimName, Self.IsLocked(), GameApp.Instance.UnitManager.UnitLst.Count));
        Advance(2);
        Assert.Equal("idle_loop", Self.Skin.WexaAnimRender.AnimName);

        // A missing building doesn't lock the player.
        const uint Missing = 1;
        Self.State.OnHeroBuilding(Missing);
        Assert.False(Self.OperationLock);

        // If the server takes control of the player meanwhile, it keeps control.
        Self.State.OnHeroBuilding(Workbench);
        const int Controlled = 2;
        Self.Data!.Prop[ValueType.PropLock] = Controlled;
        Advance(2.1f);
        Assert.Equal((false, true), (Self.State.CurState is HeroStateBuild, Self.InControl()));
        Self.Data.Prop[ValueType.PropLock] = 0;

        // A player who leaves the home no longer waits for the server.
        var responseListeners = (EventListener)GNetManager.Instance.GetEventListener($"NetMsg_{(uint)ServerMessageID.ServerHomeBuildRsp}");
        int others = responseListeners.Count;
        Self.State.OnHeroBuilding(Workbench);
        Assert.Equal(others + 1, responseListeners.Count);
        GameApp.Instance.UnitManager.Destroy();
        Assert.Equal(others, responseListeners.Count);
    });

    /// <summary>Elsewhere, ghosts see a gray world.</summary>
    [Fact]
    public void GhostAtHome_SeesColors() => FreshClient.Run(static () =>
    {
        using var stage = Enter(out _, out _);
        Self.Data!.Prop[ValueType.PropGhostFlag] = 1;
        Advance(0.1f);
        Assert.Equal((true, 0), (Self.IsGhost, GameApp.Instance.GameData.CurLevelData.weatherData.WeatherColorDamping));
    });

    static ActionStage Enter(out GComponent use, out GComponent upgrade)
    {
        var stage = new ActionStage(
            BuildModeTests.EnterHome(), Com_Actions.Openhomebuilding, Com_Actions.Pick, Com_Actions.Pickup, Com_Actions.Npcaction,
            Com_Actions.Steal, Com_Actions.Backtolife);

        // Records which window is opened last, and the last call of a window's function.
        LuaInstance.luaEnv.Run("""
            uiMgr.OpenWindow = function(_, name) opened = name end
            uiMgr.ExcuteWndFunc = function(_, name, ...) called = { ... } end
            """);
        Self.Skin!.Position = middle;
        (use, upgrade) = (AddButton("main_btn"), AddButton("attack_btn"));
        Assert.False(AddButton("sub_btn").Visible || AddButton("unknown").Visible);
        return stage;
    }

    static object? Opened() => LuaInstance.luaEnv.Run("return opened")[0];
}
