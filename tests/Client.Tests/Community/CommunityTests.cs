/*
 * Opens the panel through SDKManager in a fresh client, steps the game by hand, and checks the
 * picture, the clean-up and the logged errors. Prepare has to finish first, because Init completes
 * some frames after it returns. Then user data is set, and Show reports whether the panel opened.
 */
using Engine;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Engine.Tests;
using Engine.Text;

namespace Game.Tests;

/// <summary>The community panel of the sample world, over an empty game.</summary>
public sealed class CommunityTests
{
    [Fact]
    public void SamplePanel_ShowsItsContentAndCloses() => FreshClient.Run(static () => PictureCheck.Offscreen(1280, 720, static () =>
    {
        var panel = Prepare();
        // Three of the five keys in Wren are missing here, so Show returns false and logs one
        // error.
        panel.SetUserData(new() { ["openid"] = "1", ["name"] = "Wren" });
        Assert.False(panel.Show());
        Assert.Equal("[ZorvathSDK] UserData ERROR", Assert.Single(Headless.Errors));

        panel.SetUserData(Wren);
        // Counted before the panel opens, so that the same number is expected once it has closed.
        // The second Show returns false because the panel is already open.
        int before = World.Objects.Count;
        Assert.True(panel.Show());
        Assert.False(panel.Show());
        Headless.StepUntil(() => World.Objects.All(
            static part => part.Get<Image>() is not { Texture: null } && part.Get<EmojText>() is not { text: "" }));

        // The opening animation takes less than 30 frames.
        PictureCheck.Compare(PictureCheck.TakePicture(frames: 30), "community");

        // Click the last button, which closes the panel.
        var window = (ScriptedWindow)Screen.Window;
        window.Enqueue(new InputEvent(InputKind.PointerDown, 930, 620, 1, 1));
        window.Enqueue(new InputEvent(InputKind.PointerUp, 930, 620, 1, 1));
        // Closing is recognised by the panel's Lua memory falling to 0. The objects are counted
        // one step later, to give their removal a frame to take effect.
        Headless.StepUntil(() => panel.GetLuaMemory() == 0);
        GameLoop.Step();
        Assert.Equal(before, World.Objects.Count);
        Assert.Empty(Headless.Errors);
    }));

    [Fact]
    public void ClosedPanel_FreesItsObjectsAndMemory() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        var panel = Prepare();
        panel.SetUserData(Wren);
        var game = LuaInstance.luaEnv;
        int objects = World.Objects.Count;
        long usedMemory = 0;
        // The first 5 rounds fill the caches and the other 50 are measured. With a limit of 4 MiB,
        // a leak of about 84 kB per round fails the test. Memory may also shrink, so the range has
        // no real lower bound.
        for (int round = 1; round <= 55; round++)
        {
            panel.Show();
            Headless.StepUntil(() => World.Objects.All(static part => part.Get<EmojText>() is not { text: "" }));
            // The panel's functions must not show up among the globals of the game's own Lua
            // environment.
            Assert.Null(game.Globals["ZorvathSDKShow"]);
            panel.Close();
            GameLoop.Step();
            Assert.Equal(objects, World.Objects.Count);

            // All caches are filled by now.
            if (round == 5)
                usedMemory = GC.GetTotalMemory(forceFullCollection: true);
        }

        // One or two images may still be loading.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - usedMemory, long.MinValue, 4 << 20);
        Assert.Empty(Headless.Errors);
    }));

    [Fact]
    public void FailedImageDownload_LogsNoToken() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        bool done = false;
        // The connection fails, so the callback gets null. The logged address must stop before the
        // question mark, which keeps the query out of the log.
        HttpHelper.GetTexture(
            SDKManager.Instance, "http://127.0.0.1:1/wren.png?token=secret", picture => done = picture == null, "png");
        Headless.Until(() => done);
        Assert.StartsWith("Request Error: http://127.0.0.1:1/wren.png , ", Assert.Single(Headless.Errors));
    });

    static Dictionary<string, string> Wren =>
        new() { ["openid"] = "1", ["name"] = "Wren", ["gameToken"] = "", ["portrait"] = "", ["channelID"] = "" };

    /// <summary>Waits until the panel can be opened.</summary>
    static SDKManager Prepare()
    {
        Fonts.Default = "Averia Serif GWF";
        Headless.Prepare();
        var panel = SDKManager.Instance;
        bool done = false;
        panel.Init(new() { ["lang"] = "en" }, _ => done = true);
        Assert.False(panel.IsReady());
        Headless.StepUntil(() => done);
        return panel;
    }
}
