using System.Numerics;
using Engine.Display;

namespace Engine.Ui;

/// <summary>What the player did with pointer or keys. The stage keeps one and reuses it: copy what you need later.</summary>
[ForScripts]
public sealed class InputEvent
{
    /// <summary>Pixels from the window's left.</summary>
    public float X { get; set; }

    /// <summary>Pixels from the window's top.</summary>
    public float Y { get; set; }

    public Key Key { get; set; }

    /// <summary>The first of the letters typed.</summary>
    public char Character { get; set; }

    public Modifiers Modifiers { get; set; }

    /// <summary>Steps of the wheel; positive scrolls down.</summary>
    public float Wheel { get; set; }

    public int TouchId { get; set; }

    /// <summary>0 is the main button, 1 the right one, 2 the middle one.</summary>
    public int Button { get; set; }

    /// <summary>How many clicks in a row.</summary>
    public int ClickCount { get; set; }

    public Vector2 Position => new(X, Y);

    public bool Shift => (Modifiers & Modifiers.Shift) != 0;

    public bool Control => (Modifiers & (Modifiers.Control | Modifiers.Meta)) != 0;
}
