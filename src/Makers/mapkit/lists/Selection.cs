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

    public IEnumerable<Selectable> Entries =>
        GKMapConfigData.configs.GetValueOrDefault(fileName) is { } list ? Ids.Select(list.GetItem).OfType<Selectable>() : [];

    [GeneratedRegex("""
        "(?<id>[^"]*)"|\.(?<id>[^,}]*)
        """)]
    private static partial Regex Names();
}
