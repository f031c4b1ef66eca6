using Engine;
using Engine.Display;
using Game;
using Play.Scenes;

namespace Bench;

/// <summary>The whole frame, as players feel it.</summary>
static class Frame
{
    /// <summary>Opened once, as the client starts only once in a process.</summary>
    static readonly Lazy<CrowdedFrame> crowd = new();

    public static readonly Budget[] Budgets =
    [
        new("frame: nothing happening, allocated", 0, "B", () =>
        {
            Screen.Open(SdlWindow.OpenOffscreen(640, 360));
            Screen.TargetFrameRate = 0;
            return Budget.Bytes(GameLoop.Step);
        }),
        new("frame: 300 units on the map", 4, "ms", () => Budget.Milliseconds(crowd.Value.Step, runs: 121)),
        new("frame: 300 units on the map, allocated", 0, "B", () =>
        {
            double bytes = Budget.Bytes(crowd.Value.Step, runs: 121);
            crowd.Value.Close();
            return bytes;
        }),
    ];

    /// <summary>Frames of 1/60 second, however fast they come.</summary>
    sealed class CrowdedFrame
    {
        readonly ManualTime time = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));
        readonly Crowd scene = new();

        public CrowdedFrame()
        {
            Screen.Open(SdlWindow.OpenOffscreen(1280, 720));
            Screen.TargetFrameRate = 0;
            Clock.Source = time;
            scene.Open();
            while (!GameApp.bInitialed || !GameApp.Instance.BInLevel || GameApp.isSyncLoading)
                Step();
        }

        public void Step()
        {
            time.Advance(1.0 / 60);
            GameLoop.Step();
        }

        public void Close()
        {
            scene.Close();
            Screen.Close();
            Clock.Source = new SystemTime();
        }
    }
}
