using System.Text.RegularExpressions;

namespace Packer.Steps;

/// <summary>Checks that tables only refer to rows that exist. The client would ignore missing ones without an error.</summary>
sealed partial class References : Step
{
    const string Folder = "tables/";

    /// <summary>
    /// Each column, and the column that it refers to. A cell can contain several references: "104,2;107,1" refers to 104 and 107.
    /// </summary>
    static readonly (string From, string To)[] all =
    [
        ("Resnpctalk.NextID", "Resnpctalk.ID"),
        ("ResStory.NextAfterStartID", "ResStory.ID"),
        ("ResStory.NextAfterEndID", "ResStory.ID"),
        ("ResGuideStep.Steps", "ResGuideAction.ID"),
    ];

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var files = content.In(Folder, ".tsv").ToDictionary(file => Path.GetFileNameWithoutExtension(file.Path));
        foreach (var (from, to) in all)
        {
            var (table, column) = Split(from);
            var (targetTable, key) = Split(to);
            if (files.TryGetValue(table, out var file) && files.TryGetValue(targetTable, out var target))
                yield return new Job($"{from} in {to}", [file, target], _ => Check(file, column, target, key));
        }
    }

    static void Check(SourceFile file, string column, SourceFile target, string key)
    {
        var known = Cells(target, key).Select(cell => cell.Text).ToHashSet();
        foreach (var (text, line) in Cells(file, column))
        {
            foreach (Match name in Names().Matches(text))
            {
                if (name.Value != "0" && !known.Contains(name.Value))
                    throw file.Error($"{column} refers to {name.Value}, which isn't in {Path.GetFileName(target.Path)}", line);
            }
        }
    }

    internal static IEnumerable<(string Text, int Line)> Cells(SourceFile file, string column)
    {
        string[] lines = file.Text.ReplaceLineEndings("\n").Split('\n');
        int columnIndex = Array.IndexOf(lines[0].Split('\t'), column);
        for (int i = 1; columnIndex >= 0 && i < lines.Length; i++)
        {
            if (lines[i].Split('\t').ElementAtOrDefault(columnIndex) is { Length: > 0 } cell)
                yield return (cell, i + 1);
        }
    }

    static (string Table, string Column) Split(string reference) => (reference.Split('.')[0], reference.Split('.')[1]);

    /// <summary>The first value after each ";" or "{", and all values between "[" and "]".</summary>
    [GeneratedRegex(@"(?<=^|[;{]|\[[^\]]*)[^,;{}\[\]]+")]
    private static partial Regex Names();
}
