namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class SceneTests
{
    [Theory]
    [InlineData("shapes")]
    [InlineData("materials")]
    [InlineData("targets")]
    public void LooksAsStored(string scene) => PictureCheck.Scene(scene);
}
