/*
 * Checks how animated objects are created from names, attached to a unit's symbols, drawn as
 * cached portraits and driven by auto-play data. The tests of units and portraits call
 * UnitStage.Start first; the file test fills AssetFolders instead, and the test of facing needs no
 * client at all. Results are read mainly from the JAnimRender of the objects, and where failures
 * matter also from Headless.Errors.
 */
using System.Numerics;
using Engine;

namespace Game.Tests;

/// <summary>Animated objects without a unit.</summary>
public sealed class AnimationManagerTests
{
    static AnimationManager Animations => AnimationManager.Instance;

    [Fact]
    public void AttachingAnAnimationAgain_MovesItToTheNewSymbol() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new() { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        var model = unit.Skin!.PrefabRootObj!.Transform;
        Animations.AttachPlayerSymbol(9, "barleytail", "head", Vector3.Zero);
        // The attached object hangs two levels below the model: a holder named after the build
        // carries the symbol to follow, and its child "prefabRoot" carries the renderer.
        var shown = model.Find("barleytail")!.Find("prefabRoot")!.Object;
        Assert.Equal(("barleytail", true), (shown.Get<JAnimRender>()!.BuildName, shown.Get<JAnimRender>()!.PlayLoop));
        // The same name with another symbol must only retarget the holder. Its Symbols change from
        // "head" to "body", while the single child stays the very same object.
        Animations.AttachPlayerSymbol(9, "barleytail", "body", Vector3.UnitY);
        Assert.Equal("body", model.Find("barleytail")!.Object.Get<JAnimRenderAttachSymbols>()!.Symbols);
        Assert.Same(shown, Assert.Single(model.Find("barleytail")!.Children).Object);

        Animations.RemovePlayerSymbols(9, "barleytail");
        Assert.False(shown.Alive);

        // Nothing is attached to ghosts.
        unit.Data!.Prop[Tovrin.ValueType.PropGhostFlag] = 1;
        // The earlier attachment is already removed, so finding no holder afterwards shows that
        // this call added nothing.
        Animations.AttachPlayerSymbol(9, "barleytail", "head", Vector3.Zero);
        Assert.Null(model.Find("barleytail"));
    });

    [Fact]
    public void AnimatedObject_UsesTheAssetsOfItsTableRow() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // No frame runs before the assertions, so the assets must be loaded synchronously. The
        // name is that of a table row, which leads to the build and bank "player", and it is kept
        // as the first entry of the asset list.
        var pedlar = Animations.GetJAnimGoByBuild("pedlar", bLoadAsync: false, bIsUI: true).Get<JAnimRender>()!;
        Assert.Equal(("player", "player", "idle_loop"), (pedlar.BuildName, pedlar.BankName, pedlar.AnimName));
        Assert.Equal(["pedlar", "player", "player_tunic", "player_tousled"], pedlar.AssetList);
        var hare = Animations.GetUIJAnimGoByBuild("dockhare", bLoadAsync: false, bIsUI: true, isModelColorBlack: true);
        Assert.Equal(Engine.Graphics.Color.Black, hare.Get<JAnimRender>()!.ModelColor);

        Animations.AttachUISymbols(hare, null, "barleytail", "head", Vector3.Zero);
        Animations.AttachEffect(hare, "fx_ball", "body", Vector3.Zero);
        // Removal goes by symbol, not by the name of what is attached: "body" takes away "fx_ball"
        // and leaves "barleytail" on "head".
        Animations.RemoveAttachSymbol(hare, "body");
        Assert.Equal("barleytail", Assert.Single(hare.Transform.Children).Object.Name);
        Animations.RemoveUISymbols(hare);
        Assert.Empty(hare.Transform.Children);

        Animations.ResetJAnimByAsset(hare.Get<JAnimRender>(), "mossback", bLoadAsync: false, bIsUI: true);
        Assert.Equal(["mossback"], hare.Get<JAnimRender>()!.AssetList);
        Assert.Equal("eat", Animations.GetGoByPrefab("dockhare", "eat").Get<JAnimRender>()!.AnimName);
    });

    [Fact]
    public void CachedPortrait_IsOnlyRedrawnIfDamaged() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        string key = new UtilFunc.AvatarInfo(1).ToIcon();
        byte[] first = Portrait();
        // This relies on the first portrait having stored its text under the prefix and key.
        string cached = Preferences.GetText("RoleIcon_" + key);
        Assert.Equal(first, Portrait());
        Render3DImg.SaveRoleIcon(key, "!" + cached); // No longer valid Base64.
        // The damaged entry must lead to the same pixels again, and the drawing must also restore
        // the stored text.
        Assert.Equal(first, Portrait());
        Assert.Equal(cached, Preferences.GetText("RoleIcon_" + key));

        // The pixels are set inside the callback, so this depends on the callback running before
        // GetRoleIconByKey returns.
        byte[] Portrait()
        {
            byte[] pixels = [];
            Render3DImg.GetRoleIconByKey(key, picture =>
            {
                Assert.Equal((128, 128), (picture.Width, picture.Height));
                pixels = Engine.Graphics.Picture.Read(Engine.Display.Screen.Gpu, picture, new(0, 0, 128, 128)).Pixels;
            });
            return pixels;
        }
    });

    [Fact]
    public void AutoPlay_FollowsItsStatesAndActions() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new() { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        UnitStage.Show(unit);
        var model = unit.Skin!.WexaAnimRender!;
        // The next state is chosen by weight: 0 is never chosen.
        unit.Component!.AddComponent<AutoPlayBehaviour>().Init(new(startState: "rest",
        [
            new("rest", [new("hurt", minLoopTime: 0, maxLoopTime: 0, stopBeforeComplete: false)], [new("never", 0), new("busy", 3)]),
            new("busy", [new("run_loop", minLoopTime: 2, maxLoopTime: 2, stopBeforeComplete: true)], nextStates: []),
        ]));
        var played = new List<string>();
        // 150 frames of 1/30 second make five seconds. A name is recorded only when it differs
        // from the previous one, so the list shows the order of animations and not their length.
        for (int i = 0; i < 150; i++)
        {
            Headless.Frame(1 / 30.0);
            if (played.Count == 0 || played[^1] != model.AnimName)
                played.Add(model.AnimName);
        }
        Assert.Equal(["hurt", "run_loop"], played);
        // "busy" has no next states, so its animation goes on looping after its two loops.
        Assert.True(model.PlayLoop);

        // The state "gone", which should follow, doesn't exist.
        unit.Component.GetComponent<AutoPlayBehaviour>()!.Init(new(startState: "rest",
            [new("rest", [new("hurt", minLoopTime: 0, maxLoopTime: 0, stopBeforeComplete: true)], [new("gone", 1)])]));
        for (int i = 0; i < 30; i++)
            Headless.Frame(1 / 30.0);
        Assert.Equal("hurt", model.AnimName);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>
    /// The first argument is the unit's position and the second its target. At x = 5 the origin
    /// lies towards negative x, hence left; at z = 5 it lies towards negative z, hence down.
    /// </summary>
    [Theory]
    [InlineData(5, 0, ActorFaceEnum.FACING_LEFT)]
    [InlineData(-5, 0, ActorFaceEnum.FACING_RIGHT)]
    [InlineData(0, 5, ActorFaceEnum.FACING_DOWN)]
    [InlineData(0, -5, ActorFaceEnum.FACING_UP)]
    public void AutoPlay_FacesTheOriginOfTheWorld(float x, float z, ActorFaceEnum face) =>
        Assert.Equal(face, AutoPlayBehaviour.LookAt(new Vector3(x, 0, z), Vector3.Zero));

    [Fact]
    public void AutoPlayFile_IsLoadedByName() => FreshClient.Run(static () =>
    {
        const string folder = "play:autoplaydata/1000/config/";
        AssetFolders.Start(
            (folder + "mill.asset", """
                { "startState": "turns", "states": [ { "stateName": "turns", "nextStates": [], "actions": [
                    { "animName": "turn", "minLoopTime": 1, "maxLoopTime": 2, "stopBeforeComplete": false } ] } ] }
                """),
            (folder + "torn.asset", """{ "startState": "turns" }"""));
        // "Mill" finds "mill.asset", so the case of the name doesn't matter here.
        Assert.Equal("turn", AutoPlayManager.Instance.GetData("Mill")!.states[0].actions[0].animName);
        Assert.Null(AutoPlayManager.Instance.GetData("missing"));
        // A missing file is no error. This is checked before "torn" is read, whose lack of states
        // must be reported exactly once.
        Assert.Empty(Headless.Errors);
        Assert.Null(AutoPlayManager.Instance.GetData("torn"));
        Assert.Contains("torn.asset", Assert.Single(Headless.Errors));
    });
}
