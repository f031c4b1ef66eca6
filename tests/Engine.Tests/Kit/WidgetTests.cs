/*
 * Queues clicks, text and wheel input after the first of 40 frames, and compares the last frame
 * with the stored image, which leaves the widgets 39 frames to react.
 */
using Engine.Display;

namespace Engine.Tests.Kit;

/// <summary>Types a name, clicks, selects an item and scrolls the list.</summary>
[Collection(nameof(EngineThread))]
public sealed class WidgetTests
{
    [Fact]
    public void Widgets_ReactToInput() => PictureCheck.Scene("widgets", frames: 40, simulateInput: window =>
    {
        Click(190, 202);
        window.Enqueue(new InputEvent(InputKind.Text, Text: "Wren"));
        Click(140, 244);
        Click(165, 284);
        // The wheel event carries no position, so the pointer is moved first.
        window.Enqueue(new InputEvent(InputKind.PointerMove, 450, 160));
        window.Enqueue(new InputEvent(InputKind.Wheel, Y: -2));

        void Click(float x, float y)
        {
            window.Enqueue(new InputEvent(InputKind.PointerDown, x, y, Code: 1, Clicks: 1));
            window.Enqueue(new InputEvent(InputKind.PointerUp, x, y, Code: 1, Clicks: 1));
        }
    });
}
