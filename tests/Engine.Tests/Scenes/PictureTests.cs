/*
 * Runs PictureCheck.Scene for five scenes with 2 frames, except the particles, which get 90 to
 * develop.
 */
namespace Engine.Tests.Scenes;

[Collection(nameof(EngineThread))]
public sealed class PictureTests
{
    [Theory]
    [InlineData("sorting")]
    [InlineData("sprites")]
    [InlineData("cameras")]
    [InlineData("nightfall")]
    [InlineData("particles", 90)]
    public void Scene_LooksLikeTheStoredImage(string scene, int frames = 2) => PictureCheck.Scene(scene, frames);
}
