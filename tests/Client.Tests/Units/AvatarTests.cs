/*
 * Dresses, colours, animates and copies player avatars, then checks the state of their renderers,
 * on units in the world, on loose figures and in windows. Functions called without a class name
 * come from UtilFunc through the static using, apart from local ones; scripts reach the same class
 * as CS.UtilFunc. Most tests call UnitStage.Start before anything else, while the test of hats
 * enters a PopulatedValley. Where an effect needs time, the test advances it with Headless.Frame.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;
using static Game.UtilFunc;

namespace Game.Tests;

/// <summary>The appearance of players, in the world and in windows.</summary>
public sealed class AvatarTests
{
    [Fact]
    public void Avatar_SurvivesTheConversionToText() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var role = new Role_Base_Info { ModId = 1 };
        foreach (int part in new[] { 12, 13, 61 })
            role.Avatarstate.Add(new AvatarState { State = true, SkinId = part });
        role.Avatarcolor.Add(new AvatarColor { Part = 1, R = 51, G = 102, B = 255 });
        // Parts are listed by type: 12 under 1 and 61 under 6. Part 13 is also of type 1, and the
        // one added first stays.
        var chosen = new AvatarInfo(role);
        // Parts 12 and 13 are hairstyles, and players can only have one.
        Assert.Equal([(1, 12), (6, 61)], chosen.Avatar.Select(static worn => (worn.Key, worn.Value)));

        // The text has no part of type 7, so the role's default, 71, is used.
        var read = AvatarInfo.Parse(chosen.ToIcon());
        Assert.Equal((1, 12, 61, 71), (read.ModId, read.Avatar[1], read.Avatar[6], read.Avatar[7]));
        // Colours arrive as bytes and are kept as fractions of 255: 51 / 255 = 0.2, 102 / 255 =
        // 0.4 and 255 / 255 = 1.
        Assert.Equal(new Color(0.2f, 0.4f, 1), read.AvatarColor[1]);

        // The text comes from other players and can be invalid.
        string usual = new AvatarInfo(1).ToIcon();
        // Parse must not throw on these, but fall back to the usual avatar of role 1. Comparing
        // the text forms compares the avatars as a whole.
        Assert.All(["", "icon://?", "icon://YwAA"], wrong => Assert.Equal(usual, AvatarInfo.Parse(wrong).ToIcon()));
    });

    [Fact]
    public void AvatarInWindow_IsDressedWithoutAUnit() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var renderer = new SceneObject("figure").Add<JAnimRender>();
        // This is set before the build and bank, because the test runs no frames in which a
        // delayed load could finish.
        renderer.BLoadAsync = false;
        renderer.SetBuild("player");
        renderer.SetBank("player");
        var info = new AvatarInfo(1) { Avatar = { [6] = 63 } };
        ChangeRoleAvatar(renderer, info);
        // Part 0 means that nothing of this type is worn. Dressing the same renderer again must
        // drop the override build of part 63 and not add the others twice, which leaves exactly
        // the three builds below.
        info.Avatar[6] = 0;
        ChangeRoleAvatar(renderer, info);
        Assert.Equal(["player_nude", "player_tousled", "player_tunic"], renderer.OverrideBuild);
        Assert.Contains("hair", renderer.OverSymbolsColor.Keys);
        Assert.NotEmpty(renderer.AnimName);
    });

    /// <summary>Otherwise, the stalk of an acorn cap would stick out of a straw hat.</summary>
    [Fact]
    public void WornHat_ReplacesTheChosenOne() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(default, """ "belongings": { "worn": [{ "kind": "strawhat", "place": 3 }] } """);
        // Part 61 is the acorn cap. It is chosen before the player enters, so that the chosen cap
        // and the worn straw hat compete from the start.
        valley.Realm.Players.RolesOf("ann")[0].Card.Avatarstate.Add(new AvatarState { State = true, SkinId = 61 });
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        var portrait = (GGraph)window.GetChild("portrait.face.figure")!;
        // The rule must hold for the unit in the world and for the portrait in the main window,
        // which have separate renderers.
        foreach (var figure in new[] { GameApp.Instance.UnitManager.Self!.Skin!.PrefabRootObj!, portrait.Wrapper!.Shown! })
        {
            var renderer = figure.Get<JAnimRender>()!;
            // Waiting for the replaced "hat" symbol gives the next check its meaning: a figure
            // that isn't dressed yet would lack the acorn cap as well.
            Headless.Until(() => renderer.SymbolsOveridesList.Exists(static entry => entry.mOldSymbols == "hat"));
            Assert.DoesNotContain("player_acorn", renderer.OverrideBuild);
        }
    });

    [Fact]
    public void NewAnimation_IsVisibleImmediately() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var figure = new SceneObject("figure");
        CreateJAnirender(figure, "things", "things");
        PlayAni(figure, "campfire-burning_loop", isLoop: true);
        var renderer = figure.Get<JAnimRender>()!;
        // The box is taken before any frame has run. Frame(0) then redraws without advancing the
        // animation, so an equal box shows that PlayAni had already prepared the first picture.
        var shown = renderer.mBoundBox;
        renderer.Invalidate();
        Headless.Frame(0);
        Assert.Equal(renderer.mBoundBox, shown);

        CreateJAnirender(figure, "player", "player");
        PlayAni(figure, "idle_loop", isLoop: true);
        var front = renderer.MeshColorIndex;
        renderer.UpdateFace((int)ActorFaceEnum.FACING_UP);
        // The update is called directly instead of waiting for a frame. Another face needs other
        // mesh data, so the array must be a different object afterwards.
        renderer.DoUpdate();
        Assert.NotSame(front, renderer.MeshColorIndex);
        figure.DestroyNow();
    });

    [Fact]
    public void AnimationList_PlaysInOrderAndLoopsTheLast() => FreshClient.Run(static () =>
    {
        // ChangeAvatarAnim takes the place in the queue as a plain number. The script test below
        // passes the same 2 to replace the queue.
        const int BeforeQueue = 0;
        const int AfterQueue = 1;
        const int InsteadOfQueue = 2;
        UnitStage.Start();
        var figure = new SceneObject("figure");
        CreateJAnirender(figure, "player", "player");
        var renderer = figure.Get<JAnimRender>()!;
        ChangeAvatarAnim(renderer, ["run_loop", "idle_loop"], InsteadOfQueue, flash: true);
        // Another animation follows, so the first one must not loop. The 100 frames below make
        // five seconds, enough for it to end and for the last one to start looping.
        Assert.Equal(("run_loop", false), (renderer.AnimName, renderer.PlayLoop));
        for (int i = 0; i < 100; i++)
            Headless.Frame(0.05);
        Assert.Equal(("idle_loop", true), (renderer.AnimName, renderer.PlayLoop));

        ChangeAvatarAnim(renderer, ["run_loop"], AfterQueue, flash: false);
        // The finished "run_loop" has left the queue, but "idle_loop" is still playing and stays
        // at its head. The new entry therefore comes second.
        Assert.Equal(["idle_loop", "run_loop"], animListDic[renderer]);
        figure.DestroyNow();
        renderer = new SceneObject("another").Add<JAnimRender>();
        ChangeAvatarAnim(renderer, ["idle_up"], BeforeQueue, flash: true);
        // The suffix of "idle_up" is split off and becomes the face. This also shows that a
        // renderer without a queue is accepted.
        Assert.Equal(("idle", ActorFaceEnum.FACING_UP), (renderer.AnimName, renderer.PlayFace));
        // Two renderers have had queues, but the first was destroyed, so its entry must be gone.
        Assert.Single(animListDic);
    });

    [Fact]
    public void AnimatedEffect_FollowsTheUnitsSymbol() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new() { UserObjId = 8001, Prefab = "mossback", Prop = new() });
        // The effect is requested before the unit is shown and must still end up on its model.
        CreateJanimEffect(unit, "glimmer", "head");
        UnitStage.Show(unit);
        var holder = unit.Skin!.WexaAnimRender!.Transform.Find("head")!;
        var effect = Assert.Single(holder.Children).Object;
        Assert.Equal(2, effect.Transform.Children.Count);
        // The holder must have been moved to the height of the head; an untouched one would lie at
        // the model's origin.
        Assert.True(holder.LocalPosition.Y > 0.5f);
        GameApp.Instance.EffectManager!.RemoveUnitEffect(unit);
        Assert.False(effect.Alive);
    });

    /// <summary>Objects that are attached to the player aren't copied.</summary>
    [Fact]
    public void CopyOfThePlayer_HasTheSameMesh() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var player = UnitStage.Units.Self!;
        var figure = player.Skin!.WexaAnimRender!;
        CreateJAnirender(figure.Object, "player", "player");
        CreateJanimEffect(player, "glimmer", "hand");
        var copy = GetSenceRoleAvatar(null);
        // The first call gets no copy and the second gets the existing one. Updating it must not
        // add vertices or children, which the checks below would reveal.
        copy = GetSenceRoleAvatar(copy);
        for (int i = 0; i < 5; i++)
            Headless.Frame(0.05);
        Assert.Equal(MeshOf(figure.Object).VertexCount, MeshOf(copy).VertexCount);
        Assert.Empty(copy.Transform.Children);
        // The effect is missing from the copy because it wasn't copied, not because it was taken
        // from the player.
        Assert.Single(figure.Transform.Find("hand")!.Children);
        copy.DestroyNow();
        Assert.True(figure.Alive);

        static Mesh MeshOf(SceneObject shown) => shown.Get<MeshRenderer>()!.Mesh!;
    });

    [Fact]
    public void ObjectInWindow_IsInvisibleToWorldCameras() => FreshClient.Run(static () =>
    {
        var (figure, item, graph) = (new SceneObject("figure"), new SceneObject("thing"), new GGraph());
        graph.ShowSceneObject(figure);
        // The figure has to be shown first, because attaching needs the wrapper of the graph. The
        // item ends up under a holder that follows "hand" and must take over the figure's layer.
        UIAvatarAttachObj(item, figure, graph.Wrapper!, "hand", Vector3.Zero);
        Assert.Equal((Layers.UI, Layers.UI), (figure.Layer, item.Layer));
        // The shift binds more tightly than the "and", so this tests the single bit of the item's
        // layer in the mask of a new camera.
        Assert.Equal(0, new SceneObject("eye").GetOrAddComponent<Camera>().CullingMask & 1 << item.Layer);
        Assert.Equal("hand", item.Transform.Parent!.Object.GetOrAddComponent<JAnimRenderAttachSymbols>().Symbols);
    });

    [Fact]
    public void EndOfTheWalk_NotifiesRemainingListeners() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var received = new List<object?>();
        // One delegate is registered twice with different data. Removal must match both, so taking
        // away "first" leaves "second", and the two events give three entries in total.
        Action<GEvent> hear = e => received.Add(e.ListenerData);
        AddPerfromPathFindingComplete(hear, "first");
        AddPerfromPathFindingComplete(hear, "second");
        var walk = UnitStage.Units.Self!.Component!.GetComponent<PathfindingComponent>()!;
        walk.DispatchEvent(PathfindingComponent.Pathfinding_Complete);
        RemovePerfromPathFindingComplete(hear, "first");
        walk.DispatchEvent(PathfindingComponent.Pathfinding_Complete);
        Assert.Equal(["first", "second", "second"], received);
    });

    [Fact]
    public void RestartedSequence_SkipsTheFirstAnimation() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var figure = new SceneObject("figure");
        Start();
        PlaysAfter(0.2, "run_loop", loops: false);
        PlaysAfter(0.6, "idle_loop", loops: true);
        PlaysAfter(3.8, "run_loop", loops: false);
        // The sequence is restarted on the same figure after 0.2 + 0.6 + 3.8 = 4.6 seconds. The
        // first time, "run_loop" was still playing after 0.2 seconds; now "idle_loop" must already
        // have begun.
        Start();
        PlaysAfter(0.2, "idle_loop", loops: true);
        PlaysAfter(4, "run_loop", loops: false);

        // Semicolons separate the animations. Unlike in the lists of ChangeAvatarAnim, the one in
        // the middle loops for a while and the last one plays once.
        void Start() => CreateAniRender(figure, "player", "player", "run_loop;idle_loop;run_loop", ["hair"]);

        // The waits add up, since each call continues where the previous one stopped. A frame
        // lasts 0.05 seconds, so 0.2 seconds are 4 frames and 3.8 are 76.
        void PlaysAfter(double seconds, string name, bool loops)
        {
            for (int i = 0; i < seconds * 20; i++)
                Headless.Frame(0.05);
            var renderer = figure.Get<JAnimRender>()!;
            Assert.Equal((name, loops), (renderer.AnimName, renderer.PlayLoop));
        }
    });

    [Fact]
    public void AvatarInBackground_KeepsItsAnimation() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var figure = new SceneObject("figure");
        CreateJAnirender(figure, "player", "player");
        var renderer = figure.Get<JAnimRender>()!;
        renderer.Play("run_loop");
        renderer.AddOverrideBuild("background");
        ChangeBG_RoleAvatar(renderer, new AvatarInfo(1) { Avatar = { [6] = 0 } }, null);
        // The build that was added beforehand must survive in front of those of the avatar, and
        // the running animation must not be replaced either.
        Assert.Equal(["background", "player_nude", "player_tousled", "player_tunic"], renderer.OverrideBuild);
        Assert.Contains("beard", renderer.OverSymbolsColor.Keys);
        Assert.Equal("run_loop", renderer.AnimName);
    });

    /// <summary>The windows of scripts use these functions.</summary>
    [Fact]
    public void Scripts_CanDressAvatarsAndListenToWalks() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The table "home" and the function "hear" are global because later chunks use them again;
        // the locals end with this chunk. The three results are the first animation of the list,
        // the holder of the attached thing and the animation of the box.
        Assert.Equal(["run_loop", "hand", "opened_loop"], LuaInstance.luaEnv.Run("""
            local figure, box, thing = CS.SceneObject('figure'), CS.SceneObject('box'), CS.SceneObject('thing')
            local place = CS.GGraph()
            CS.UtilFunc.CreateJAnirender(figure, 'player', 'player')
            local renderer = figure:GetOrAddComponent(CS.JAnimRender)
            CS.UtilFunc.ChangeRoleAvatar(renderer, CS.UtilFunc.AvatarInfo(1))
            CS.UtilFunc.ChangeAvatarAnim(renderer, { 'run_loop', 'idle_loop' }, 2, true)
            place:ShowSceneObject(figure)
            CS.UtilFunc.UIAvatarAttachObj(thing, figure, place.Wrapper, 'hand', CS.Vector3(0, 0, 0))
            CS.UtilFunc.OpenBoxAni(box, 'opened_loop', true, 'gem')

            home = { walks = 0 }
            function hear(e) e.ListenerData.walks = e.ListenerData.walks + 1 end
            CS.UtilFunc.AddPerfromPathFindingComplete(hear, home)
            return renderer.AnimName, thing.Transform.Parent.Object.Name, box:Get(CS.JAnimRender).AnimName
            """));
        var walk = UnitStage.Units.Self!.Component!.GetComponent<PathfindingComponent>()!;
        walk.DispatchEvent(PathfindingComponent.Pathfinding_Complete);
        // The script passes the same function and table as before, and the client must recognise
        // them as the registered pair. Only the first of the two events is then counted.
        LuaInstance.luaEnv.Run("CS.UtilFunc.RemovePerfromPathFindingComplete(hear, home)");
        walk.DispatchEvent(PathfindingComponent.Pathfinding_Complete);
        // Lua integers arrive as long, hence 1L.
        Assert.Equal([1L], LuaInstance.luaEnv.Run("return home.walks"));
    });

    [Fact]
    public void SortedUnits_StartWithTheNearestAndEndWithNull() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var (near, far) = (UnitStage.Units.Self!, UnitStage.Create(new() { UserObjId = 8001, Prefab = "player", Prop = new() }));
        (near.SqrLengthWithHost, far.SqrLengthWithHost) = (1, 4);
        var units = GetUnitBaseList();
        // Null comes first here, as it would in the default order of .NET, so the sort has to move
        // it to the end explicitly.
        units.AddRange([null, far, near]);
        SoreUnitBaseByDistanceToPlayerSelf(units);
        Assert.Equal([near, far, null], units);
    });
}
