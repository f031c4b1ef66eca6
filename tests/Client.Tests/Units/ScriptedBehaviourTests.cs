/*
 * Runs a fresh headless client per test and drives components much as a Lua script or a window
 * would, then checks what a player could see. The bodies go through FreshClient.Run and share no
 * state of their own. Where a result depends on time, a test lets frames pass with Headless.Frame
 * or Headless.Until before it asserts. Expected numbers come from plain geometry, so a change to a
 * range, an angle or a label height shows up here.
 */
using System.Numerics;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game.Tests;

/// <summary>Components that only scripts and test scenes use.</summary>
public sealed class ScriptedBehaviourTests
{
    [Fact]
    public void Scripts_CanAddComponentsToUnits() => FreshClient.Run(static () =>
    {
        const uint Worm = 1258000; // Created by PlaySwitchAnimCompoment at the unit's position.
        UnitStage.Start();
        var unit = UnitStage.Create(new() { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        UnitStage.Show(unit);
        unit.Skin!.Position = new Vector3(3, 0, -2);
        // The Lua variables are global on purpose of the second script: hare, walk and stopped
        // must outlive this call. Making them local would leave the later assertions with nil.
        LuaInstance.luaEnv.Run("""
            hare = CS.GameApp.Instance.UnitManager:GetUnitByObjId(9).Component
            hare:GetOrAddComponent(CS.OutlineComponent).Enable = true
            hare:GetOrAddComponent(CS.WetComponent)
            hare:GetOrAddComponent(CS.PlaySwitchAnimCompoment):Go()
            walk = hare:GetOrAddComponent(CS.PosSyncCompoment)
            walk:AddEventListener('Pathfinding_Complete', function() stopped = true end)
            walk:Go(0, CS.Vector3(4, 0, -2), 0, 1) -- type, target, angle, speed
            """);
        Headless.Frame(0.03);
        Assert.Equal((true, true), (unit.IsDamp, unit.Skin.WexaAnimRender!.BShowHightLight));
        Assert.Equal(unit.Skin.Position, UnitStage.Units.GetUnitByObjId(Worm)!.Skin!.Position);
        Assert.Contains(GameApp.Instance.EffectManager.EffectLst, static effect => effect.currentResPath.Contains("fx_wet"));
        // The move goes from x = 3 to x = 4, so MoveDis.X is 4 - 3 = 1. It is still exactly 1
        // after a frame of movement, so it holds the whole distance and not the rest of it.
        // StopMoving(true) must raise Pathfinding_Complete before it returns, because the next
        // line already reads stopped.
        LuaInstance.luaEnv.Run("""
            assert(walk.MoveDis.X == 1)
            walk:StopMoving(true)
            assert(stopped and not walk.Enable)
            hare:RemoveComponent(CS.OutlineComponent)
            hare:RemoveComponent(CS.WetComponent)
            """);
        Assert.Equal((false, false), (unit.IsDamp, unit.Skin.WexaAnimRender.BShowHightLight));
    });

    [Fact]
    public void Scripts_CanHideObjectsInThePool() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The object is inactive merely because its parent is the pool's transform; nothing
        // switches it off itself.
        LuaInstance.luaEnv.Run("assert(not CS.SceneObject('sign', CS.GameApp.Instance.UnitManager.Pool.Transform).ActiveInScene)");
    });

    [Fact]
    public void FieldOfView_IsDrawnOnTheGround() => FreshClient.Run(static () =>
    {
        var watcher = new SceneObject("watcher");
        watcher.Transform.EulerAngles = new Vector3(0, 90, 0);
        var view = watcher.Add<DrawCircle>();
        view.GenMesh();
        var mesh = view.meshFilter!.Mesh!;
        Assert.Equal((60, 90, 90), (mesh.VertexCount, mesh.IndexCount, MathF.Round(view.GetEnemyAngle())));

        // The view reaches from 5 to 15 units, and 40 degrees to each side.
        foreach (var corner in mesh.Vertices.AsSpan(0, mesh.VertexCount))
        {
            // The watcher stands at the origin, so the length is the distance from it. Atan2(X, Z)
            // measures from the Z axis: the turn of 90 degrees puts the middle of the view at 90,
            // and 40 to each side gives 50 to 130. The bounds leave a little room for rounding.
            var position = Vector3.Transform(corner.Position, watcher.Transform.World);
            Assert.InRange(position.Length(), 4.99f, 15.01f);
            Assert.InRange(float.RadiansToDegrees(MathF.Atan2(position.X, position.Z)), 49.9f, 130.1f);
        }
    });

    [Fact]
    public void NameLabel_IsAboveAUnitThatLiesOnTheGround() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new()
            { UserObjId = 9, Prefab = "dockhare", Orientation = (int)UnitSkinBase.ORI_TYPE.OnGround, Prop = new() { ObjId = 9 } });
        // The ID ties the label to unit 9, and the Length of 2 is the same height that is added to
        // the unit's position below.
        var mark = new SceneObject("mark").Add<HeadupComponent>();
        (mark.ID, mark.Length) = (9, 2);
        Headless.Frame(0.03);
        var above = Camera.Main!.WorldToScreen(unit.Skin!.Position + new Vector3(0, 2, 0));
        // Screen height minus Y is needed because WorldToScreen counts from the bottom and the
        // stage from the top. The label is the last child of the stage; a difference of 1 is
        // tolerated.
        Assert.Equal(Screen.Height - above.Y, Stage.Instance.Children[^1].Position.Y, 1f);
    });

    [Fact]
    public void EndOfParticles_NotifiesTheWindow() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(static () => GameApp.bInitialed);
        var stopped = new List<string>();
        GameApp.Instance.AddEventListener(GameMessage.ui_OnUIParticleStopped, e => stopped.Add(((SceneObject)e.Data!).Name));
        var window = new GComponent();
        var graph = new GGraph { Name = "burst_wrap_auto", Data = "Effect/1001/Prefabs/fight_dust.prefab|10,20,0" };
        window.AddChild(graph);
        GRoot.Instance.AddChild(window);
        window.LoadDefaultModels();
        // Particles need time to run out, so frames pass until the listener above has recorded a
        // name.
        Headless.Until(() =>
        {
            Headless.Frame(0.2);
            return stopped.Count > 0;
        });
        Assert.NotNull(graph.Wrapper);
    });
}
