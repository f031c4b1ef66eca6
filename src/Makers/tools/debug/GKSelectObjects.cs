/*
 * Lets a tester drag a rectangle with button 1 and collects the listed characters whose positions
 * are inside. OnFrame polls the pointer: while the button is held, it stretches the rectangle from
 * the start point, and after the release it hides the rectangle and calls Select. The rectangle's
 * visibility also serves as the flag for a drag in progress.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Selects objects by dragging a rectangle, and logs which of them are inside.</summary>
public sealed class GKSelectObjects : Component
{
    public List<SceneObject> characters = [];
    public Color rectColor = new(0, 1, 0);

    readonly GGraph rectangle = new() { Touchable = false, Visible = false };
    Vector2 start;

    /// <summary>The objects in the last rectangle.</summary>
    public List<SceneObject> Selected { get; private set; } = [];

    protected override void OnWake() => Stage.Instance.AddChild(rectangle.DisplayObject);

    protected override void OnDestroy() => rectangle.Dispose();

    protected override void OnFrame()
    {
        var now = Pointer.Position;
        if (Pointer.IsHeld(button: 1))
        {
            // If it's still hidden, the drag begins in this frame.
            if (!rectangle.Visible)
                start = now;
            rectangle.Visible = true;
            (rectangle.XY, rectangle.Size) = (Vector2.Min(start, now), Vector2.Abs(now - start));
            rectangle.DrawRect(1, rectColor, rectColor.WithAlpha(0.1f));
        }
        else if (rectangle.Visible)
        {
            rectangle.Visible = false;
            Select(start, now);
        }
    }

    void Select(Vector2 from, Vector2 to)
    {
        // Without a camera, the previous selection stays.
        if (Camera.Main is not { } camera)
            return;
        Selected = characters.FindAll(character => character.Alive && IsInside(camera.WorldToScreen(character.Transform.Position)));
        foreach (var character in characters)
            Log.Info((Selected.Contains(character) ? "+++" : "---") + character.Name);

        bool IsInside(Vector3 position)
        {
            // The y axis of the screen points down, but the camera's points up.
            var at = new Vector2(position.X, Screen.Height - position.Y);
            // Clamping leaves a point unchanged only if it's within the rectangle, edges included.
            // Min and Max sort the corners, so the drag can go in any direction.
            return at == Vector2.Clamp(at, Vector2.Min(from, to), Vector2.Max(from, to))
                && position.Z >= camera.Near && position.Z <= camera.Far;
        }
    }
}
