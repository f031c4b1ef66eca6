/*
 * Packs a small content folder in a temporary directory and checks the bundles, the reuse of
 * earlier results and the reported errors. The constructor writes a valid set of files; a test
 * then adds, replaces or deletes some and calls Pack or Run, which return the errors as a list.
 * The folders "content", "work" and "packed" share one root, so a second run within a test meets
 * the results of the first. xUnit creates a new instance for each case, so no case sees the files
 * of another.
 */
using System.Text;
using Engine.Assets;
using Engine.Graphics;
using Packer;
using Packer.Steps;

namespace Game.Tests;

public sealed class PackerTests : IDisposable
{
    /// <summary>
    /// The sprite is named on the third line, and InvalidContent_IsReportedWithItsLine expects that
    /// number, so a change of the layout here breaks that case.
    /// </summary>
    const string Prefab = """
        {
          "Components": {
            "SpriteRenderer": { "Sprite": "leaf.png" }
          }
        }
        """;

    readonly string root = Directory.CreateTempSubdirectory("packer-").FullName;

    public PackerTests()
    {
        Put("Assets/Effect/1000/Leaf.prefab", Prefab);
        Put("Assets/Effect/1000/leaf.png", new Picture(1, 1, new byte[4]).ToPng());
        // The files of one window go to two bundles: this texture to UI/MainWnd, the UISetting
        // file below to uisetting/mainwnd.
        Put("Assets/UI/MainWnd/Textures/high/Main_atlas0.png", new Picture(1, 1, new byte[4]).ToPng());
        Put("Assets/UI/MainWnd/UISetting/Main_fui.bytes", "window");
        Put("Assets/Common/1000/Lua/64Bit/Main.bytes", "print('hello')");
        // Must be skipped without an error, unlike Pictures/leaf.gif in a later test, which no
        // step accepts.
        Put("README.md", "for people only");
    }

    public void Dispose() => Directory.Delete(root, recursive: true);

    [Fact]
    public void PackedAssets_AreInTheExpectedBundles()
    {
        Assert.Empty(Pack());
        var mapping = global::DataMappingConfig.Parser.ParseFrom(File.ReadAllBytes(Packed("DataMappingConfig.pb")));
        // Paths are lowercase, relative to Assets and sorted, while a bundle name can keep its
        // capitals, as UI/MainWnd does.
        Assert.Equal(
            [
                "common/1000/lua/64bit/main.bytes in common/1000",
                "effect/1000/leaf.png in effect/1000",
                "effect/1000/leaf.prefab in effect/1000",
                "ui/mainwnd/textures/high/main_atlas0.png in UI/MainWnd",
                "ui/mainwnd/uisetting/main_fui.bytes in uisetting/mainwnd",
            ],
            mapping.ConfigList.Select(item => $"{item.AssetRelPath} in {item.AssetBundle}"));
        var script = mapping.ConfigList[0];
        // Within a bundle, AssetName is the key of the entry; AssetRelPath is only the key in the
        // mapping.
        using var bundle = BundleFile.Open(Packed(script.AssetBundle));
        Assert.Equal("print('hello')", Encoding.UTF8.GetString(bundle.Read(bundle.Entries[script.AssetName])));
    }

    [Fact]
    public void UnchangedBundles_AreNotRewritten()
    {
        Pack();
        // An old write time makes rewriting visible, because a file written by the second run gets
        // the current time.
        var old = new DateTime(2020, 1, 1, 0, 0, 0, DateTimeKind.Utc);
        foreach (string path in Directory.GetFiles(Packed(""), "*", SearchOption.AllDirectories))
            File.SetLastWriteTimeUtc(path, old);
        Put("Assets/Common/1000/Lua/64Bit/Main.bytes", "print('bye')");
        // The bundle of the first run is still in the output, so the second run has to delete it
        // once its sources are gone.
        Directory.Delete(Path.Combine(root, "content/Assets/UI"), recursive: true);
        Assert.Empty(Pack());
        Assert.NotEqual(old, File.GetLastWriteTimeUtc(Packed("common/1000")));
        Assert.Equal(old, File.GetLastWriteTimeUtc(Packed("effect/1000")));
        Assert.False(File.Exists(Packed("UI/MainWnd")));
    }

    [Fact]
    public void ChangedPacker_RewritesAllBundles()
    {
        int created = 0;
        var job = new Job("leaf", [new SourceFolder(Path.Combine(root, "content")).Files.First()], _ => created++);
        // The first "1" creates the result, the second "1" reuses it and "2" creates it again,
        // which makes 2. The cache object is new each time, so the reuse can't depend on keeping
        // the object.
        foreach (string version in (string[])["1", "1", "2"])
        {
            var cache = new JobCache(Path.Combine(root, "work"), version);
            cache.Get(job, cache.Fingerprint(job));
        }
        Assert.Equal(2, created);
    }

    [Theory]
    [InlineData("Assets/Effect/1000/Bad.prefab", "{\n\"Nmae\": 1 }", 2, "Nmae")]
    [InlineData("Assets/Effect/1000/Bad.prefab", "{\n\"Components\":\n{ \"Wings\": {} } }", 3, "no component \"Wings\"")]
    [InlineData("Assets/Effect/2000/Leaf.prefab", Prefab, 3, "leaf.png isn't in the bundle effect/2000")]
    [InlineData("Assets/Effect/1000/bad.png", "not an image", 1, "isn't an image")]
    [InlineData("Assets/Effect/1000/leaf.png.json", "{\n\"Wrap\": \"Sometimes\" }", 2, "Wrap")]
    [InlineData("Assets/effect/1000/leaf.prefab", Prefab, 1, "also made from")]
    [InlineData("Pictures/leaf.gif", "", 1, "No step packs files like this")]
    [InlineData("language/english.json", "{ \"7\": \"Whirl\",\n\"7\": \"Chop\" }", 2, "Duplicate")]
    [InlineData("language/german.xml", "<resources>\n<string</resources>", 2, "'<'")]
    public void InvalidContent_IsReportedWithItsLine(string path, string text, int line, string message)
    {
        Put(path, text);
        var errors = Pack();
        string error = Assert.Single(errors).ForBuild;
        Assert.StartsWith($"{Path.Combine(root, "content", path)}({line}): error CONTENT: ", error);
        Assert.Contains(message, error);
        // A single error keeps the whole output from being written; as this is the first run, the
        // folder doesn't even exist.
        Assert.False(Directory.Exists(Packed("")));
    }

    /// <summary>
    /// Nine drawings use the colour "$ink". If the palette can't be parsed, only that is reported;
    /// if it is valid but lacks the colour, three errors are expected instead of nine.
    /// </summary>
    [Theory]
    [InlineData("{ oops }", 1)]
    [InlineData("{}", 3)]
    public void TypoInThePalette_IsNotReportedForEachDrawing(string palette, int errors)
    {
        // Without the constructor's files, errors can come only from the art folder.
        Directory.Delete(Path.Combine(root, "content"), recursive: true);
        Put("art/palette.json", palette);
        for (int i = 0; i < 9; i++)
            Put($"art/effects/dot{i}.svg", """<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8" color="$ink"/>""");
        Assert.Equal(errors, Run(Step.All).Count);
    }

    [Fact]
    public void InvalidFigure_IsTheOnlyError()
    {
        Directory.Delete(Path.Combine(root, "content"), recursive: true);
        Put("art/palette.json", "{}");
        Put("art/figures/cow/figure.json", """{ "Base": "nobody" }""");
        Put("art/figures/hen/figure.json", """{ "Views": { "side": [] } }""");
        Put("art/effects/dot.svg", """<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path d="M0 0H8V8Z"/></svg>""");
        // The unknown base of "cow" is reported alone: neither the empty view of "hen" nor the
        // drawing adds an error.
        Assert.Contains("There is no such figure", Assert.Single(Run(Step.All)).Message);
    }

    /// <summary>
    /// The cases are a sound without an event, a note that doesn't exist, an event whose clip is
    /// missing, and an event without clips and group.
    /// </summary>
    [Theory]
    [InlineData("sounds/Farm/cow.json", "{ }", "No event plays this sound")]
    [InlineData("sounds/Farm/bell.json", """{ "Instruments": [{ "Notes": ["H4"] }] }""", "\"H4\" isn't a valid note")]
    [InlineData("sounds/Town/events.json", """{ "Events": [{ "Paths": ["a"], "Clips": ["x.ogg"], "Group": "g" }] }""", "x.ogg")]
    [InlineData("sounds/Town/events.json", """{ "Events": [{ "Paths": ["event:/bell"] }] }""", "needs clips and a group")]
    public void InvalidSound_IsReported(string path, string text, string message)
    {
        Put("sounds/Farm/events.json", """{ "Events": [{ "Paths": ["event:/bell"], "Clips": ["bell.json"], "Group": "g" }] }""");
        Put("sounds/Farm/bell.json", """{ "Instruments": [{ "Notes": ["A4"] }] }""");
        // The sounds must be valid first, so that the error below is due to the file put after
        // this line.
        Assert.Empty(Pack());
        Put(path, text);
        Assert.Contains(Pack(), error => error.ForBuild.Contains(path) && error.Message.Contains(message));
    }

    /// <summary>
    /// The wrong text must be rejected and the right one accepted in the same file. A key that is
    /// joined with a variable is checked as a prefix: 'bag.ti' fits "bag.title", but nothing starts
    /// with 'bag.no'. The argument of wnd:Child isn't taken for a text key, so 'bag.list' is
    /// accepted.
    /// </summary>
    [Theory]
    [InlineData("ui/Bag/Bag.xml", "<text text=\"bag.titel\"/>", "<text text=\"bag.title\" color=\"$ink\"/>")]
    [InlineData("scripts/Bag.lua", "Show { title = Text 'bug.title' }", "Text('bag.title', 5)")]
    [InlineData("scripts/Bag.lua", "local pages = { 'bag.titel' }", "wnd:Child 'bag.list'")]
    [InlineData("scripts/Bag.lua", "Text('bag.no' .. name)", "Text('bag.ti' .. name)")]
    public void TextKeyWithoutAText_IsRejected(string path, string wrong, string right)
    {
        Put("language/english.json", """{ "bag.title": "Bag" }""");
        Put(path, "\n" + wrong);
        Assert.StartsWith($"{Path.Combine(root, "content", path)}(2): error CONTENT: No language has the text \"b",
            Assert.Single(Pack(new TextKeys())).ForBuild);
        Put(path, right);
        Assert.Empty(Pack(new TextKeys()));
    }

    [Theory]
    [InlineData("language/german.json", "{ }", "language/english.json(2)", "german.json doesn't have the text \"7\"")]
    [InlineData("language/german.json", "{ \"7\": \"\",\n\"8\": \"\" }", "language/german.json(2)", "english.json doesn't have the text \"8\"")]
    [InlineData("tables/Resskill.tsv", "ID\tskillname\n1\t7\n2\t8", "tables/Resskill.tsv(3)", "No language has the text \"8\"")]
    public void MissingText_IsReportedWithItsLine(string path, string text, string place, string message)
    {
        Put("language/english.json", "{\n\"7\": \"Whirl\" }");
        Put(path, text);
        Assert.Equal($"{Path.Combine(root, "content", place)}: error CONTENT: {message}", Assert.Single(Pack(new TextKeys())).ForBuild);
    }

    IReadOnlyList<SourceException> Pack(params Step[] more) => Run([new AssetFiles(), new Sounds(), new Languages(), .. more]);

    /// <summary>
    /// Creates all objects anew for each run, so only the folders on disk carry anything over to
    /// the next one.
    /// </summary>
    IReadOnlyList<SourceException> Run(IEnumerable<Step> steps)
    {
        string work = Path.Combine(root, "work");
        var content = new SourceFolder(Path.Combine(root, "content"));
        var packed = new PackedFolder(Packed(""), work, version: "1");
        return new ContentPacker(steps, content, new JobCache(work, "1"), packed).Run();
    }

    string Packed(string name) => Path.Combine(root, "packed", name);

    void Put(string path, string text) => Put(path, Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// Creates missing folders and overwrites an existing file, which is how tests replace the
    /// constructor's files.
    /// </summary>
    void Put(string path, byte[] bytes)
    {
        string full = Path.Combine(root, "content", path);
        Directory.CreateDirectory(Path.GetDirectoryName(full)!);
        File.WriteAllBytes(full, bytes);
    }
}
