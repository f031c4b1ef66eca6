/*
 * Records a short session against one LocalWorld, then replays it against a second and expects the
 * same GKATSystem.Describe() text. The recording half must run first, because it supplies both the
 * recording and the expected end state. The lambdas are static and can't capture locals, so the
 * paths, service address and end state travel through AppContext data.
 */
using Engine;
using Engine.Display;
using Game;
using Game.Tests;
using Servers;

namespace Play.Tests;

/// <summary>Recorded sessions can be played back.</summary>
public sealed class SessionTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Replay_EndsWhereTheSessionEnded()
    {
        AppContext.SetData("recording", Path.Combine(folder, "recording"));
        using (var world = new LocalWorld(Path.Combine(folder, "recorded")))
        {
            AppContext.SetData("service", world.Login.Url);
            FreshClient.Run(static () =>
            {
                Prepare(hurried: false);
                using var player = GameDriver.SignUp();
                player.CreateCharacter("hat");
                float start = GameDriver.Position.X;
                // Walks until X has grown by more than 3: from 10, the key is held until X passes
                // 13.
                player.HoldUntil(Key.D, () => GameDriver.Position.X > start + 3);
                player.Click("menu");
                GameDriver.AwaitVisible("stay");
                AppContext.SetData("end", GKATSystem.Describe());
                GKATManager.Instance.WriteRecording();
                File.Move(GKATManager.Instance.CurrentFile, (string)AppContext.GetData("recording")!);
            });
        }

        // These servers have no accounts, and a replay doesn't need their messages.
        using (var world = new LocalWorld(Path.Combine(folder, "silent")))
        {
            AppContext.SetData("service", world.Login.Url);
            FreshClient.Run(static () =>
            {
                string copy = Path.Combine(GKATManager.Folder, "AutoTest");
                Directory.CreateDirectory(GKATManager.Folder);
                File.Copy((string)AppContext.GetData("recording")!, copy);
                GKATManager.Instance.Choose([copy], SimulateMode.Once);
                Prepare(hurried: true);
                using var replay = new GameDriver((string)AppContext.GetData("service")!);
                // The test sends no input here; it waits for the replay to stop the game loop
                // before comparing states.
                GameDriver.Until(static () => !GameLoop.Running);
                Assert.Equal(AppContext.GetData("end"), GKATSystem.Describe());
                Assert.False(GKATManager.TakeNextRun());
            });
        }
    }

    static void Prepare(bool hurried)
    {
        var manager = GKATManager.Instance;
        manager.Init();
        // UtcStart is read after Init, and the replay calls Choose before both, so keep this
        // order.
        Clock.Source = new FrameClock(manager.UtcStart, hurried);
        manager.InputHandler = input => ((ScriptedWindow)Screen.Window).Enqueue(input);
        GKATSystem.Open();
    }
}
