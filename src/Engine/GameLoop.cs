using Engine.Audio;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine;

/// <summary>The order of everything that happens in a frame.</summary>
public static class GameLoop
{
    /// <summary>What shaders move things by.</summary>
    static readonly int seconds = ShaderValue.Number("_Seconds");

    /// <summary>While nobody sees the window, which only has to hear the servers.</summary>
    const int RestingFrameRate = 10;

    static double nextFrame;

    /// <summary>False once the player closed the window or the program asked to end.</summary>
    public static bool Running { get; private set; } = true;

    /// <summary>For what draws passes of its own, above the cameras' pictures and below the windows of the game.</summary>
    public static event Action? Drawing;

    /// <summary>True while the player waits for something that is being loaded: then frames that need not be drawn follow each other.</summary>
    public static Func<bool>? Loading { get; set; }

    /// <summary>Called when the player closes the window. False keeps it open.</summary>
    public static Func<bool>? Closing { get; set; }

    public static void Quit() => Running = false;

    public static void Run()
    {
        Running = true;
        while (Running)
            Step();
    }

    /// <summary>One frame.</summary>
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
            Clock.Source.Wait(0.0015);
            return;
        }
        double begun = Clock.RealTime;
        if (!Screen.Window.Minimized)
        {
            Draw();
            Screen.Present();
        }
        WaitForNextFrame(Clock.RealTime - begun);
    }

    /// <summary>Windows of the game hear the player first; what they leave is the scene's.</summary>
    static void HandleInput()
    {
        foreach (var input in Screen.Events)
        {
            if (input.Kind == InputKind.Quit && Closing?.Invoke() != false)
                Quit();
        }
        Stage.Instance.Frame(Screen.Events);
    }

    /// <summary>The scene's cameras by their depth, then the windows of the game above them.</summary>
    static void Draw()
    {
        Screen.Gpu.Globals.Set(seconds, (float)Clock.GameTime);
        var clear = new DrawPass { View = Screen.Area, ClearColor = Color.Black, ClearDepth = true };
        Screen.Gpu.Draw(clear, []);
        Camera.DrawAll();
        Drawing?.Invoke();
        Stage.Instance.Draw();
    }

    /// <summary>Off-screen, and on some systems in a window too, nothing else holds the frames back.</summary>
    /// <param name="drawing">Seconds that it took to draw this one.</param>
    static void WaitForNextFrame(double drawing)
    {
        int rate = Screen.Window.Minimized ? RestingFrameRate : Screen.TargetFrameRate;
        if (rate <= 0)
            return;
        double frame = 1.0 / rate;
        double now = Clock.RealTime;

        // A new clock knows nothing of the frames before.
        if (Clock.Frame == 1)
            nextFrame = now;

        // A frame that came late doesn't make the next ones hurry.
        nextFrame = Math.Clamp(nextFrame + frame, now, now + frame);
        if (Loading?.Invoke() == true)
        {
            // Where no graphics card draws, what is being loaded would else wait for pictures of the waiting.
            nextFrame = Math.Max(nextFrame, now + 2 * drawing);
            return;
        }
        Clock.Source.Wait(nextFrame - now);
    }
}
