/*
 * Checks how a bundle file hands out its assets: once per asset, without decoding twice, and with
 * damage noticed. The constructor writes a bundle with two texts to a temporary file, and the
 * tests open it or first overwrite it with their own content. Work on the bundle runs inside
 * EngineThread.Run, where the test itself calls MainThread.Run to complete requests.
 */
using System.Text;
using Engine.Assets;

namespace Engine.Tests.Assets;

/// <summary>
/// Test classes of one collection don't run at the same time.
/// </summary>
[Collection(nameof(EngineThread))]
public sealed class BundleTests : IDisposable
{
    readonly string path = Path.GetTempFileName();
    readonly CapturedLog errors = new(LogLevel.Error);

    public BundleTests()
    {
        using var file = File.Create(path);
        BundleFile.Write(file, [
            ("long.txt", AssetKind.Data, Encoding.UTF8.GetBytes(new string('a', 5000))),
            ("kurz/größe.txt", AssetKind.Data, Encoding.UTF8.GetBytes("ß")),
        ]);
    }

    public void Dispose()
    {
        errors.Dispose();
        File.Delete(path);
    }

    [Fact]
    public void Assets_AreLoadedOnlyOnce() => EngineThread.Run(() =>
    {
        var bundle = Bundle.Open(path)!;
        var loading = bundle.LoadAsync("long.txt");
        Assert.False(loading.Done);
        while (!loading.Done)
            MainThread.Run();
        Assert.Equal(5000, ((DataAsset)loading.Result!).Text.Length);
        Assert.Same(loading.Result, bundle.Load("long.txt"));
        Assert.Equal("ß", ((DataAsset)bundle.Load("kurz/größe.txt")!).Text);
        Assert.Null(bundle.Load("missing"));
        Assert.Contains("has no missing", Assert.Single(errors));
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void AssetsNeededBeforeTheirRequestIsDone_AreDecodedOnlyOnce() => EngineThread.Run(() =>
    {
        const int Count = 50, Size = 1_000_000;
        // Replaces the file that the constructor wrote.
        using (var file = File.Create(path))
            BundleFile.Write(file, Enumerable.Range(0, Count).Select(static i => ($"{i}", AssetKind.Data, new byte[Size])));
        var bundle = Bundle.Open(path)!;
        long before = GC.GetTotalAllocatedBytes(precise: true);
        var requests = Enumerable.Range(0, Count).Select(i => bundle.LoadAsync($"{i}")).ToArray();
        // Going backwards, Load asks for assets whose requests are likely still waiting.
        for (int i = Count - 1; i >= 0; i--)
            Assert.NotNull(bundle.Load($"{i}"));
        while (!requests.All(static request => request.Done))
            MainThread.Run();
        // Fifty assets of 1,000,000 bytes need at least 50,000,000. The limit of 51,000,000 leaves
        // room for small objects, but not for decoding even one asset again.
        Assert.InRange(GC.GetTotalAllocatedBytes(precise: true) - before, Count * Size, (Count + 1) * Size);
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void DamagedByte_AffectsOnlyItsAsset() => EngineThread.Run(() =>
    {
        byte[] whole = File.ReadAllBytes(path);
        for (int i = 0; i < whole.Length; i++)
        {
            var damaged = (byte[])whole.Clone();
            // XOR with a value other than zero changes the byte, whatever it was.
            damaged[i] ^= 0x55;
            File.WriteAllBytes(path, damaged);
            errors.Clear();
            var bundle = Bundle.Open(path);
            // A bundle that doesn't open counts as two missing assets.
            int missing = bundle == null ? 2 : Convert.ToInt32(bundle.Load("long.txt") == null)
                + Convert.ToInt32(bundle.Load("kurz/größe.txt") == null);
            bundle?.Unload(withAssets: true);
            Assert.True(missing >= 1, $"byte {i} can be damaged unnoticed");
            // A bundle that can't be opened gives one error in total, otherwise there is one per
            // missing asset.
            Assert.Equal(bundle == null ? 1 : missing, errors.Count);
        }
        File.WriteAllBytes(path, whole[..^1]);
        Assert.Null(Bundle.Open(path));
    });
}
