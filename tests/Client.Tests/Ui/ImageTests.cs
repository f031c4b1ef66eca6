using Engine;

namespace Game.Tests;

public sealed class ImageTests
{
    [Fact]
    public void ImageFromTheWeb_IsDownloadedOnce() => FreshClient.Run(static () =>
    {
        using var server = new PictureServer();
        Headless.Start(new GameApp());
        Show(server.Address);
        Show(server.Address);
        Assert.Equal(1, server.RequestCount);

        // Simulates a damaged file in the cache.
        File.WriteAllBytes(OnlyCachedFile(), new byte[100]);
        Show(server.Address);
        Show(server.Address);
        Assert.Equal(2, server.RequestCount);

        var other = new AsyncLoader { Url = server.Address + "missing" };
        Headless.Until(() => other.Failed);
        OnlyCachedFile(); // Failed downloads aren't cached.

        static string OnlyCachedFile() => Assert.Single(Directory.GetFiles(Path.Combine(Folders.Persistent, "ImageCache")));

        static void Show(string url)
        {
            var loader = new AsyncLoader { Url = url };
            Headless.Until(() => loader.Texture?.Native != null);
            Assert.Equal(2, loader.SourceSize.X);
        }
    });
}
