/*
 * Checks that AsyncLoader downloads a web image once, keeps it in the ImageCache folder, and
 * doesn't let a late or failed download replace what should be shown. PictureServer provides the
 * image and counts the requests, so a count that stays equal means that the cache was used.
 * Loading takes time, so the tests wait with Headless.Until or Headless.Wait before they check.
 */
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
        // 100 zero bytes aren't an image, so this call downloads again; the next one must find a
        // repaired file.
        Show(server.Address);
        Show(server.Address);
        Assert.Equal(2, server.RequestCount);

        var other = new AsyncLoader { Url = server.Address + "missing" };
        Headless.Until(() => other.Failed);
        OnlyCachedFile(); // Failed downloads aren't cached.

        // Fails unless the cache holds exactly one file.
        static string OnlyCachedFile() => Assert.Single(Directory.GetFiles(Path.Combine(Folders.Persistent, "ImageCache")));

        static void Show(string url)
        {
            var loader = new AsyncLoader { Url = url };
            Headless.Until(() => loader.Texture?.Native != null);
            Assert.Equal(2, loader.SourceSize.X);
        }
    });

    [Fact]
    public void Placeholder_StaysUntilTheImageHasLoaded() => FreshClient.Run(static () =>
    {
        const string placeholder = "ui://Common/mark-star";
        using var server = new PictureServer();
        Headless.Start(new GameApp());
        var loader = new AsyncLoader { Url = placeholder };
        Headless.Until(() => loader.Texture?.Native != null);
        loader.LoadFromHttpUrl(server.Address + "missing");
        Headless.Until(() => Headless.Errors.Any(static error => error.Contains("missing")));
        loader.LoadFromHttpUrl(server.Address);
        loader.LoadFromHttpUrl(server.Address);
        Assert.Equal(placeholder, loader.Url);
        Assert.NotNull(loader.Texture?.Native);
        Headless.Until(() => loader.Url == server.Address);
        // One request was for the missing image and one for the two equal calls.
        Assert.Equal(2, server.RequestCount);
        Assert.Equal(2, loader.SourceSize.X);
        var shown = loader.Texture;
        loader.LoadFromHttpUrl(server.Address);
        Headless.Wait(1);
        // Loading the address that is already shown keeps the same texture object.
        Assert.Same(shown, loader.Texture);

        // A list may reuse the loader for a player without a portrait, while the previous one is still loading.
        foreach (var showNone in new Action[] { () => loader.Url = placeholder, () => loader.LoadFromHttpUrl(null) })
        {
            loader.Url = placeholder;
            loader.LoadFromHttpUrl(server.Address);
            showNone();
            // Gives the abandoned download time to arrive; it must not replace the placeholder.
            Headless.Wait(1);
            Assert.Equal(placeholder, loader.Url);
        }
    });
}
