using Engine;
using Engine.Display;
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
        Fonts.Default = "Averia Serif GWF";
        Headless.Prepare();
        OZRIAPI.InitSDK(new LocalAdapter(new LocalPlatform()));
        var panel = SDKManager.Instance;
        var configs = new Dictionary<string, string> { ["lang"] = "en" };
        bool told = false;
        panel.Init(configs, _ => told = true);
        Assert.False(panel.IsReady());
        Step(() => told);

        panel.SetUserData(new() { ["openid"] = "1", ["name"] = "Wren" });
        Assert.False(panel.Show());
        Assert.Equal("[ZorvathSDK] UserData ERROR", Assert.Single(Headless.Errors));

        panel.SetUserData(new() { ["openid"] = "1", ["name"] = "Wren", ["gameToken"] = "", ["portrait"] = "", ["channelID"] = "" });
        int before = World.Objects.Count;
        Assert.True(panel.Show());
        Assert.False(panel.Show());
        Step(() => World.Find("SDKManager/Board") != null);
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

    static void Step(Func<bool> until)
    {
        while (!until())
            GameLoop.Step();
    }
}
