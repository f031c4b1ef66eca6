/*
 * Checks how RM finds, loads, shares and unloads assets, from C# and from Lua. AssetFolders.Start
 * gets pairs of "bundle:key" and content, and Download puts a newer bundle into the persistent
 * folder, which takes precedence. Asynchronous answers arrive only while Headless runs frames, so
 * tests wait with Headless.Until before they compare. The refCount of a request is the number of
 * users it adds to the bundle, and the later unload calls have to match these numbers.
 */
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;

namespace Game.Tests;

public sealed class RMTests
{
    [Fact]
    public void DownloadedBundle_IsUsedUnlessItIsDamaged() => FreshClient.Run(static () =>
    {
        var rm = AssetFolders.Start(("a/1:a/1/text.txt", "packaged"));
        Assert.Equal("packaged", Load());
        AssetFolders.Download("a/1", ("a/1/text.txt", "downloaded"));
        Assert.Equal("downloaded", Load());

        // If the downloaded bundle is damaged or missing, the packaged one is used.
        string path = Path.Combine(Folders.Persistent, "a/1");
        byte[] bytes = File.ReadAllBytes(path);
        // Flipping one bit is enough for the hash to differ.
        bytes[^1] ^= 1;
        File.WriteAllBytes(path, bytes);
        // Makes sure that the write time changes, even if both writes happen within the resolution
        // of the file system's clock.
        File.SetLastWriteTimeUtc(path, DateTime.UnixEpoch);
        Assert.Equal("packaged", Load());
        // Load reads the asset twice, but the damage is reported once.
        Assert.Contains("doesn't match its hash", Assert.Single(Headless.Errors));
        File.Delete(path);
        Assert.Equal("packaged", Load());

        // Loads the asset at once and then asynchronously, and expects the same text. The forced
        // unloading after each load makes the next one open the bundle again; otherwise a replaced
        // file would go unnoticed.
        string? Load()
        {
            string? text = rm.LoadResource<DataAsset>("A/1/Text.txt", refCount: 1)?.Text;
            string? later = null;
            rm.UnLoadAssetBundle("a/1", force: true);
            rm.LoadResourceAsync<DataAsset>("A/1/Text.txt", asset => later = asset!.Text, priority: 0, refCount: 1);
            Headless.Until(() => later != null);
            rm.UnLoadAssetBundle("a/1", force: true);
            Assert.Equal(text, later);
            return text;
        }
    });

    [Fact]
    public void AsynchronousRequests_AreAnsweredInOrderUnlessCancelled() => FreshClient.Run(static () =>
    {
        string[] keys = ["a/1/0", "a/1/1", "b/1/2", "b/1/3", "c/1/4"];
        // The first three characters of a key are its bundle, so "a/1/0" is in "a/1", and five
        // keys share three bundles.
        var rm = AssetFolders.Start([.. keys.Select(key => ($"{key[..3]}:{key}", key))]);
        var responses = new List<int>();
        var batches = new uint[50];
        for (int i = 0; i < 50; i++)
            Assert.True(rm.LoadResourceAsync<DataAsset, int>(keys[i % 5], out batches[i], OnLoaded, i, priority: i % 7, refCount: 1));
        // No answer comes during the request itself, so there is still time to cancel.
        Assert.Empty(responses);
        rm.CancelLoading("b/1/2");
        rm.CancelLoading("A/1/0"); // Cancels nothing, because the key must be lowercase.
        rm.CancelLoading(batches[9]);
        rm.CancelLoading((long)batches[11]); // Scripts pass integers as long.
        // The key "b/1/2" takes away ten of the 50 requests, and the numbers 9 and 11 two more,
        // which leaves 38.
        int[] expected = [.. Enumerable.Range(0, 50).Where(i => i % 5 != 2 && i is not (9 or 11))];
        Headless.Until(() => responses.Count >= expected.Length);
        // In one more frame, an answer to a cancelled request would still show up.
        Headless.Frame(0.03);
        Assert.Equal(expected, responses);

        // Each completed request adds a user to its bundle.
        var before = rm.LoadResource<DataAsset>("a/1/0", refCount: 0);
        // Of the completed requests, ten were for "a/1/0" and nine for "a/1/1", because number 11
        // was cancelled. That makes 19 users: after 18 releases the asset is still the same
        // object, and the 19th unloads it. Loading with a refCount of 0 looks at the asset without
        // adding a user.
        for (int i = 1; i < 19; i++)
            rm.UnLoadAssetBundle("a/1", force: false);
        Assert.Same(before, rm.LoadResource<DataAsset>("a/1/0", refCount: 0));
        rm.UnLoadAssetBundle("a/1", force: false);
        Assert.NotSame(before, rm.LoadResource<DataAsset>("a/1/0", refCount: 1));

        // CancelLoading without an argument cancels all requests except those from the same second.
        responses.Clear();
        rm.LoadResourceAsync<DataAsset, int>("c/1/4", OnLoaded, 1, priority: 0, refCount: 1);
        // Without this wait, the first request would be from the same second as the cancellation
        // and would be answered too.
        Clock.Source.Wait(1);
        rm.CancelLoading();
        rm.LoadResourceAsync<DataAsset, int>("c/1/4", OnLoaded, 2, priority: 0, refCount: 1);
        Headless.Until(() => responses.Count > 0);
        Headless.Frame(0.03);
        Assert.Equal([2], responses);

        void OnLoaded(DataAsset? asset, int number)
        {
            Assert.NotNull(asset);
            responses.Add(number);
        }
    });

    [Fact]
    public void FailedRequest_ReturnsNull() => FreshClient.Run(static () =>
    {
        // One bundle name leads out of the folder, and the file of another is deleted below, so
        // neither can be opened although the mapping has their keys.
        var rm = AssetFolders.Start(("a/1:a/1/text.txt", "text"), ("../outside:b/text.txt", "text"), ("gone:c/text.txt", "text"));
        File.Delete(Path.Combine(Folders.Packaged, "gone"));
        int responses = 0;
        Assert.False(rm.LoadResourceAsync<DataAsset>("nowhere", OnLoaded, priority: 0, refCount: 1));
        // A key that isn't in the mapping is answered with null before the call returns, and
        // without an error in the log.
        Assert.Equal(1, responses);
        Assert.Empty(Headless.Errors);
        rm.LoadResourceAsync<DataAsset>("b/text.txt", OnLoaded, priority: 0, refCount: 1);
        rm.LoadResourceAsync<DataAsset>("c/text.txt", OnLoaded, priority: 0, refCount: 1);
        rm.LoadResourceAsync<Texture>("a/1/text.txt", texture => OnLoaded(texture), priority: 0, refCount: 1);
        // An exception in one answer must not keep the next request for the same asset from being
        // answered.
        rm.LoadResourceAsync<DataAsset>(
            "a/1/text.txt", _ => throw new InvalidOperationException("expected by the test"), priority: 0, refCount: 1);
        // Adds 100 instead of 1, so the sum tells this success from the failures.
        rm.LoadResourceAsync<DataAsset>("a/1/text.txt", asset => responses += asset == null ? 0 : 100, priority: 0, refCount: 1);
        Headless.Until(() => responses > 100);
        Assert.Equal(4 + 100, responses); // Four requests failed, and the last one succeeded.
        Assert.Equal(3, Headless.Errors.Length);

        // A bundle that is downloaded later is found.
        Assert.Null(rm.LoadResource<DataAsset>("c/text.txt", refCount: 1));
        AssetFolders.Download("gone", ("c/text.txt", "here"));
        Assert.Equal("here", rm.LoadResource<DataAsset>("c/text.txt", refCount: 1)!.Text);

        void OnLoaded(object? asset)
        {
            Assert.Null(asset);
            responses++;
        }
    });

    [Fact]
    public void BundleOfACancelledRequest_IsClosed() => FreshClient.Run(static () =>
    {
        var rm = AssetFolders.Start(("a/1:a/1/text.txt", "first"), ("b/1:b/1/text.txt", "second"));
        bool loaded = false;
        rm.LoadResourceAsync<DataAsset>("a/1/text.txt", _ => loaded = true, priority: 0, refCount: 1);
        rm.LoadResourceAsync<DataAsset>("b/1/text.txt", null, priority: 0, refCount: 1);
        rm.CancelLoading("b/1/text.txt");
        Headless.Until(() => loaded);
        // The bundle may be closed some time after the cancellation, so this waits instead of
        // checking once.
        Headless.Until(static () => IsClosed("b/1"));
        Assert.False(IsClosed("a/1"));

        // FileShare.None lets the file be opened only if nobody else has it open. A missing file
        // would count as not closed, because its exception is an IOException too.
        static bool IsClosed(string bundle)
        {
            try
            {
                using var file = new FileStream(Path.Combine(Folders.Packaged, bundle), FileMode.Open, FileAccess.Read, FileShare.None);
                return true;
            }
            catch (IOException)
            {
                return false;
            }
        }
    });

    [Fact]
    public void EndOfALevel_UnloadsItsBundles() => FreshClient.Run(static () =>
    {
        string[] bundles = ["ui/common_icons", "map/20001", "shader", "tile/1000", "effect/1000", "map/3000", "UI/MainWnd"];
        var rm = AssetFolders.Start([.. bundles.Select(bundle => ($"{bundle}:{bundle.ToLowerInvariant()}.png", ""))]);
        // Two users per bundle show that UnLoadAllAssetBundle doesn't spare a bundle because of
        // its users, since the last two are unloaded anyway.
        var textures = bundles.Select(bundle => rm.LoadResource<Texture>(bundle + ".png", refCount: 2)!).ToArray();
        rm.UnLoadAllAssetBundle();
        // All levels need the first five bundles.
        Assert.Equal([true, true, true, true, true, false, false], textures.Select(texture => texture.Alive));

        // Releasing the first of two users keeps the bundle; releasing the second unloads it.
        rm.UnLoadAssetBundleWithResourceItem("shader.png", force: false);
        Assert.Same(textures[2], rm.LoadResource<Texture>("shader.png", refCount: 0));
        rm.UnLoadAssetBundleWithResourceItem("shader.png", force: false);
        Assert.NotSame(textures[2], rm.LoadResource<Texture>("shader.png", refCount: 1));
        // This bundle still has both of its users, but force unloads it regardless.
        rm.UnLoadAssetBundleWithResourceItem("map/20001.png", force: true);
        Assert.False(textures[1].Alive);
    });

    [Fact]
    public void Scene_IsLoadedByKeyOrName() => FreshClient.Run(static () =>
    {
        var rm = AssetFolders.Start(("scenes/files:scenes/meadow.scene", """[{ "Name": "tree" }]"""));
        var results = new List<bool>();
        // The answer comes more than once: first with a load that isn't done, and again when it
        // is.
        rm.LoadResourceAsync<SceneLoad>("Scenes/Meadow.scene", load => results.Add(load!.Done), priority: 0, refCount: 1);
        Headless.Until(() => results.Contains(true));
        Assert.False(results[0]);
        var tree = World.Find("tree")!;

        var load = SceneLoader.Load("Meadow");
        Headless.Until(() => load.Done);
        Assert.True(load.Succeeded);
        // Loading the scene again replaces its objects, so the old tree is gone and Find returns a
        // new one.
        Assert.False(tree.Alive);
        Assert.NotNull(World.Find("tree"));
    });

    [Fact]
    public void DamagedMapping_IsReplacedByThePackagedOne() => FreshClient.Run(static () =>
    {
        // Has to be there before Start, which reads the mapping. These bytes aren't a valid one,
        // so the keys below can only come from the packaged mapping.
        AssetFolders.PutFile(Folders.Persistent, "DataMappingConfig.pb", [1, 2, 3]);
        // The extension counts in any case, so "b.PREFAB" is listed, while "d.png" is not.
        string[] keys = ["ui/a.prefab", "ui/b.PREFAB", "ui/sub/c.prefab", "ui/d.png", "anim/pig/pig.prefab", "anim2/pig.prefab",
            "Anim/cow.prefab"];
        var rm = AssetFolders.Start([.. keys.Select(key => ("a:" + key, "{}"))]);
        Assert.Contains("is damaged", Assert.Single(Headless.Errors));
        Assert.Equal(["ui/a.prefab", "ui/b.PREFAB"], rm.FetchResourceItemsInResModule("ui/", includeSubfolders: false));
        Assert.Equal(["ui/a.prefab", "ui/b.PREFAB", "ui/sub/c.prefab"], rm.FetchResourceItemsInResModule("ui/", includeSubfolders: true));
        // The name may have capitals, but the folder must be exactly "anim/": neither "anim2/" nor
        // "Anim/" matches, and an empty string means that nothing was found.
        Assert.Equal("anim/pig/pig.prefab", rm.FetchAnimItemsInResModule("Pig"));
        Assert.Equal("", rm.FetchAnimItemsInResModule("cow"));
        Assert.True(rm.CheckResExists("ui/a.prefab"));
        // CheckResExists compares the key as it is, whereas LoadResource also finds it with
        // capitals.
        Assert.False(rm.CheckResExists("UI/a.prefab"));
        Assert.NotNull(rm.LoadResource<ObjectTemplate>("UI/A.prefab", refCount: 1));
    });

    [Fact]
    public void Scripts_CanLoadAssets() => FreshClient.Run(static () =>
    {
        AssetFolders.Start(("a/1:a/1/text.txt", "hello"));
        using var lua = new LuaEnv(ScriptTypes.Exported());
        // Lua has no type arguments, so the asset type is passed as the first parameter. The last
        // call only sets "later" when its function is called, so the test has to run frames until
        // then.
        lua.Run("""
            local rm = CS.RM.GetInstance()
            text = rm:LoadResource(CS.DataAsset, 'A/1/text.txt', 1).Text
            bundle = rm:FindResourceItem('a/1/text.txt').AssetBundle
            rm:LoadResourceObjectAsync('A/1/text.txt', function(asset) later = asset.Text end, 0, 1)
            """);
        Assert.Equal("hello", lua.Globals.Get<string>("text"));
        Assert.Equal("a/1", lua.Globals.Get<string>("bundle"));
        Headless.Until(() => lua.Globals["later"] != null);
        Assert.Equal("hello", lua.Globals.Get<string>("later"));
    });

    [Fact]
    public void PackedContent_IsFound() => FreshClient.Run(static () =>
    {
        // No asset is passed in, so LevelScene has to come from content that was packed
        // beforehand.
        AssetFolders.SetUp();
        var load = SceneLoader.Load("LevelScene");
        Headless.Until(() => load.Done);
        Assert.NotNull(Camera.Main);
    });
}
