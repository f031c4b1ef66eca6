/*
 * Passes scene names to PictureCheck.Scene, which does the comparison and fails the test itself.
 */
namespace Engine.Tests.Text;

[Collection(nameof(EngineThread))]
public sealed class PictureTests
{
    [Theory]
    [InlineData("scripts")]
    [InlineData("letters")]
    [InlineData("textboxes")]
    [InlineData("typing")]
    public void Scene_LooksLikeTheStoredImage(string scene) => PictureCheck.Scene(scene);
}
