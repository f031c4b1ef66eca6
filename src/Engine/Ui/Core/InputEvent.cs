using System.Numerics;
using Engine.Display;

namespace Engine.Ui;

/// <summary>A pointer or key event. The stage reuses this object, so copy what you need later.</summary>
[ForScripts]
public sealed class InputEvent
{
    /// <summary>In pixels from the window's left edge.</summary>
    public float X { get; set; }

    /// <summary>In pixels from the window's top edge.</summary>
    public float Y { get; set; }

    public Key Key { get; set; }

    /// <summary>The first typed character.</summary>
    public char Character { get; set; }

    public Modifiers Modifiers { get; set; }

    /// <summary>The number of steps. Positive values scroll down.</summary>
    public float Wheel { get; set; }

    public int TouchId { get; set; }

    /// <summary>0 is the main button, and 1 the right one. Others are ignored.</summary>
    public int Button { get; set; }

    /// <summary>2 for a double-click, and so on.</summary>
    public int ClickCount { get; set; }

    public Vector2 Position => new(X, Y);

    public bool Shift => (Modifiers & Modifiers.Shift) != 0;

    public bool Control => (Modifiers & (Modifiers.Control | Modifiers.Meta)) != 0;
}
