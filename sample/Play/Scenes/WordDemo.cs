using Game;
using Servers;

namespace Play.Scenes;

/// <summary>The word filter, with the service that tells it the words.</summary>
public sealed class WordDemo : ToolScene<ExampleMaskWord>
{
    readonly string folder = Directory.CreateTempSubdirectory("words-").FullName;
    LocalWorld? world;
    TextServer? texts;

    protected override void Furnish()
    {
        world = new LocalWorld(folder);
        texts = new TextServer(0);
        (TestServices.Words, TestServices.TextPort) = (world.Login.Url + "/maskword", texts.Port);
        base.Furnish();
    }

    public override void Close()
    {
        base.Close();
        texts?.Dispose();
        world?.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
