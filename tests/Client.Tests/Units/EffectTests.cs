/*
 * Checks the life of visual effects: projectiles, lines between units, effects attached to a
 * figure, overlays of the whole screen and image effects of the camera. Start sets up the stage
 * with two units under fixed ids, and Pass advances the time in frames of a tenth of a second.
 * Many tests check EffectManager's list, in which ended effects can remain for a while, so they
 * let time pass or filter by state. Objects come from pools and are used again, so several tests
 * check that no tint, shader value or delayed stop carries over to the next use.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class EffectTests
{
    /// <summary>
    /// The encoded messages below refer to units by these two ids, so numbers and messages have to
    /// change together.
    /// </summary>
    const uint Shooter = 7001;
    const uint Target = 7002;

    /// <summary>All effects except those that cover the screen.</summary>
    static IEnumerable<EffectBase> InWorld => Effects.EffectLst.Where(static effect => effect is not EffectAllScreen);

    static EffectManager Effects => GameApp.Instance.EffectManager;

    [Fact]
    public void Projectile_FliesToItsTargetAndExplodes() => FreshClient.Run(static () =>
    {
        Start();
        // Unit 7001 throws a projectile to (18, 0, 5). It flies for a second, with growing speed, and explodes with effect 2.
        UnitStage.Receive(ServerMessageID.ServerShow2DprojectileRsp, "08d93610012a0608880e18f40338645002");
        // InWorld leaves out the screen overlays, which would otherwise make Single fail.
        var projectile = Assert.IsType<EffectBullet>(Assert.Single(InWorld));
        var start = projectile.Position;
        Pass(0.5f);
        // With growing speed, half the time covers a quarter of the way, 0.5 * 0.5 = 0.25. At
        // constant speed it would be 0.5, far outside the tolerance.
        Assert.Equal(0.25f, Vector3.Distance(start, projectile.Position) / Vector3.Distance(start, projectile.EndPos), 0.05f);
        // This makes 1.1 seconds in total, just past the end of the flight, so the explosion has
        // replaced the projectile.
        Pass(0.6f);
        Assert.Equal(2, Assert.Single(InWorld.OfType<EffectWithoutOwner>()).effectInfo!.ID);
        Pass(4);
        Assert.Empty(InWorld);
    });

    [Fact]
    public void Lightning_EndsWhenCancelledOrAUnitDisappears() => FreshClient.Run(static () =>
    {
        Start();
        const string from7001To7002 = "08031204d936da36188827";
        UnitStage.Receive(ServerMessageID.ServerShowLineEffectRsp, from7001To7002);
        var line = Assert.Single(InWorld).EffectGameObjectRoot!.GetInChildren<LineRenderer>()!;
        var target = UnitStage.Units.GetUnitByObjId(Target)!;
        target.Skin!.Position = new Vector3(9, 0, 3);
        Pass(0.5f);
        // The line has to follow the unit after it moved. Its last point is one unit above the
        // unit's position of (9, 0, 3).
        Assert.Equal(new Vector3(9, 1, 3), line.Points[^1]);
        // The same message again starts a second line between the same units, so there are two for
        // the two cancellations.
        UnitStage.Receive(ServerMessageID.ServerShowLineEffectRsp, from7001To7002);
        var cancel = new Server_Show_LineEffect_Rsp { Points = { Target }, Cancel = true };

        // Each message ends one effect, even if both arrive in the same frame.
        UnitStage.Receive(ServerMessageID.ServerShowLineEffectRsp, cancel);
        UnitStage.Receive(ServerMessageID.ServerShowLineEffectRsp, cancel);
        Pass(0.1f);
        Assert.Empty(InWorld);

        UnitStage.Receive(ServerMessageID.ServerShowLineEffectRsp, from7001To7002);
        // No cancellation is sent here. The loss of one end has to be enough to end the line.
        UnitStage.Units.DestroyImmediately(target);
        Pass(0.1f);
        Assert.Empty(InWorld);
    });

    [Fact]
    public void Scripts_CanMoveAttachedEffects() => FreshClient.Run(static () =>
    {
        Start();
        var unit = UnitStage.Units.GetUnitByObjId(Target)!;
        var effect = Effects.CreateEffect<EffectWithJAnimRender>(unit, "1040");
        effect.CreateJAnimEffect("body", Vector3.UnitY);
        effect.SetSymbol("head");
        var model = JAnimRenderAttachSymbols.FigureOf(unit.Skin!.WexaAnimRender!.Object).Transform;
        // The effect must move from one part of the figure to the other, and not appear at both.
        Assert.Empty(model.Find("body")!.Children);
        Assert.Single(model.Find("head")!.Children);
        Assert.Equal(("head", Vector3.UnitY), Place());
        // The new offset replaces the old one. If it were added, the result would be (1, 1, 0).
        effect.SetOffset(Vector3.UnitX);
        Assert.Equal(("head", Vector3.UnitX), Place());

        // An attached effect must not outlive its unit, even though a script created it.
        UnitStage.Units.DestroyImmediately(unit);
        Pass(0.1f);
        Assert.Empty(InWorld);

        (string, Vector3) Place() => model.Find("head")!.Object.Get<JAnimRenderAttachSymbols>() is { } attachment
            ? (attachment.Symbols, attachment.mOffset)
            : default;
    });

    /// <summary>For example, the marker of an enemy at the border of a skill's range ends and starts again at once.</summary>
    [Fact]
    public void RestartedEffect_SurvivesTheDelayedStopOfTheOldOne() => FreshClient.Run(static () =>
    {
        Start();
        var unit = UnitStage.Units.GetUnitByObjId(Target)!;
        Effects.CreateEffectById(unit, 12, Vector3.Zero);
        // The stop is still pending when the same effect is created again on the next line. It was
        // meant for the old effect, so it must not hit the new one.
        Effects.StopEffectByIdDelayFrame(unit, 12, frames: 1);
        var again = Effects.CreateEffectById(unit, 12, Vector3.Zero);
        // Three frames pass, more than the delay of one, so the old stop has had its chance to
        // run.
        Pass(0.3f);
        Assert.Same(again, Effects.GetEffectById(unit, 12));
    });

    /// <summary>The object is reused in the next room.</summary>
    [Fact]
    public void TintedEffect_LosesItsTintWithTheRoom() => FreshClient.Run(static () =>
    {
        Start();
        var effect = Effects.CreateEffectById(UnitStage.Units.GetUnitByObjId(Target)!, 12, Vector3.Zero)!;
        // The renderer is fetched before the effects are destroyed, since the object has to be
        // examined after the effect has given it up.
        var image = effect.EffectGameObjectRoot!.GetInChildren<Renderer>()!;
        effect.SetEffectColor(Color.Black);
        Effects.Destroy();
        Assert.True(image.Values().TryGet(ShaderValue.Id("_TintColor"), out var color, out _));
        Assert.Equal(Vector4.One, color);
    });

    [Fact]
    public void EffectsOfDestroyedUnits_LeaveNoObjects() => FreshClient.Run(static () =>
    {
        Start();
        var row = DBManager.Getinstance().GetRescli_effect(12)!;
        // The first round fills the pools and is not measured. After that, 20 rounds with 25
        // effects each must not raise the number of objects.
        Round(0);
        int objects = World.Objects.Count;
        for (int round = 1; round <= 20; round++)
            Round(round);
        Assert.Equal(objects, World.Objects.Count);
        Assert.Empty(InWorld);
        // Unit 8000 is the case i = 0, whose effect is hidden when the unit is destroyed.
        Assert.Null(Effects.GetEffectById(8000, row.ID));

        void Round(int round)
        {
            for (uint i = 0; i < 25; i++)
            {
                var unit = UnitStage.Create(new Common_Creature { UserObjId = 8000 + i, Prefab = "dockhare", Prop = new() { ObjId = 8000 + i } });
                var effect = Effects.CreateEffectById(unit, row.ID, Vector3.Zero)!;
                // Every third effect is hidden, and every second unit is destroyed at once.
                // Together, this covers all four combinations of hidden or visible and destroyed
                // or surviving.
                effect.Show = i % 3 > 0;
                if (i % 2 == 0)
                    UnitStage.Units.DestroyImmediately(unit);
            }
            // The remaining units are destroyed five seconds later than the others, so effects
            // meet the loss of their unit at different ages.
            Pass(5);
            for (uint i = 0; i < 25; i++)
            {
                if (UnitStage.Units.GetUnitByObjId(8000 + i) is { } survivor)
                    UnitStage.Units.DestroyImmediately(survivor);
            }
        }
    });

    [Fact]
    public void ScreenEffects_ShowThePlayersCondition() => FreshClient.Run(static () =>
    {
        Start();
        var screen = GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!;
        Headless.Frame(0.03);
        const string Burn = "1004";
        const string Cold = "1020";
        const string ScreenMask = "1087";
        const string Suffering = "1088";
        const string Hit = "1089";
        screen.ColdEffect = true;
        Assert.Equal([Cold, ScreenMask, Suffering], Shown());
        screen.HungryEffect = true;
        screen.ColdEffect = false;
        // Cold and hunger share the mask and the suffering overlay. The end of the cold must take
        // away its own overlay but leave the shared ones, which hunger still needs.
        Assert.Equal([ScreenMask, Suffering], Shown());

        // Players with a lasting effect don't see the effects of single hits.
        screen.AttackHurtEffect = true;
        screen.HungryEffect = false;
        screen.AttackHurtEffect = true;
        screen.BurnHurtEffect = true;
        Assert.Equal([Burn, ScreenMask, Hit], Shown());
        Pass(6);
        // The burn ends by itself within six seconds, while the mask and the hit overlay stay.
        Assert.Equal([ScreenMask, Hit], Shown());

        // Effects on their way out are still in the list, so they are filtered here. Sorting makes
        // the comparison independent of the order in which they were created.
        static IEnumerable<string> Shown() => Effects.EffectLst.Where(static effect => !effect.DelayRemove && !effect.poolDestroyed)
            .Select(static effect => Path.GetFileNameWithoutExtension(effect.currentResPath)).Order();
    });

    /// <summary>The effect reuses the object of the previous one.</summary>
    [Fact]
    public void IceOfAnEarlierFrost_DoesNotFlashUpWhenItGetsColdAgain() => FreshClient.Run(static () =>
    {
        Start();
        var screen = GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!;
        (screen.ColdEffect, screen.HeavyColdLevel) = (true, 3);
        Pass(1);
        // At level 3, the ice is fully grown after a second, which leaves the value 1 on the
        // object.
        Assert.Equal(1, Ice());
        (screen.ColdEffect, screen.HeavyColdLevel) = (false, 0);
        screen.ColdEffect = true;
        // No frame has passed since the cold returned, so the start value of -1 must be set on
        // creation. If it came with the first update, the old ice would be visible until then.
        Assert.Equal(-1, Ice());

        // The earlier effect may still be in the list as destroyed, and Single would fail if it
        // were counted.
        static float Ice() => Effects.EffectLst.OfType<ColdEffect>().Single(static effect => !effect.poolDestroyed)
            .EffectGameObjectRoot!.Transform.Find("bing1")!.Object.Get<Renderer>()!.Values().GetFloat("_Dis");
    });

    [Fact]
    public void OverlayOfTheWholeScreen_FillsA16By10Window() => FreshClient.Run(static () =>
    {
        // The screen is opened before the stage starts, so the client sees the window's size from
        // the beginning. The ratio is 1.6 and not 16 / 9, so the expected scale is 0.07 * 1.6 /
        // (16 / 9) = 0.063.
        Screen.Open(new ScriptedWindow(1280, 800, new NullGpu()));
        Start();
        GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!.HungryEffect = true;
        var overlay = Effects.EffectLst.First(static effect => effect.currentResPath.Contains("1088"));
        Headless.Frame(0.03);

        // On a 16:9 screen, the scale is 0.07.
        Assert.Equal(0.063f, overlay.EffectGameObjectRoot!.Transform.LocalScale.X, 4);
    });

    /// <summary>Its last particles would become visible again.</summary>
    [Fact]
    public void FadedOverlay_EndsAtOnce() => FreshClient.Run(static () =>
    {
        Start();
        var overlay = Effects.CreateEffect<EffectAllScreen>(null, "1088");
        // One second of full display is followed by one second of fading. At 1.5 seconds, the
        // alpha is about 0.5, and at 2.3 seconds the overlay must be gone.
        overlay.SetHideTime(1).SetLifeTime(1).Start();
        Pass(1.5f);
        Assert.Equal(0.5f, overlay.CurrentEffectColor.A, 0.2f);
        Pass(0.8f);
        Assert.True(overlay.poolDestroyed);
    });

    /// <summary>Scripts add these effects under names that they choose.</summary>
    [Fact]
    public void ImageEffects_EndOnTime() => FreshClient.Run(static () =>
    {
        Start();
        var screen = GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!;
        var glow = new MaskFlowEffect { LifeTime = 2, DamageLevel = 1 };
        screen.AddEffect("glow", glow);
        // No lifetime is set here, so this effect has to last until it is removed by name.
        screen.AddEffect("stays", new MaskFlowEffect());
        Pass(1.5f);

        // The name is in use, so the old effect starts over and lasts another two seconds.
        screen.AddEffect("glow", new MaskFlowEffect());
        Pass(1.5f);
        // Three seconds have passed, but the restart after 1.5 seconds moved the end of "glow"
        // from 2 to 3.5. It is gone at the next check, at 4 seconds.
        Assert.Equal(2, CountImageEffects());
        Pass(1);
        Assert.Equal(1, CountImageEffects());
        screen.RemoveEffect("stays");
        // A saturation below 1 needs an image effect of its own, which takes the place of the
        // removed one in the count. The normal value of 1 ends it.
        screen.Saturation = 0;
        Assert.Equal(1, CountImageEffects());
        screen.Saturation = 1;
        Assert.Equal(0, CountImageEffects());

        // Components that exist but don't run are left out, so an effect that was switched off
        // counts as ended.
        int CountImageEffects() => screen.Object.Components.Count(static component => component is IImageEffect { } && component.Running);
    });

    /// <summary>
    /// The units are created after the stage has started. Tests that need another window size have
    /// to open it before this call.
    /// </summary>
    static void Start()
    {
        UnitStage.Start();
        foreach (uint number in new[] { Shooter, Target })
            UnitStage.Create(new Common_Creature { UserObjId = number, Prefab = "dockhare", Prop = new() { ObjId = number } });
    }

    /// <summary>
    /// The time is rounded up to whole frames: 0.25 would run three frames, or 0.3 seconds, and 0
    /// runs none. Small steps let effects pass through their phases as in a running game, where one
    /// long frame could skip them.
    /// </summary>
    static void Pass(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.1f)
            Headless.Frame(0.1);
    }
}
