/*
 * Runs DefaultAssetbundleLoader and V3RuntimeAssetbundleLoader through the same steps to show what
 * they share and where they differ. Each test first writes packaged and downloaded bundles with
 * AssetFolders, then creates loaders by type. Direct loads are checked by their text, and queued
 * loads by how many callbacks have run at each check.
 */
using Engine.Assets;

namespace Game.Tests;

/// <summary>All asset loaders except <see cref="V2AssetbundleLoader"/>, which the game uses.</summary>
public sealed class AlternativeLoaderTests
{
    [Fact]
    public void AlternativeLoaders_UseOnlyDownloadedBundlesAndExactKeys() => FreshClient.Run(static () =>
    {
        AssetFolders.Start(("one:a/text", "packaged"), ("common:b/text", "packaged"), ("two:c/text", "packaged"));
        AssetFolders.Download("one", ("a/text", "one"));
        AssetFolders.Download("common", ("b/text", "common"));
        foreach (var kind in new[] { typeof(DefaultAssetbundleLoader), typeof(V3RuntimeAssetbundleLoader) })
        {
            var loader = CreateLoader(kind);
            var kept = loader.LoadResource<DataAsset>("b/text", refCount: 1);
            Assert.Equal("common", kept!.Text);
            Assert.Equal("one", loader.LoadResource<DataAsset>("a/text", refCount: 1)!.Text);
            // Keys are compared with case, so "A/text" doesn't find "a/text".
            Assert.Null(loader.LoadResource<DataAsset>("A/text", refCount: 1));
            // Bundle "two" was only packaged and never downloaded, so its asset isn't found.
            Assert.Null(loader.LoadResource<DataAsset>("c/text", refCount: 1));
            loader.UnLoadAllAssetBundle();
            // Unloading everything leaves this asset in place: the same object comes back, not a
            // new copy.
            Assert.Same(kept, loader.LoadResource<DataAsset>("b/text", refCount: 1));
            loader.UnLoadAssetBundle("common", force: true);
        }
    });

    [Fact]
    public void DefaultLoader_HandlesOneRequestPerFrame() => FreshClient.Run(static () =>
    {
        AssetFolders.Start(("one:a/text", ""));
        AssetFolders.Download("one", ("a/text", "one"));
        // The numbers are the callback totals seen: the default loader goes from 1 to 2 to 3,
        // while the other has already made all three calls at the first check.
        Assert.Equal([1, 2, 3], CallbackCountsPerFrame(typeof(DefaultAssetbundleLoader)));
        Assert.Equal([3], CallbackCountsPerFrame(typeof(V3RuntimeAssetbundleLoader)));

        static int[] CallbackCountsPerFrame(Type kind)
        {
            var loader = CreateLoader(kind);
            loader.LoadResource<DataAsset>("a/text", refCount: 1);
            var host = RM.GetInstance().HostScript!;
            int callbacks = 0;
            for (int i = 0; i < 3; i++)
                loader.LoadResourceAsync<DataAsset>("a/text", _ => callbacks++, priority: 0, refCount: 1);
            // Both loaders return false for an unknown key, but only V3RuntimeAssetbundleLoader
            // still runs the callback.
            Assert.Equal(kind == typeof(V3RuntimeAssetbundleLoader), CallsBackForUnknownAsset(loader));
            host.StartRoutine(loader.OnTaskLoading());
            var counts = new SortedSet<int>();
            // Add returns true only for a total not seen before, so the wait ends when 3 is first
            // seen. Every total on the way is kept in the set.
            Headless.Until(() => counts.Add(callbacks) && callbacks == 3);
            return [.. counts];
        }

        static bool CallsBackForUnknownAsset(IAssetbundleLoader loader)
        {
            bool called = false;
            Assert.False(loader.LoadResourceAsync<DataAsset>("unknown", _ => called = true, priority: 0, refCount: 1));
            return called;
        }
    });

    /// <summary>
    /// The loader needs its resource module before InitData, and InitData before the first load.
    /// </summary>
    static IAssetbundleLoader CreateLoader(Type kind)
    {
        var loader = ((IAssetbundleLoader)Activator.CreateInstance(kind)!).SetResModule(RM.GetInstance());
        loader.InitData();
        return loader;
    }
}
