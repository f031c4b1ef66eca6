using System.Text.Json.Serialization;
using System.Text.RegularExpressions;

namespace GKMap;

/// <summary>Entries that were chosen from a list. Saved records store them as a single text.</summary>
public sealed partial class Selection
{
    /// <summary>Whether the text contains LIST.id. Otherwise, it contains ids in quotes.</summary>
    public bool needPrefix;

    /// <summary>The name of the list.</summary>
    public string fileName = "";

    /// <summary>The entries as a Lua table: {"a","b",} or {LIST.a,LIST.b,}.</summary>
    public string JsonBriefInfo = "{}";

    public Selection() { }

    public Selection(string list) => fileName = list;

    [JsonIgnore]
    public IEnumerable<string> Ids
    {
        get => Names().Matches(JsonBriefInfo).Select(found => found.Groups["id"].Value);
        set => JsonBriefInfo = $"{{{string.Concat(value.Select(id => needPrefix ? $"{fileName}.{id}," : $"\"{id}\","))}}}";
    }

    /// <summary>The chosen entries that still exist. With prefixes, they can be from other lists.</summary>
    public IEnumerable<Selectable> Entries => Names().Matches(JsonBriefInfo).Select(found =>
        GKMapConfigData.configs.GetValueOrDefault(found.Groups["list"] is { Success: true } list ? list.Value : fileName)
            ?.GetItem(found.Groups["id"].Value)).OfType<Selectable>();

    /// <summary>Returns the entries as a Lua table.</summary>
    public override string ToString() =>
        new Selection(fileName) { needPrefix = needPrefix, Ids = Entries.Select(entry => entry.id) }.JsonBriefInfo;

    [GeneratedRegex("""
        "(?<id>[^"]*)"|(?<list>[^{,.]*)\.(?<id>[^,}]*)
        """)]
    private static partial Regex Names();
}
