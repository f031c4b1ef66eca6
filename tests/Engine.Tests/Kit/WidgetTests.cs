using Engine.Display;

namespace Engine.Tests.Kit;

/// <summary>The widgets as a player meets them: he types a name, clicks, chooses, and turns the wheel over the list.</summary>
[Collection(nameof(EngineThread))]
public sealed class WidgetTests
{
    [Fact]
    public void AnswerThePlayer() => PictureCheck.Scene("widgets", frames: 40, act: window =>
    {
        Click(190, 202);
        window.Enqueue(new InputEvent(InputKind.Text, Text: "Wren"));
        Click(140, 244);
        Click(165, 284);
        window.Enqueue(new InputEvent(InputKind.PointerMove, 450, 160));
        window.Enqueue(new InputEvent(InputKind.Wheel, 0, -2));

        void Click(float x, float y)
        {
            window.Enqueue(new InputEvent(InputKind.PointerDown, x, y, 1, 1));
            window.Enqueue(new InputEvent(InputKind.PointerUp, x, y, 1, 1));
        }
    });
}
