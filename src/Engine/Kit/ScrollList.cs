using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// Puts the areas of the objects below its own one beneath the other, each as high as it is, and scrolls them with wheel or
/// finger.
/// </summary>
public sealed class ScrollList : Component
{
    const float Gap = 6;

    ScrollPane scroll = null!;

    /// <summary>How far it is scrolled down.</summary>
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
            if (Transform.Children[i].Object is not { Active: true } row || row.Get<Area>() is not { } area)
                continue;
            (area.AnchorMin, area.AnchorMax, area.Pivot) = (Vector2.Zero, Vector2.UnitX, Vector2.Zero);
            area.Position = new Vector2(0, y);
            y += area.SizeDelta.Y + Gap;
        }
    }
}
