/*
 * Checks which animation and look a unit ends up with after server messages. Start creates one
 * unit with a fixed id and shows it, Play sends it an animation request, and Pass lets 0.05
 * seconds go by. Unit and Renderer look that unit up, so the helpers work only after Start and
 * while the unit exists. Results are read from the renderer, mostly through Current.
 */
using Engine.Graphics;
using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>Animations and appearance from server messages.</summary>
public sealed class UnitPlayTests
{
    const uint Id = 9;

    /// <summary>
    /// Looked up anew at each use, so it follows whichever unit has the id now. After a removal,
    /// tests have to ask the manager directly, as this would be null.
    /// </summary>
    static UnitBase Unit => UnitStage.Units.GetUnitByObjId(Id)!;

    static JAnimRender Renderer => Unit.Skin!.WexaAnimRender!;

    [Fact]
    public void QueuedAnimation_StartsAfterTheCurrentOne() => FreshClient.Run(static () =>
    {
        Start("dockhare");
        Play("eat_loop", loops: false);
        Play("run_loop", loops: true, waits: true);
        Assert.Equal(("eat_loop", false), Current());
        // Pass comes first in the condition, so a frame goes by before each look at the animation.
        Headless.Until(() => Pass() && Current() == ("run_loop", true));

        // The same animation doesn't restart.
        Pass();
        // Speeds are in hundredths: 200 makes the frame speed 2. The new speed applies although
        // the animation goes on.
        Play("run_loop", loops: true, speed: 200);
        Assert.Equal(2, Renderer.mFrameSpeed);
        Assert.Equal("run_loop", Unit.DefaultAnimation);

        // A playlist is ignored while a requested animation is playing.
        var playlist = new Server_AnimState_Update { ObjId = Id, Build = "dockhare", Bank = "dockhare", ScaleX = 1, ScaleY = 1 };
        // Of these four, only the last two are playable here: run_loop loops before the end of the
        // list, and dance doesn't exist.
        foreach (var (name, loops) in new[] { ("run_loop", true), ("dance", false), ("eat_loop", false), ("idle_loop", true) })
            playlist.Playlist.Add(new Tovrin.AnimState_Play { Animname = name, Isloop = loops });
        UnitStage.Units.OnServerAnimStateUpdate(playlist);
        Assert.Equal("run_loop", Renderer.AnimName);

        // A missing animation replaces the current one, and ends at once.
        Play("sing", loops: false);
        Assert.Empty(Unit.AnimationStateQueue);

        // A playlist skips missing animations, and loops that aren't at its end.
        UnitStage.Units.OnServerAnimStateUpdate(playlist);
        Assert.Equal(("eat_loop", false), Current());
        Headless.Until(() => Pass() && Current() == ("idle_loop", true));
    });

    /// <summary>Otherwise, players would glide. The server lets them stand after each action, even if they run.</summary>
    [Fact]
    public void RunningPlayer_KeepsRunningAfterAnAction() => FreshClient.Run(static () =>
    {
        Start("halvek");
        // The run starts either while the action is playing or before it. In both cases, the
        // queued idle_loop must give way to run_loop.
        foreach (bool startsDuringAction in new[] { true, false })
        {
            // Ends the run of the previous pass, which would otherwise make the next case start
            // with a running player.
            Move(MOVE_TYPE.STOP);
            if (!startsDuringAction)
                Move(MOVE_TYPE.NOARMAL);
            Play("hurt", loops: false);
            Play("idle_loop", loops: true, waits: true);
            Assert.Equal("hurt", Current().Name);
            if (startsDuringAction)
                Move(MOVE_TYPE.NOARMAL);
            // 1.5 seconds, enough for hurt to end and the next animation to begin.
            for (int i = 0; i < 30; i++)
                Pass();
            Assert.Equal(("run_loop", true), Current());
        }

        static void Move(int type) =>
            UnitStage.Receive(ServerMessageID.ServerPosSync, new Server_Pos_Sync { ObjId = Id, Speed = 100, Type = type });
    });

    [Fact]
    public void MissingAnimation_DoesNotBlockTheNextOne() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // Uses the ids of the player's own character, so this covers the unit that the player
        // controls.
        var player = UnitStage.Create(new Common_Creature
            { UserId = GameApp.Instance.GameData.Self.SelfUserId, UserObjId = UnitStage.PlayerId, Prefab = "halvek" });
        UnitStage.Show(player);
        player.ON_Server_AnimState_Play(new() { Animname = "sing" });
        // No frame passes between the two requests: the missing animation must not occupy the
        // queue even for a moment.
        player.ON_Server_AnimState_Play(new() { Animname = "death", Ispush = true });
        Assert.Equal("death", player.Skin!.WexaAnimRender!.AnimName);
    });

    /// <summary>The server can request an animation that has already ended, or only its last frame.</summary>
    [Fact]
    public void EndedAnimation_DoesNotBlockTheNextOne() => FreshClient.Run(static () =>
    {
        Start("dockhare");
        const int LastFrame = -100;
        // The cases are a request for the last frame, a start in the middle, and a plain start.
        // None of them loops.
        foreach (var (name, percent, speed) in new[] { ("eat_loop", 0, LastFrame), ("eat_loop", 50, 0), ("idle_loop", 0, 0) })
        {
            // The first request replaces the current animation; the second is queued after it has
            // ended. Each gets 60 frames, or 3 seconds.
            for (int i = 0; i < 2; i++)
            {
                UnitStage.Units.OnServerAnimStatePlay(new Server_AnimState_Play
                    { ObjId = Id, Animname = name, Percent = percent, Speed = speed, Ispush = i > 0 });
                for (int frame = 0; frame < 60; frame++)
                    Pass();
            }
            Play("run_loop", loops: true, waits: true);
            // A single frame has to be enough, because the ended animation no longer holds up the
            // queue.
            Pass();
            Assert.Equal((name, "run_loop"), (name, Renderer.AnimName));
        }
    });

    [Fact]
    public void NewAppearance_ReplacesThePreviousOne() => FreshClient.Run(static () =>
    {
        Start("halvek");
        // Adds a hat to the table under an unused look of the test's own, so that the avatar below
        // can refer to it by the id 999.
        DBManager.Getinstance().GetResavatarpartList().dictTable[999L] =
            new Resavatarpart { ID = 999, Recourse = "npc_qr53_hat", ChangeSkin = "\"ear\"" };
        var avatar = new Avatar { ModId = 1, Avatarcolor = { new AvatarColor { Part = 0, R = 255 } } };
        avatar.Avatarlist.Add(new AvatarSkin { Part = 6, Value = 999 });
        Unit.Skin!.SetAvatarProp(avatar);
        // The avatar alone changes nothing yet. Its hat is added when the appearance message
        // supplies the base build.
        Assert.Empty(Renderer.OverrideBuild);

        var look = new Server_AnimState_Update { ObjId = Id, Build = "player_nude", Hides = { "hat" }, Addcolor = { 50, 0, 0 } };
        Unit.ON_Server_AnimState_Update(look);
        Assert.Equal(["player_nude", "npc_qr53_hat"], Renderer.OverrideBuild);
        Assert.Equal(["ear", "headbase"], Renderer.OverSymbolsColor.Keys.Where(static symbol => symbol is "ear" or "headbase").Order());
        Assert.Equal(["hat"], Renderer.HideLayers);
        Assert.Equal("swap_hat", Unit.Skin.PrefabRootObj!.Transform.Find("qr53_hatsignal")!.Object.Get<JAnimRenderAttachSymbols>()!.Symbols);

        // An overridden symbol replaces the hat.
        look.Hides.Clear();
        // Replaces the symbol that the hat is attached to, so both the hat's build and its
        // attached object must go.
        look.Overridesymbol.Add(new AnimState_OverrideSymbol { S1 = "swap_hat", S2 = "crown", S3 = "top" });
        look.Addcolor.Add(100);
        look.Multcolor.Add([0, 0, 0, 50]);
        look.Changecolorduration = 1000;
        Unit.ON_Server_AnimState_Update(look);
        Assert.Equal(["player_nude"], Renderer.OverrideBuild);
        Assert.Equal((0, 1), (Renderer.HideLayers.Count, Renderer.SymbolsOveridesList.Count));
        Assert.Null(Unit.Skin.PrefabRootObj.Transform.Find("qr53_hatsignal"));
        // 21 frames make 1.05 seconds, just enough for the colour change to reach its target.
        // Colours are sent in percent: 50 becomes 0.5.
        for (int i = 0; i < 21; i++)
            Pass();
        Assert.Equal((new Color(0.5f, 0, 0), new Color(0, 0, 0, 0.5f)), (Renderer.AddColor, Renderer.ModelColor));
    });

    /// <summary>Units are replaced when the player's sanity is below a percentage of its maximum.</summary>
    [Fact]
    public void LowSanity_ReplacesUnits() => FreshClient.Run(static () =>
    {
        Start("dockhare");
        var usual = DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset["dockhare"].RawData;
        (usual.ReplaceSan, usual.ReplaceBuild) = (50, "gloombell");
        UnitStage.Units.Self!.Data!.Prop[ValueType.PropSanityMax] = 200;
        // Half of the maximum of 200 is 100. Exactly 100 isn't below the limit, 99 is, and an
        // unset value counts as normal.
        foreach (var (sanity, build) in new[] { (100, "dockhare"), (99, "gloombell"), (PropData.Unset, "dockhare") })
        {
            UnitStage.Units.PlayerSelfSan = sanity;
            Assert.Equal(build, Unit.Skin!.GetBuild("dockhare"));
        }
    });

    [Fact]
    public void DeadCharacters_FadeOut() => FreshClient.Run(static () =>
    {
        Start("dockhare", collides: Collision_Type.Characters);
        var disappearance = new Server_Creature_Disappear { ObjId = Id };
        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, disappearance);
        // One second is half of the fade. The 21 frames after it bring the total to 2.05 seconds,
        // and the unit is gone.
        for (int i = 0; i < 20; i++)
            Pass();
        Assert.Equal(0.5f, Renderer.DissolveFactor, 2);
        for (int i = 0; i < 21; i++)
            Pass();
        Assert.Null(UnitStage.Units.GetUnitByObjId(Id));

        // This creature is an exception, and disappears at once.
        UnitStage.Create(new Common_Creature { UserObjId = Id, Prefab = "mandrake_active", CollidesType = (int)Collision_Type.Characters });
        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, disappearance);
        // Checked without a frame in between, so a fade of any length would fail here.
        Assert.Null(UnitStage.Units.GetUnitByObjId(Id));
    });

    static (string Name, bool Loops) Current() => (Renderer.AnimName, Renderer.PlayLoop);

    /// <summary>
    /// Returns true so that it can be chained with a condition in Headless.Until.
    /// </summary>
    static bool Pass()
    {
        Headless.Frame(0.05);
        return true;
    }

    /// <summary>
    /// Without waits, the request replaces the current animation; with it, the request is queued.
    /// </summary>
    static void Play(string name, bool loops, bool waits = false, int speed = 0) => UnitStage.Units.OnServerAnimStatePlay(
        new Server_AnimState_Play { ObjId = Id, Animname = name, Isloop = loops, Ispush = waits, Speed = speed });

    static void Start(string prefab, Collision_Type collides = 0)
    {
        UnitStage.Start();
        UnitStage.Show(UnitStage.Create(new Common_Creature
            { UserObjId = Id, Prefab = prefab, CollidesType = (int)collides, Prop = new() { ObjId = Id } }));
    }
}
