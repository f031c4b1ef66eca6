/*
 * Breaks one line of a copy of the sample content and checks that the packer names the exact file
 * and line and gives a useful message. The test copies four content folders to a temporary root,
 * edits one rules file, runs the steps that read rules, and looks at the first relevant error.
 */
using Engine.Tests;
using Packer;
using Packer.Steps;

namespace Game.Tests;

/// <summary>
/// xUnit creates an instance for each case, so each has its own root folder and Dispose removes
/// only that one.
/// </summary>
public sealed class RuleTests : IDisposable
{
    readonly string root = Directory.CreateTempSubdirectory("rules-").FullName;

    public void Dispose() => Directory.Delete(root, recursive: true);

    [Theory]
    [InlineData("items", "\"flint\": 2, \"twigs\": 1", "\"flimt\": 2, \"twigs\": 1", "\"flimt\" isn't in items")]
    [InlineData("items", "\"flint\": 2, \"twigs\": 1", "\"flint\": 2.5, \"twigs\": 1", "could not be converted")]
    [InlineData("items", "\"rope\": { \"id\": 107", "\"rope\": { \"id\": 106", "\"plank\" also has the id 106")]
    [InlineData("items", "\"rope\": { ", "\"rope\": { \"icon\": \"rpoe\", ", "There is no image ui://Resources/rpoe")]
    [InlineData("items", "\"rope\": { ", "\"cord\": { \"id\": 999, \"icon\": \"rope\" }, \"rope\": { ", "No language has the text \"goods.cord\"")]
    [InlineData("items", "\"tab\": \"tools\", \"order\": 1,", "\"order\": 1,", "The recipe needs a \"tab\": tools, food")]
    [InlineData("items", "\"flint\": 2, \"twigs\": 1", "\"flint\": 2, \"twigs\": -1", "The amount of \"twigs\" must be more than 0")]
    [InlineData("items", "\"needs\": { \"flint\": 2, \"twigs\": 1 }", "\"neds\": { \"flint\": 2, \"twigs\": 1, }", "know the field \"neds\"")]
    [InlineData("items", "\"slot\": \"hat\"", "\"slot\": \"hatt\"", "$.strawhat.slot")]
    [InlineData("quests", "\"chapter\": 1", "\"chaptr\": 1", "a_roof.ends.chaptr")]
    [InlineData("creatures", "\"drops\": { \"meat\": 1 }", "\"drops\": { \"maet\": 1 }", "\"maet\" isn't in items")]
    public void InvalidRule_IsReportedWithItsLine(string file, string text, string change, string message)
    {
        string content = Path.Combine(PictureCheck.Repository, "sample/Content");
        foreach (string path in new[] { "rules", "ui", "art", "language" }.SelectMany(
            folder => Directory.GetFiles(Path.Combine(content, folder), "*", SearchOption.AllDirectories)))
        {
            string copy = Path.Combine(root, "content", Path.GetRelativePath(content, path));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(path, copy);
        }
        string rules = Path.Combine(root, "content/rules", file + ".json");
        string[] lines = File.ReadAllLines(rules);
        // Only the first line that contains the text is changed. If the sample no longer contains
        // it, the index is -1 and the next line throws, so the cases must be kept in step with the
        // sample. The index counts from 0, hence line + 1 in the expected error.
        int line = Array.FindIndex(lines, line => line.Contains(text));
        lines[line] = lines[line].Replace(text, change);
        File.WriteAllLines(rules, lines);
        string work = Path.Combine(root, "work");

        var errors = new ContentPacker([new Tables(), new RuleChecks(), new RuleFields()], new SourceFolder(Path.Combine(root, "content")),
            new JobCache(work, version: "1"), new PackedFolder(Path.Combine(root, "packed"), work, version: "1")).Run();

        // Just three steps run here, so copied files such as images can be reported as packed by
        // no step. Those errors are skipped.
        string error = errors.Select(error => error.ForBuild).First(error => !error.Contains("No step packs"));
        Assert.StartsWith($"{rules}({line + 1}): error CONTENT: ", error);
        Assert.Contains(message, error);
    }
}
