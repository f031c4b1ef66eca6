using Game;
using Servers;

namespace Play.Scenes;

/// <summary>The word filter, with the service that sends its list of words.</summary>
public sealed class WordDemo : ServiceScene<ExampleMaskWord>
{
    protected override void StartServices(string folder) => (TestServices.Words, TestServices.TextPort) =
        (DisposeOnClose(new LocalWorld(folder)).Login.Url + "/maskword", DisposeOnClose(new TextServer(port: 0)).Port);
}
