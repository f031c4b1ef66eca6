using System.Text.RegularExpressions;

namespace Packer.Steps;

/// <summary>Finds keys in windows and scripts that no language has a text for. Players would read the key itself.</summary>
public sealed partial class TextKeys : Step
{
    const string Texts = "language/english.json";

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        if (content.In(Texts).FirstOrDefault() is not { } texts)
            yield break;
        foreach (var file in content.In("ui/", ".xml"))
            yield return new Job($"texts of {file.Path}", [file, texts], _ => Check(file, texts, InWindow()));
        foreach (var file in content.In("scripts/", ".lua"))
            yield return new Job($"texts of {file.Path}", [file, texts], _ => Check(file, texts, InScript()));
    }

    static void Check(SourceFile file, SourceFile texts, Regex pattern)
    {
        var known = texts.Read<Dictionary<string, string>>().Keys;
        var groups = known.Select(key => key.Split('.')[0]).ToHashSet();
        string[] lines = file.Text.Split('\n');
        for (int i = 0; i < lines.Length; i++)
        {
            foreach (Match match in pattern.Matches(lines[i]))
            {
                // "text" marks places that always contain a key, and "more" a string that is only the beginning of a key.
                string key = match.Groups["key"].Value;
                bool isKey = match.Groups["text"].Success || groups.Contains(key.Split('.')[0]);
                bool exists = match.Groups["more"].Success ? known.Any(text => text.StartsWith(key)) : known.Contains(key);
                if (isKey && !exists)
                    throw file.Error($"No language has the text \"{key}\"", i + 1);
            }
        }
    }

    /// <summary>Attributes such as title="craft.make".</summary>
    [GeneratedRegex("(?<text>=)\"(?<key>[a-z]\\w*\\.[\\w.]+)\"")]
    private static partial Regex InWindow();

    /// <summary>
    /// Strings such as 'craft.make', or the beginning of one as in 'goods.' .. name. Names of a window's parts look the same, but they
    /// follow "Child" or "OnClick".
    /// </summary>
    [GeneratedRegex(@"(?<!Child[ (]|OnClick\()(?<text>(?<=Text[ (]))?'(?<key>[a-z]\w*\.[\w.]*)'(?<more> \.\.)?")]
    private static partial Regex InScript();
}
