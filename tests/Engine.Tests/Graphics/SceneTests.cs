using Engine.Display;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class SceneTests
{
    [Theory]
    [InlineData("shapes")]
    [InlineData("materials")]
    [InlineData("targets")]
    [InlineData("pictures")]
    public void LooksAsStored(string scene) => PictureCheck.Scene(scene);

    [Fact]
    public void ControlsShowWhatThePlayerDoes() => PictureCheck.Scene("controls", act: window =>
    {
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.W));
        window.Enqueue(new InputEvent(InputKind.Text, Text: "w"));
        window.Enqueue(new InputEvent(InputKind.PointerDown, 400, 200, 1, 1));
    });
}
