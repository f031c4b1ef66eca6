/*
 * Tests how JAnimLoader caches animations, builds and textures. AnimFolders puts the files in
 * place, usually with the bytes of SampleAnimal, and the tests then ask the loader directly or
 * through a renderer. Asynchronous loads are awaited with Headless.Until, while life times pass by
 * stepping Headless.Frame. Removing or replacing a file after it was read shows whether an answer
 * comes from the cache or from a new read.
 */
using Engine.Scenes;

namespace Game.Tests;

public sealed class JAnimLoaderTests
{
    [Fact]
    public void SimultaneousRequests_ReadTheFileOnce() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var results = new List<string>();
        var first = new Request("first", results);
        var second = new Request("second", results);
        // Nothing is cached yet, so the result is null and the path tells what is being read.
        Assert.Null(JAnimLoader.GetBuildAsync("beast", first.Read, out string path));
        JAnimLoader.GetBuildAsync("beast", second.Read, out string samePath);
        Assert.Equal(("animFile/beast/build.bytes", path), (path, samePath));
        Headless.Until(() => results.Count == 2);
        // The first callback parses the bytes and thereby fills the cache, so the second must find
        // the build there instead of parsing again.
        Assert.Equal(["first reads it", "second finds it"], results);
        Assert.NotNull(JAnimLoader.GetBuildAsync("beast", first.Read, out path));
        Assert.Equal("", path);
    });

    [Fact]
    public void UnusedAnimations_AreUnloaded() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("used", "unused");
        Headless.Frame(0.03);
        JAnimLoader.GetAnims("unused");
        JAnimLoader.GetAnims("used");
        // The loop takes 204 steps of 0.3 seconds, 61.2 seconds in all. Only "used" is touched in
        // each step, so only its life is prolonged.
        for (double second = 0; second < 61; second += 0.3)
        {
            Headless.Frame(0.3);
            JAnimLoader.TryGetAnims("used");
            JAnimLoader.UpdateLife();
        }
        // Without the file, only the cache can still supply these animations.
        AnimFolders.Remove("used");
        Assert.NotNull(JAnimLoader.GetAnims("used"));

        // An unused animation stays in the cache until another animation needs its slot.
        AnimFolders.Put("third", SampleAnimal.Animations("third"), []);
        Assert.Equal("third", JAnimLoader.GetAnims("third")!.name);
        Assert.Null(JAnimLoader.TryGetAnims("unused"));
    });

    /// <summary>Low quality has no texture of its own here, so the normal one must appear.</summary>
    [Fact]
    public void Texture_AppearsAfterLoading() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        // The quality has to be set before the figure is shown, because it selects the folder in
        // which textures are looked for.
        GameApp.Instance.FairyManager.SetQuality(0);
        Assert.Equal("tex_low/", JAnimLoader.AssetTexFolder);
        var renderer = AnimFolders.Show("beast", "run", async: true);
        renderer.Pause = true;
        for (int i = 0; i < 2; i++)
            renderer.ReloadAssetsList(); // The second call comes while the files are loading.
        Headless.Until(() =>
        {
            Headless.Frame(0.03);
            return renderer.mTextureLoaded;
        });
        // A finished load isn't enough: the mesh must also have exchanged the temporary texture
        // for another one.
        Assert.NotEqual(JAnimLoader.TempTexture.texture, Assert.Single(renderer.MeshColorIndex).mTex);
    });

    [Fact]
    public void DuplicateTextures_AreLoadedOnce() => FreshClient.Run(static () =>
    {
        // The table says that copy/a.tex is a duplicate of beast/atlas-0.tex. The other words in it are ignored.
        AssetFolders.Start(
            ("tex/beast:tex/beast/atlas-0.png", ""),
            ("tex/1000:tex/1000/repeattextures.bytes", "alone\r\ncopy/a.tex,beast/atlas-0.tex,why\r\n"));
        var texture = JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: false);
        Assert.False(Texture2DItem.IsEmpty(texture));
        // No file exists for copy/a.tex, so the same object can only come from following the table
        // to beast/atlas-0.tex.
        Assert.Same(texture, JAnimLoader.GetTexture2DFromWexaTex("copy", "a.tex", async: false));
    });

    [Fact]
    public void TextureNeededNow_DoesNotWaitForAnEarlierRequest() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        Assert.True(Texture2DItem.IsEmpty(JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: true)));
        // The asynchronous request is still open here. The synchronous one must load the texture
        // itself instead of returning the empty item.
        Assert.False(Texture2DItem.IsEmpty(JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: false)));
    });

    /// <summary>After the end of a level or a change of quality, renderers request the same textures again.</summary>
    [Fact]
    public void TextureRequestedBeforeClearing_IsLoadedAgain() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: true);
        // The cache is cleared while the request is under way. If a trace of that request
        // remained, later requests could wait for a result that no longer arrives.
        JAnimLoader.ClearTextureCache();
        Headless.Until(() =>
        {
            Headless.Frame(0.03);
            return !Texture2DItem.IsEmpty(JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: true));
        });
    });

    [Fact]
    public void FailedTexture_IsRequestedAgainLater() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: true);
        // Calling the callback by hand with a null texture plays the part of a failed load. Even a
        // synchronous request then stays empty for a while.
        JAnimLoader.LoadResourceAsyncCB(texture: null, "beast/atlas-0.tex", "tex/beast/atlas-0.png", JAnimLoader.LoadTextureCB);
        Assert.True(Texture2DItem.IsEmpty(JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: false)));

        // The next attempt is possible after TEXTURE_CACHE_TIME seconds.
        AnimFolders.Frames(count: 4 * JAnimLoader.TEXTURE_CACHE_TIME, seconds: 0.3);
        // Four frames of 0.3 seconds for each second of TEXTURE_CACHE_TIME make 1.2 times that
        // period, so the pause is surely over.
        Assert.False(Texture2DItem.IsEmpty(JAnimLoader.GetTexture2DFromWexaTex("beast", "atlas-0.tex", async: false)));
    });

    [Fact]
    public void ClearedCache_ReadsBuildsAgain() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        Assert.NotNull(JAnimLoader.GetBuild("beast"));
        Assert.NotNull(JAnimLoader.GetAnimDesc("beast"));
        JAnimLoader.ClearCache();
        // With the folder gone, a build that was dropped can't be read again, while the
        // description is still available.
        AnimFolders.Remove("beast");
        Assert.Null(JAnimLoader.GetBuild("beast"));
        Assert.NotNull(JAnimLoader.GetAnimDesc("beast"));
    });

    [Fact]
    public void DamagedFile_IsReplacedByThePlaceholder() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("noimage_large");
        // Both files are cut after 99 bytes, so they start correctly but end too early.
        AnimFolders.Put("beast", SampleAnimal.Animations("beast")[..99], SampleAnimal.Build("beast")[..99]);
        var renderer = AnimFolders.Show("beast", "run", async: true);
        bool loaded = false;
        renderer.LoadAssetsComplete += () => loaded = true;
        Assert.False(renderer.IsAsyncLoaded);
        // The handler was added before this wait, and the placeholder's name is only checked once
        // it has been called.
        Headless.Until(() => loaded);
        Assert.True(renderer.IsAsyncLoaded);
        Assert.Equal("noimage_large", renderer.BuildName);
        Assert.Equal(2, Headless.Errors.Count(static error => error.StartsWith("Animations of beast can't be read")));
    });

    /// <summary>The file is read into animations that haven't been used for a while, but a figure at rest still has them.</summary>
    [Fact]
    public void DamagedFile_DoesNotHideOtherFigures() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run", loop: false);
        // The figure has finished its only run, so for 61 seconds nothing renews the life of its
        // animations and their slot may be reused.
        for (double second = 0; second < 61; second += 0.3)
        {
            Headless.Frame(0.3);
            JAnimLoader.UpdateLife();
        }
        AnimFolders.Put("damaged", SampleAnimal.Animations("damaged")[..999], []);
        Assert.Null(JAnimLoader.GetAnims("damaged"));
        renderer.Invalidate();
        AnimFolders.Frames(count: 3, seconds: 0.03);
        // The new mesh must still have a head and a body with 4 vertices each, although reading
        // the damaged file failed halfway.
        Assert.Equal(8, renderer.Object.Get<MeshRenderer>()!.Mesh!.VertexCount);
    });

    sealed class Request(string name, List<string> results)
    {
        /// <summary>
        /// Looks in the cache before parsing, since an earlier callback for the same asset may have
        /// filled it. The recorded text tells which of the two happened.
        /// </summary>
        public void Read(string asset, string path, int length)
        {
            bool found = JAnimLoader.TryGetBuild(asset) != null;
            if (!found)
                JAnimLoader.GetBuildAsyncCallback(asset, path, length);
            results.Add(name + (found ? " finds it" : " reads it"));
        }
    }
}
