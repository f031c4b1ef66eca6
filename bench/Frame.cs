using System.Numerics;
using Engine;
using Engine.Display;
using Play.Scenes;

namespace Bench;

/// <summary>Complete frames of the game.</summary>
static class Frame
{
    /// <summary>
    /// Shared by several budgets, because the client can't start twice in a process. The budget "crowd:" has its own process.
    /// </summary>
    static readonly Lazy<CrowdedFrame> crowd = new(() => new CrowdedFrame(new Crowd()));

    public static readonly Budget[] Budgets =
    [
        new("frame: nothing happening, allocated", 0, "B", () =>
        {
            Screen.Open(SdlWindow.OpenOffscreen(640, 360));
            Screen.TargetFrameRate = 0;
            return Budget.Bytes(GameLoop.Step);
        }),
        new("frame: 300 units on the map", "ms", () => Budget.Milliseconds(crowd.Value.Step, runs: 121)),
        new("frame: 300 units on the map, allocated", 0, "B", () => Budget.Bytes(crowd.Value.Step, runs: 121)),
        new("frame: 300 units on the map, draw calls", 60, "", () => Screen.Gpu.DrawCalls), // In the last frame.
        new("frame: 300 units on the map, 60 of them fight", "ms", () =>
        {
            crowd.Value.Fighters = 60;
            double milliseconds = Budget.Milliseconds(crowd.Value.Step, runs: 241);
            crowd.Value.Fighters = 0;
            return milliseconds;
        }),
        new("frame: moving to an unpainted part of the map", "ms", () =>
        {
            double milliseconds = Budget.Milliseconds(crowd.Value.MoveView);
            crowd.Value.Close();
            return milliseconds;
        }),
        new("crowd: 3,000 units on the map", "ms", () =>
        {
            var many = new CrowdedFrame(new Crowd { Columns = 60, Rows = 50, Gap = 0.4f });
            double milliseconds = Budget.Milliseconds(many.Step, runs: 241);
            many.Close();
            return milliseconds;
        }),
    ];

    /// <summary>Steps the game by 1/60 second per frame, however long the frame really takes.</summary>
    sealed class CrowdedFrame
    {
        readonly ManualTime time = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));
        readonly Crowd scene;
        int moves;

        public CrowdedFrame(Crowd scene)
        {
            this.scene = scene;
            Screen.Open(SdlWindow.OpenOffscreen(1280, 720));
            Screen.TargetFrameRate = 0;
            Clock.Source = time;
            scene.Open();
        }

        public int Fighters { set => scene.Fighters = value; }

        public void Step()
        {
            time.Advance(1.0 / 60);
            GameLoop.Step();
        }

        /// <summary>Runs a frame after moving the view to another part of the map.</summary>
        public void MoveView()
        {
            const int side = 12;
            const int distance = 32;
            moves++;
            scene.Center = new Vector3(moves % side - side / 2, 0, moves / side - side / 2) * distance;
            Step();
        }

        public void Close()
        {
            scene.Close();
            Screen.Close();
            Clock.Source = new SystemTime();
        }
    }
}
