using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Engine;

namespace Game;

/// <summary>The launcher's own texts. It can't use the game's texts, because they may have to be downloaded first.</summary>
[NotReplaceable]
public sealed class OrcavelLanguageManager
{
    readonly Dictionary<string, string> languageDict = [];

    /// <summary>Uses the language that the player has chosen in the game, or the default language before that.</summary>
    public OrcavelLanguageManager()
    {
        int chosen = Preferences.GetInt(LanguageManager.GAME_LANGUAGE_CONFIG, -1);
        curLanguage = chosen >= 0 ? (GameLanguage)chosen : LanguageManager.FirstLanguage;
        if (curLanguage is GameLanguage.chinese_t or GameLanguage.chinese_exam)
            curLanguage = GameLanguage.chinese_s;
        if (!File.Exists(FileOf(curLanguage)))
            curLanguage = GameLanguage.english;
        Read(FileOf(curLanguage));
    }

    public GameLanguage curLanguage { get; }

    /// <returns>An empty text for an unknown key.</returns>
    public string getText(string key) => languageDict.GetValueOrDefault(key, "");

    public string getText(string key, params ReadOnlySpan<object?> values) =>
        string.Format(CultureInfo.InvariantCulture, getText(key), values);

    static string FileOf(GameLanguage language) => InstalledFiles.Find($"Language/{language}.xml");

    void Read(string file)
    {
        try
        {
            foreach (var text in XDocument.Load(file).Root!.Elements())
                languageDict[(string?)text.Attribute("name") ?? ""] = text.Value;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or XmlException)
        {
            Log.Error($"The launcher's texts can't be read: {e.Message}");
        }
    }
}
