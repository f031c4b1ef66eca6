using System.Text.RegularExpressions;

namespace Packer.Steps;

/// <summary>Finds keys in windows, scripts and tables that no language has a text for. Players would read the key itself.</summary>
public sealed partial class TextKeys : Step
{
    const string Texts = "language/english.json";

    /// <summary>The columns that refer to texts.</summary>
    static readonly (string Table, string Column)[] columns =
    [
        ("ResGuideAction", "GuideText"), ("Resachievement", "Name"),
        ("Resachievement", "Description"), ("Resactionbutton", "buttonNameID"), ("Resbuff_status", "textID_title"),
        ("Resloadingtext", "Text"), ("Resmainroleinfo", "Name"),
        ("Resnpctalk", "TalkTextID"), ("Resskill", "skillname"), ("Restranscript", "TranscriptType"),
        ("Restranscript", "Name"), ("Restranscript", "Introduce"), ("Resunlockcontrol", "Explain"),
    ];

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        if (content.In(Texts).FirstOrDefault() is not { } texts)
            yield break;
        foreach (var file in content.In("ui/", ".xml"))
            yield return new Job($"texts of {file.Path}", [file, texts], _ => Check(file, texts, InWindow()));
        foreach (var file in content.In("scripts/", ".lua"))
            yield return new Job($"texts of {file.Path}", [file, texts], _ => Check(file, texts, InScript()));
        foreach (var (table, column) in columns)
        {
            if (content.In($"tables/{table}.tsv").FirstOrDefault() is { } file)
                yield return new Job($"texts of {table}.{column}", [file, texts], _ => CheckColumn(file, texts, column));
        }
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

    static void CheckColumn(SourceFile file, SourceFile texts, string column)
    {
        var known = texts.Read<Dictionary<string, string>>().Keys;
        foreach (var (key, line) in References.Cells(file, column))
        {
            if (key != "0" && !known.Contains(key))
                throw file.Error($"No language has the text \"{key}\"", line);
        }
    }

    /// <summary>Attributes such as title="craft.make".</summary>
    [GeneratedRegex("(?<text>=)\"(?<key>[a-z]\\w*\\.[\\w.]+)\"")]
    private static partial Regex InWindow();

    /// <summary>
    /// Strings such as 'craft.make', or the beginning of one as in 'goods.' .. name. Names of a window's parts look the same, but they
    /// follow "Child", "OnClick" or "OnEachClick".
    /// </summary>
    [GeneratedRegex(@"(?<!Child[ (]|Click\()(?<text>(?<=Text[ (]))?'(?<key>[a-z]\w*\.[\w.]*)'(?<more> \.\.)?")]
    private static partial Regex InScript();
}
