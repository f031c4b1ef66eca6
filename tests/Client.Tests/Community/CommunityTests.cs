using Engine;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Engine.Tests;
using Engine.Text;

namespace Game.Tests;

/// <summary>The panel that comes with the sample world, over an empty game.</summary>
public sealed class CommunityTests
{
    [Fact]
    public void ThePanelShowsPicturesSharesAndCloses() => FreshClient.Run(static () => PictureCheck.Offscreen(1280, 720, static () =>
    {
        var panel = Prepare();
        panel.SetUserData(new() { ["openid"] = "1", ["name"] = "Wren" });
        Assert.False(panel.Show());
        Assert.Equal("[ZorvathSDK] UserData ERROR", Assert.Single(Headless.Errors));

        panel.SetUserData(Wren);
        int before = World.Objects.Count;
        Assert.True(panel.Show());
        Assert.False(panel.Show());
        Step(() => World.Objects.All(static part => part.Get<Image>() is not { Texture: null } && part.Get<EmojText>() is not { text: "" }));

        // By then it has risen into its place.
        PictureCheck.Compare(PictureCheck.TakePicture(frames: 30), "community");

        // The board's last button, with the mouse.
        var window = (ScriptedWindow)Screen.Window;
        window.Enqueue(new InputEvent(InputKind.PointerDown, 930, 620, 1, 1));
        window.Enqueue(new InputEvent(InputKind.PointerUp, 930, 620, 1, 1));
        Step(() => panel.GetLuaMemory() == 0);
        GameLoop.Step();
        Assert.Equal(before, World.Objects.Count);
        Assert.Empty(Headless.Errors);
    }));

    [Fact]
    public void ThePanelLeavesNothingBehind() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        var panel = Prepare();
        panel.SetUserData(Wren);
        var game = LuaInstance.luaEnv;
        int objects = World.Objects.Count;
        long used = 0;
        for (int times = 1; times <= 55; times++)
        {
            panel.Show();
            Step(() => World.Objects.All(static part => part.Get<EmojText>() is not { text: "" }));
            Assert.Null(game.Globals["ZorvathSDKShow"]);
            panel.Close();
            GameLoop.Step();
            Assert.Equal(objects, World.Objects.Count);

            // By then all that is made once has been made.
            if (times == 5)
                used = GC.GetTotalMemory(forceFullCollection: true);
        }

        // A picture or two may still be on their way.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - used, long.MinValue, 4 << 20);
        Assert.Empty(Headless.Errors);
    }));

    [Fact]
    public void WhoAsksForAPictureIsNotLogged() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        bool told = false;
        HttpHelper.GetTexture(
            SDKManager.Instance, "http://127.0.0.1:1/wren.png?token=secret", picture => told = picture == null, "png");
        Headless.Until(() => told);
        Assert.StartsWith("Request Error: http://127.0.0.1:1/wren.png , ", Assert.Single(Headless.Errors));
    });

    static Dictionary<string, string> Wren =>
        new() { ["openid"] = "1", ["name"] = "Wren", ["gameToken"] = "", ["portrait"] = "", ["channelID"] = "" };

    /// <summary>The panel, ready to be opened.</summary>
    static SDKManager Prepare()
    {
        Fonts.Default = "Averia Serif GWF";
        Headless.Prepare();
        var panel = SDKManager.Instance;
        bool told = false;
        panel.Init(new() { ["lang"] = "en" }, _ => told = true);
        Assert.False(panel.IsReady());
        Step(() => told);
        return panel;
    }

    static void Step(Func<bool> until)
    {
        while (!until())
            GameLoop.Step();
    }
}
