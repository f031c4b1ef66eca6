using Engine.Graphics;

namespace Engine.Display;

public enum CursorShape : byte
{
    Arrow,
    Hand,
    Text,
}

/// <summary>The window with its drawing surface and its input.</summary>
public interface IWindow : IDisposable
{
    IGpu Gpu { get; }

    /// <summary>In pixels.</summary>
    int Width { get; }

    int Height { get; }

    string Clipboard { get; set; }

    CursorShape Cursor { get; set; }

    /// <summary>Adds what happened since the last call.</summary>
    void Pump(List<InputEvent> into);

    /// <summary>Typed letters arrive only while this is on.</summary>
    /// <param name="area">Where the text is, for the input method's window.</param>
    void SetTextInput(bool on, Box area = default);
}
