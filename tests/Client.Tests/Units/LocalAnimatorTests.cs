/*
 * Tests the timed animations that the client runs by itself, above all the worm that carries the
 * player between levels. LocalAnimatorModule creates an animation through its Kinds table,
 * advances it and forwards commands to it. Some tests put a recording TestAnimation into that
 * table, while the journey tests use the module of the running game. There, frames advance the
 * time, but the tests invoke the Complete callbacks of the skins themselves to report that an
 * animation has ended.
 */
using System.Numerics;
using Engine.Audio;

namespace Game.Tests;

public sealed class LocalAnimatorTests
{
    [Fact]
    public void Timeline_ExecutesItsActionsOnTime() => FreshClient.Run(static () =>
    {
        AnimFolders.Start();
        Headless.Frame();
        var module = new LocalAnimatorModule();
        var first = Go(module);
        for (int i = 0; i < 8; i++)
        {
            Headless.Frame(0.1);
            module.Update();
        }
        // A looping task asks for its sound repeatedly while its action runs once, hence one HIDE
        // but three loops. The last entry shows that the module destroys a finished animation
        // without ClearAll.
        Assert.Equal("start CATCH sound HIDE loop loop loop POP sound destroyed", string.Join(' ', first.Calls));
        Assert.False(module.IsAnimRunning(LOCAL_ANIM.SWITCH_SCENE));

        var second = Go(module);
        module.SendCommand(COMMAND_ANIM.ENTER_SCENE);
        Assert.Same(second, module.GetRunLocalAnim(LOCAL_ANIM.SWITCH_SCENE));
        module.ClearAll();
        // The module was never updated here, so no timeline action is recorded, only the forwarded
        // command and the cleanup.
        Assert.Equal("start ENTER_SCENE destroyed", string.Join(' ', second.Calls));
        Assert.Null(module.GetRunLocalAnim(LOCAL_ANIM.SWITCH_SCENE));
    });

    [Fact]
    public void LocalCreature_ObeysLocalMessages() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var animation = new TestAnimation();
        var carrier = animation.CreateCreature(
            99, prefab: "mossback", build: "mossback", bank: "mossback", "idle_loop", new Vector3(2, 0, 1), angle: 90)!;
        UnitStage.Show(carrier);
        Assert.Equal(new Vector3(2, 0, 1), carrier.Skin!.Position);
        // A local creature stays out of the regular unit list, so code that walks UnitLst does not
        // meet it.
        Assert.DoesNotContain(carrier, UnitStage.Units.UnitLst);
        animation.SendLocalProtocal_AnimPlay("hurt", isPush: false, isLoop: false);
        Assert.Equal("hurt", carrier.Skin.WexaAnimRender!.AnimName);

        animation.SendLocalProtocal_AttachPlayerSelf2Owner(99, "head", new Vector3(0, 0, 1));
        Assert.Same(carrier, UnitStage.Units.Self!.Owner);
        Assert.Equal(carrier.Skin.Position, animation.GetBasePoint());
        animation.SendLocalProtocal_AttachPlayerSelf2Owner(owner: 0, symbol: "", Vector3.Zero);
        UnitStage.Units.DestroyImmediately(carrier);
        // The carrier is already destroyed, so this message has no creature to move. It must
        // neither throw nor bring unit 99 back.
        animation.SendLocalProtocal_PosSync(Vector3.One, angle: 0, speed: 6, type: 1);
        Assert.Null(UnitStage.Units.GetUnitByObjId(99));
    });

    /// <summary>If the worm disappears, the player still arrives.</summary>
    [Fact]
    public void Worm_CarriesThePlayerToTheNextLevel() => FreshClient.Run(static () =>
    {
        UnitStage.Start();

        const bool Once = false;
        const bool Loops = true;
        // The worm is hidden after 2 and 3.5 seconds. In the last case, the next level is ready in between.
        foreach (var (isWormLost, frames, hideCount) in new[] { (false, 40, 2), (true, 40, 2), (false, 25, 1) })
        {
            int count = 0;
            var module = GameApp.Instance.LocalAnimatorModule;
            module.Go(LOCAL_ANIM.SWITCH_SCENE);
            // The listener belongs to this running animation, so it has to be added after Go, and
            // again in each round.
            module.GetRunLocalAnim(LOCAL_ANIM.SWITCH_SCENE)!.AddEventListener(SwitchAnim.PLAY_SWITCH_ANIM_COMPLETE, _ => count++);
            for (int i = 0; i < frames; i++)
                Headless.Frame(0.1);
            Assert.Equal((hideCount, true), (count, UnitStage.Units.Self!.IsLocked()));
            var worm = UnitStage.Units.GetUnitByObjId(LocalAnimatorModule.WormModel_ID)!;
            // Reports the end of the catch animation by hand. The callback, not the timeline,
            // hides the player.
            worm.Skin!.WexaAnimRender!.Complete!(Once, "catch");
            Assert.False(UnitStage.Units.Self.Skin!.Show);
            module.GetRunLocalAnim(LOCAL_ANIM.SWITCH_SCENE)!.ExecuteAction(WORM_ACTION_NAME.MOVE2TARGET);
            Assert.Equal(["lure_exit", "walk_pre", "worm_loading"], worm.AnimationStateQueue.Select(static next => next.Animname));

            // A level change replaces the player's unit. The new one must start locked and
            // transparent because the journey is still running, and the old reference must not be
            // used from here on.
            UnitStage.Units.DestroyImmediately(UnitStage.Units.Self);
            var player = UnitStage.Join();
            player.Skin!.Position = new Vector3(30, 0, 5);
            Assert.Equal((true, 0), (player.IsLocked(), player.Skin.WexaAnimRender!.ModelColor.A));
            // Without the worm, none of its callbacks can release the player, so ENTER_SCENE alone
            // has to finish the journey.
            if (isWormLost)
                worm.Destroy();
            module.SendCommand(COMMAND_ANIM.ENTER_SCENE);
            if (!isWormLost)
            {
                Assert.Equal(0, worm.Skin.PrefabRootObj!.GetInChildren<CastShadow>()!.Object.Layer);
                worm.Skin!.WexaAnimRender!.Complete!(Loops, "worm_loading");
                Assert.Same(worm, player.Owner);
                // Runs the rest of the 4 seconds: 15 frames in the last case, none in the first.
                // The second timed action therefore also happens after the player has been
                // attached to the worm.
                for (int i = frames; i < 40; i++)
                    Headless.Frame(0.1);
                worm.Skin.WexaAnimRender.Complete(Once, "idle_spitout");
            }
            // All three cases must end alike: the player is free, opaque and visible where it
            // joined, and both worm and animation are gone. The next round starts from this state.
            Assert.Equal((false, 1, true), (player.IsLocked(), player.Skin.WexaAnimRender.ModelColor.A, player.Skin.Show));
            Assert.Equal(0, player.Skin.WexaAnimRender.Object.Layer);
            Assert.Equal((null, new Vector3(30, 0, 5)), (player.Owner, player.Skin.SkinObj!.Transform.Position));
            Assert.False(module.IsAnimRunning(LOCAL_ANIM.SWITCH_SCENE));
            Assert.Null(UnitStage.Units.GetUnitByObjId(LocalAnimatorModule.WormModel_ID));
        }
    });

    /// <summary>The player can be sent elsewhere during the journey.</summary>
    [Fact]
    public void AbandonedJourney_LeavesNothingBehind() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var module = GameApp.Instance.LocalAnimatorModule;
        module.Go(LOCAL_ANIM.SWITCH_SCENE);
        Headless.Frame(0.1);
        var worm = UnitStage.Units.GetUnitByObjId(LocalAnimatorModule.WormModel_ID)!.Skin!;
        worm.WexaAnimRender!.Complete!(false, "catch");
        // Keeps the root object itself, so that Rumble can still find the sound after ClearAll
        // without asking the worm's skin.
        var shown = worm.PrefabRootObj;
        SoundInf Rumble() => SoundManager.Instance.GetEventInstanceDic(shown)!.Values.SelectMany(static sounds => sounds).Single();
        Headless.Frame(0.03);
        // The sound must really be playing before ClearAll. Otherwise the state checked at the end
        // would not show that ClearAll stopped it.
        Headless.Until(() =>
        {
            Speakers.Update();
            return Rumble().State() == PlaybackState.Playing;
        });
        module.ClearAll();
        Assert.Equal((true, false), (UnitStage.Units.Self!.Skin!.Show, UnitStage.Units.Self.IsLocked()));
        Assert.Equal(PlaybackState.Stopping, Rumble().State());
    });

    /// <summary>For example, while the level changes.</summary>
    [Fact]
    public void Scripts_CanShowTheCapturedWorldInAWindow() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The loader still refers to the texture when it is unloaded. The check runs inside the
        // script, so the test relies on Run to report a Lua error.
        LuaInstance.luaEnv.Run("""
            local captured = CS.GameApp.Instance.LocalAnimatorModule:CaptureMainCameraFullScreen()
            CS.GLoader().Texture = captured
            captured:Unload()
            assert(not captured.Native)
            """);
    });

    /// <summary>
    /// Replaces the module's factory for SWITCH_SCENE, so that Go starts this very instance and the
    /// caller can read its calls.
    /// </summary>
    static TestAnimation Go(LocalAnimatorModule module)
    {
        var animation = new TestAnimation();
        module.Kinds[LOCAL_ANIM.SWITCH_SCENE] = () => animation;
        module.Go(LOCAL_ANIM.SWITCH_SCENE);
        return animation;
    }

    /// <summary>
    /// Records calls in order instead of acting on them, so one joined string checks both what
    /// happened and when.
    /// </summary>
    sealed class TestAnimation : LocalAnimtorBase
    {
        public List<string> Calls { get; } = [];

        public override LOCAL_ANIM CURRENT_ANIM_TYPE => LOCAL_ANIM.SWITCH_SCENE;

        public override void Start()
        {
            Reset();
            CurrentTimeline =
            [
                new AnimTask(WORM_ACTION_NAME.CATCH, 0.05f), new AnimTask(WORM_ACTION_NAME.HIDE, 0.35f, sound_loop: true),
                new AnimTask(WORM_ACTION_NAME.POP, 0.4f),
            ];
            Enable = true;
            Calls.Add("start");
        }

        public override void ReceiveCommand(COMMAND_ANIM command) => Calls.Add(command.ToString());

        public override void PlayActionSound(WORM_ACTION_NAME action, bool loop) => Calls.Add(loop ? "loop" : "sound");

        public override void ExecuteAction(WORM_ACTION_NAME action) => Calls.Add(action.ToString());

        public override void Destory() => Calls.Add("destroyed");
    }
}
