using Packer;
using Packer.Steps;

namespace Game.Tests;

public sealed class RuleTests : IDisposable
{
    readonly string root = Directory.CreateTempSubdirectory("rules-").FullName;

    public void Dispose() => Directory.Delete(root, recursive: true);

    [Theory]
    [InlineData("\"log\": 2,\n \"lgo\": 1", 5, "\"lgo\" isn't in items.json")]
    [InlineData("\"log\": 2.5", 4, "could not be converted")]
    [InlineData("\"log\": 2 } }, \"id\": 1, \"craft\": { \"needs\": { \"log\": 3", 3, "\"log\" also has the id 1")]
    [InlineData("\"log\": 2 } }, \"icon\": \"bark\", \"craft\": { \"needs\": { \"log\": 3", 3, "There is no image ui://Resources/bark")]
    [InlineData("\"rope\": 2", 3, "No language has the text \"found.rope\"")]
    public void InvalidRule_IsReportedWithItsLine(string needs, int line, string message)
    {
        Write("language/english.json", """
            { "goods.log": "Log", "about.log": "Wood", "found.log": "From trees", "goods.rope": "Rope", "about.rope": "Useful" }
            """);
        Write("ui/Resources/package.json", """{ "Pictures": "art/ui/items" }""");
        Write("art/ui/items/log.svg", "<svg/>");
        Write("art/ui/items/rope.svg", "<svg/>");
        foreach (string empty in new[] { "structures", "floors" })
            Write($"rules/{empty}.json", "{}");
        Write("rules/areas.json", """{ "across": 1, "open": [ 1 ], "rings": [] }""");
        Write("rules/homelevels.json", "[]");
        string path = Write("rules/items.json", $$"""
            {
              "log": { "id": 1 },
              "rope": { "id": 2, "craft": { "needs": {
                {{needs}}
              } } }
            }
            """);
        string work = Path.Combine(root, "work");
        var packer = new ContentPacker([new Tables(), new RuleChecks()], new SourceFolder(Path.Combine(root, "content")),
            new JobCache(work, version: "1"), new PackedFolder(Path.Combine(root, "packed"), work));
        string error = packer.Run().Select(error => error.ForBuild).First(error => !error.Contains("No step packs"));
        Assert.StartsWith($"{path}({line}): error CONTENT: ", error);
        Assert.Contains(message, error);
    }

    string Write(string name, string text)
    {
        string path = Path.Combine(root, "content", name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
        return path;
    }
}
