/*
 * Makes the object's own frame scroll when it wakes, then places the rows anew in each frame, so
 * that added, removed or resized children move the others without any notification.
 */
using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>Arranges the areas of all child objects in a column, and lets the player scroll them.</summary>
public sealed class ScrollList : Component
{
    const float Gap = 6;

    ScrollPane scroll = null!;

    /// <summary>The scroll position.</summary>
    public float Scrolled { get => scroll.PosY; set => scroll.PosY = value; }

    protected override void OnWake()
    {
        var frame = Object.GetOrAdd<Area>().Frame;
        frame.Opaque = true;
        frame.SetOverflow(Overflow.Scroll);
        scroll = frame.ScrollPane!;
    }

    protected override void OnFrame()
    {
        float y = 0;
        for (int i = 0; i < Transform.Children.Count; i++)
        {
            // Inactive children and those without an area leave no gap.
            if (Transform.Children[i].Object is not { Active: true } row || row.Get<Area>() is not { } area)
                continue;
            (area.AnchorMin, area.AnchorMax, area.Pivot) = (Vector2.Zero, Vector2.UnitX, Vector2.Zero);
            area.Position = new Vector2(0, y);
            // Rows with heights of 20 and 30 start at 0 and 26.
            y += area.SizeDelta.Y + Gap;
        }
    }
}
