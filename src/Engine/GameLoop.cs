using Engine.Audio;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine;

/// <summary>Defines the order of everything that happens in a frame.</summary>
public static class GameLoop
{
    static readonly int secondsId = ShaderValue.Id("_Seconds");

    /// <summary>
    /// The frame rate while the window is minimized. The game then only has to process messages from servers.
    /// </summary>
    const int MinimizedFrameRate = 10;

    /// <summary>
    /// The pause after each frame while something loads, in seconds. It leaves processor time to the loading threads. It also ensures
    /// that no two frames have the same time, because recordings identify frames by their time.
    /// </summary>
    const double LoadingPause = 0.0015;

    static double nextFrame;

    /// <summary>False after the player has closed the window, or after <see cref="Quit"/>.</summary>
    public static bool Running { get; private set; } = true;

    /// <summary>Raised after the scene was drawn and before the UI, for additional draw passes.</summary>
    public static event Action? Drawing;

    /// <summary>
    /// Returns true while the player waits for something to load. Most frames are then not drawn, to speed up loading.
    /// </summary>
    public static Func<bool>? Loading { get; set; }

    /// <summary>Called when the player closes the window. Returning false keeps it open.</summary>
    public static Func<bool>? Closing { get; set; }

    public static void Quit() => Running = false;

    public static void Run()
    {
        Running = true;
        while (Running)
            Step();
    }

    public static void Step()
    {
        Clock.NextFrame();
        Screen.ReadEvents();
        MainThread.Run();
        HandleInput();
        World.Frame();
        Speakers.Update();
        if (Loading?.Invoke() == true && Screen.TargetFrameRate > 0 && Clock.Frame > 1 && Clock.RealTime < nextFrame)
        {
            // Skip drawing until the next frame is due.
            Clock.Source.Wait(LoadingPause);
            return;
        }
        double drawingStart = Clock.RealTime;
        if (!Screen.Window.Minimized)
        {
            Draw();
            Screen.Present();
        }
        WaitForNextFrame(Clock.RealTime - drawingStart);
    }

    /// <summary>Passes input to the UI, which handles it before the scene does.</summary>
    static void HandleInput()
    {
        foreach (var input in Screen.Events)
        {
            if (input.Kind == InputKind.Quit && Closing?.Invoke() != false)
                Quit();
        }
        Stage.Instance.Frame(Screen.Events);
    }

    /// <summary>Draws the scene's cameras, and then the UI.</summary>
    static void Draw()
    {
        Screen.Gpu.Globals.Set(secondsId, (float)Clock.GameTime);
        var clear = new DrawPass { View = Screen.Area, ClearColor = Color.Black, ClearDepth = true };
        Screen.Gpu.Draw(clear, []);
        Camera.DrawAll();
        Drawing?.Invoke();
        Stage.Instance.Draw();
    }

    /// <summary>
    /// Limits the frame rate. Without vertical synchronization, for example off-screen, nothing else limits it.
    /// </summary>
    /// <param name="drawingTime">How long it took to draw the frame, in seconds.</param>
    static void WaitForNextFrame(double drawingTime)
    {
        int rate = Screen.Window.Minimized ? MinimizedFrameRate : Screen.TargetFrameRate;
        if (rate <= 0)
            return;
        double frameTime = 1.0 / rate;
        double now = Clock.RealTime;

        // The frame count also restarts after a change of the clock's source, which makes the previous value invalid.
        if (Clock.Frame == 1)
            nextFrame = now;

        // Don't try to catch up after a slow frame.
        nextFrame = Math.Clamp(nextFrame + frameTime, now, now + frameTime);
        if (Loading?.Invoke() == true)
        {
            // Without a graphics card, drawing slows down loading. Spend at most a third of the time on it.
            nextFrame = Math.Max(nextFrame, now + 2 * drawingTime);
            Clock.Source.Wait(LoadingPause);
            return;
        }
        Clock.Source.Wait(nextFrame - now);
    }
}
