using System.Text.Json.Serialization;
using System.Text.RegularExpressions;

namespace GKMap;

/// <summary>Entries chosen from a list, as saved records name them: all in one text.</summary>
public sealed partial class Selection
{
    /// <summary>Each id comes after the list's name and a full stop, else between quotes.</summary>
    public bool needPrefix;

    /// <summary>The list's name.</summary>
    public string fileName = "";
    public string JsonBriefInfo = "{}";

    public Selection() { }

    public Selection(string list) => fileName = list;

    [JsonIgnore]
    public IEnumerable<string> Ids
    {
        get => Names().Matches(JsonBriefInfo).Select(found => found.Groups["id"].Value);
        set => JsonBriefInfo = $"{{{string.Concat(value.Select(id => needPrefix ? $"{fileName}.{id}," : $"\"{id}\","))}}}";
    }

    /// <summary>Those that there are. The text may name some of other lists.</summary>
    public IEnumerable<Selectable> Entries => Names().Matches(JsonBriefInfo).Select(found =>
        GKMapConfigData.configs.GetValueOrDefault(found.Groups["list"] is { Success: true } list ? list.Value : fileName)
            ?.GetItem(found.Groups["id"].Value)).OfType<Selectable>();

    /// <summary>As Lua tables hold them.</summary>
    public override string ToString() => new Selection(fileName) { needPrefix = needPrefix, Ids = Entries.Select(one => one.id) }.JsonBriefInfo;

    [GeneratedRegex("""
        "(?<id>[^"]*)"|(?<list>[^{,.]*)\.(?<id>[^,}]*)
        """)]
    private static partial Regex Names();
}
