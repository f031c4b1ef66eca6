/*
 * Checks what is shown behind modal windows and popups. The first test opens and closes a window
 * by script and watches the culling mask of the world's camera; Home serves as a level that needs
 * no loading. The second follows a blur image from PopupBlurHelper through use, return, reuse and
 * destruction.
 */
using System.Collections;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game.Tests;

/// <summary>The background of modal windows and popups.</summary>
public sealed class BlurTests
{
    [Fact]
    public void WorldAtHome_IsAStillImageBehindModalWindows() => FreshClient.Run(static () =>
    {
        // Bits 0 and 2, an unusual mask, so that restoring it can't be confused with setting a
        // default.
        const int visibleLayers = 5;
        Headless.Start(new GameApp { NewLevel = _ => new Home() });
        GameApp.Instance.EnterLevel(LevelTypeE.home, completeCB: null);
        Headless.Until(() => GameApp.Instance.BInLevel);
        var world = new SceneObject("Main Camera").Add<Camera>();
        world.CullingMask = visibleLayers;
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('SettingWnd', true)");
        GameLoop.Step();
        Assert.Equal(0, world.CullingMask);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('SettingWnd', true)");
        Assert.Equal(visibleLayers, world.CullingMask);
    });

    [Fact]
    public void ReturnedBlurImage_IsUsedAgain() => FreshClient.Run(static () =>
    {
        Headless.Start();
        new SceneObject("Main Camera").Add<Camera>();
        var helper = new SceneObject("popups").Add<PopupBlurHelper>();
        GameLoop.Step();
        var image = helper.GetOne();
        GRoot.Instance.AddChild(image);
        Assert.Equal((Screen.Width / 8, Screen.Height / 8), (image.Texture!.Native!.Width, image.Texture.Native.Height));
        // The first image is still in use, so a second request must not hand it out again.
        Assert.NotSame(image, helper.GetOne());
        Assert.True(helper.ReturnOne(image));
        Assert.Null(image.Parent);
        // Kept in a variable so that the texture can still be examined after its image is
        // disposed.
        var picture = image.Texture.Native;
        Assert.Same(image, helper.GetOne());
        Assert.Same(picture, image.Texture.Native);

        helper.ReturnOne(image);
        // The helper owns returned images, and destroying it must free their textures too.
        helper.Destroy();
        Assert.True(image.Disposed);
        Assert.False(picture.Alive);
    });

    /// <summary>
    /// Reports itself as loaded, and both coroutines end at once, so entering the level needs no
    /// scene.
    /// </summary>
    sealed class Home : LevelUnitManager, ILevelManager
    {
        public bool LevelLoadCompleted => true;

        public LevelTypeE LevelType => LevelTypeE.home;

        public float CameraTargetRotation => 0;

        public IEnumerator LoadLevel()
        {
            yield break;
        }

        public IEnumerator LoadSceneComplete()
        {
            yield break;
        }

        public void DestroyLevel() { }
    }
}
