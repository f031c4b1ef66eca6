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
    public void Scene_LooksLikeTheStoredImage(string scene) => PictureCheck.Scene(scene);

    [Fact]
    public void Controls_ReactToInput() => PictureCheck.Scene("controls", simulateInput: window =>
    {
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.W));
        window.Enqueue(new InputEvent(InputKind.Text, Text: "w"));
        window.Enqueue(new InputEvent(InputKind.PointerDown, 400, 200, Code: 1, Clicks: 1));
    });
}
