using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Scenes;

/// <summary>
/// All input of the player: keys light up while they are held, and there are marks for the pointer, its buttons and each finger
/// that the mouse simulates. The bar at the bottom grows with every typed letter.
/// </summary>
public sealed class Controls : TestScene
{
    static readonly Color idle = new(0.6f, 0.6f, 0.55f);
    static readonly Color lit = new(0.9f, 0.5f, 0.2f);

    static readonly (Key Key, int X, int Y)[] keys =
    [
        (Key.W, 1, 0), (Key.A, 0, 1), (Key.S, 1, 1), (Key.D, 2, 1), (Key.LeftShift, 0, 2), (Key.Space, 1, 2), (Key.Enter, 2, 2),
    ];

    readonly Rectangles rectangles = new();
    readonly Material material = new(Shaders.Find("Sprite"));
    int letters;

    protected override void Build()
    {
        letters = 0;
        Screen.Window.SetTextInput(true, new Box(20, 320, 600, 20));
        Screen.Window.Cursor = CursorShape.Hand;
    }

    protected override void Draw()
    {
        rectangles.Clear();
        foreach (var (key, x, y) in keys)
            rectangles.Add(new Box(20 + x * 50, 20 + y * 50, 44, 44), material, Keys.IsHeld(key) ? lit : idle);
        foreach (var touch in Touches.Now)
        {
            var color = touch.Phase == TouchPhase.Moved ? new Color(0.2f, 0.5f, 0.7f) : new Color(0.2f, 0.6f, 0.3f);
            rectangles.Add(Around(touch.Position, 24), material, color);
        }
        for (int button = 1; button <= 3; button++)
        {
            if (Pointer.IsHeld(button))
                rectangles.Add(new Box(200 + button * 30, 20, 24, 24), material, lit);
        }
        rectangles.Add(Around(Pointer.Position, 5), material, Color.Black);
        foreach (var input in Screen.Events)
        {
            if (input.Kind == InputKind.Text)
                letters += input.Text!.Length;
        }
        rectangles.Add(new Box(20, 320, letters * 10, 20), material, lit);
        rectangles.Draw(Screen.Gpu, null, Screen.Area, new Color(0.93f, 0.9f, 0.82f));
    }

    static Box Around(Vector2 point, int radius) => new((int)point.X - radius, (int)point.Y - radius, radius * 2, radius * 2);
}
