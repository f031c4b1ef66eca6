using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Display;

/// <summary>A window in memory with simulated input, for tests.</summary>
public sealed class ScriptedWindow(int width, int height, IGpu gpu) : IWindow
{
    readonly Queue<InputEvent> script = new();
    readonly IWindow? canvas;
    readonly List<InputEvent> ignored = [];

    /// <summary>Draws to another window. Input from there is ignored, unless the player closes that window.</summary>
    /// <param name="gpu">Null means the other window's GPU.</param>
    public ScriptedWindow(IWindow canvas, IGpu? gpu = null) : this(canvas.Width, canvas.Height, gpu ?? canvas.Gpu) => this.canvas = canvas;

    /// <summary>The ignored input of the other window in this frame.</summary>
    public ReadOnlySpan<InputEvent> Ignored => CollectionsMarshal.AsSpan(ignored);

    public IGpu Gpu => gpu;

    public int Width { get; private set; } = width;

    public int Height { get; private set; } = height;

    public bool FullScreen { get; set; }

    public bool Maximized { get; set; }

    public (int Width, int Height) RestoredSize => (Width, Height);

    public int FullScreenLines { get; set; }

    public bool Minimized { get; set; }

    public string Clipboard { get; set; } = "";

    public CursorShape Cursor { get; set; }

    /// <summary>Whether text input is enabled.</summary>
    public bool TextInput { get; private set; }

    public void SetSize(int width, int height) => Enqueue(new InputEvent(InputKind.Resize, width, height));

    public bool HasRoom(int width, int height) => canvas?.HasRoom(width, height) != false;

    /// <summary>Adds input for the next frame.</summary>
    public void Enqueue(InputEvent input) => script.Enqueue(input);

    public void Pump(List<InputEvent> into)
    {
        ignored.Clear();
        canvas?.Pump(ignored);
        if (ignored.Exists(static input => input.Kind == InputKind.Quit))
            into.Add(new InputEvent(InputKind.Quit));
        while (script.TryDequeue(out var input))
        {
            if (input.Kind == InputKind.Resize)
            {
                (Width, Height) = ((int)input.X, (int)input.Y);
                canvas?.SetSize(Width, Height);
            }
            into.Add(input);
        }
    }

    public void SetTextInput(bool on, Box area = default) => TextInput = on;

    public void Dispose()
    {
        gpu.Dispose();
        canvas?.Dispose();
    }
}
