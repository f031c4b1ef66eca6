namespace Servers;

/// <summary>The clients' texts, for the few that the servers need in all languages.</summary>
static class Translations
{
    /// <summary>The texts of each language, by the code that clients use for it.</summary>
    static readonly Dictionary<string, Dictionary<string, string>> texts = new()
    {
        ["en"] = Json.Table<Dictionary<string, string>>("english"),
        ["de"] = Json.Table<Dictionary<string, string>>("german"),
        ["zh-Hans"] = Json.Table<Dictionary<string, string>>("chinese_s"),
    };

    /// <returns>A text in each language.</returns>
    public static IEnumerable<(string Language, string Text)> Of(string key) => texts.Select(language => (language.Key, language.Value[key]));
}
