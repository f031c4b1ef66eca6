using System.Globalization;
using Engine;
using Engine.Assets;
using Engine.Ui;

namespace Game;

/// <summary>The player's language, and all texts of the game in it.</summary>
/// <remarks>
/// Texts come from the language's file, or else from the text table. The server adds texts of its own. All of them can have
/// placeholders for values: <c>#STR0#</c>, <c>#STR1#</c> and so on.
/// </remarks>
[ForScripts]
public sealed partial class LanguageManager : Singleton<LanguageManager>
{
    internal const string GAME_LANGUAGE_CONFIG = "GameLanguage";
    const string NoTranslatePrefix = "[@dont_translate]";

    /// <summary>The language for texts that aren't available in the player's language.</summary>
    public const string DefalutLanguageCode = "en";

    /// <summary>The special character distinguishes the server's keys from all others.</summary>
    const string ServerKey = "server_key_⍁_";

    /// <summary>The separators of thousands, for languages that don't use a comma.</summary>
    static readonly Dictionary<GameLanguage, NumberFormatInfo> numberFormats = new()
    {
        [GameLanguage.german] = new() { NumberGroupSeparator = "." },
        [GameLanguage.Indonesian] = new() { NumberGroupSeparator = "." },
        [GameLanguage.italian] = new() { NumberGroupSeparator = "." },
        [GameLanguage.spanish] = new() { NumberGroupSeparator = "." },
        [GameLanguage.txtrtuguese_br] = new() { NumberGroupSeparator = "." },
        [GameLanguage.turkish] = new() { NumberGroupSeparator = "." },
        [GameLanguage.russian] = new() { NumberGroupSeparator = "\u00A0" },
        [GameLanguage.french] = new() { NumberGroupSeparator = "\u202F" },
    };

    /// <summary>By language: the code that services use, and the reading time per letter.</summary>
    static readonly (string Code, float SecondsForLetter)[] languages =
    [
        ("invalid", 0.2f), ("zh-Hans", 0.22f), ("ja", 0.2f), ("en", 0.08f), ("ko", 0.2f), ("id", 0.08f), ("de", 0.2f),
        ("unknow", 0.2f), ("ru", 0.2f), ("es", 0.2f), ("unknow", 0.2f), ("pt", 0.2f), ("zh-Hant", 0.2f), ("fr", 0.2f),
        ("th", 0.2f), ("tr", 0.2f), ("ar", 0.2f), ("zh-Hans", 0.22f),
    ];

    static readonly GameFont chineseFont = new("FZZhunYuan-M02", "WenQuanYi Micro Hei", "Noto Sans CJK SC", "Microsoft YaHei");
    static readonly GameFont otherFont = new("Roboto Condensed", "Averia Serif GWF", "DejaVu Sans");

    readonly Dictionary<string, string> items = [];
    GameLanguage curLanguage;

    /// <summary>The player's choice, which is saved for the next start.</summary>
    public GameLanguage CurLanguage
    {
        get => curLanguage;
        set
        {
            Preferences.Set(GAME_LANGUAGE_CONFIG, (int)value);
            Use(value);
        }
    }

    public string CurLanguageCode => languages[(int)curLanguage].Code;

    /// <summary>The separator between two words. Some languages have none.</summary>
    public string Space => curLanguage is GameLanguage.chinese_s or GameLanguage.chinese_t or GameLanguage.chinese_exam
        or GameLanguage.japanese or GameLanguage.thai ? "" : " ";

    /// <summary>The seconds per letter for speech bubbles that close automatically.</summary>
    public float CurTalkSpeed => languages[(int)curLanguage].SecondsForLetter;

    /// <summary>The key of a text that the server has sent.</summary>
    public static string GetServerKey(ulong id) => ServerKey + id;

    /// <summary>Translates everything that is shown, without saving the language.</summary>
    public void Use(GameLanguage language)
    {
        if (language == curLanguage)
            return;
        curLanguage = language;
        bool chinese = language == GameLanguage.chinese_s;
        (chinese ? otherFont : chineseFont).Unregister();
        (chinese ? chineseFont : otherFont).Use();
        LoadLanguageFile();
        GameEvents.Game_Language_Changed.Raise(language);
    }

    /// <summary>Uses the language that the player has chosen, or else the system's.</summary>
    public void InitGameLanguage()
    {
        try
        {
            var saved = (GameLanguage)Preferences.GetInt(GAME_LANGUAGE_CONFIG);

            // The saved language may not be available any more.
            Use(HasFile(saved) ? saved : HasFile(FirstLanguage) ? FirstLanguage : GameLanguage.english);
        }
        catch (Exception e)
        {
            Log.Error("Some texts are missing, because the language can't be loaded", e);
        }
    }

    public void RefreshLanguage() => LoadLanguageFile();

    public string GetText(string key, params object?[] values) => Find(key, values, parse: true);

    public string GetText(int key, params object?[] values) => GetText(KeyOf(key), values);

    /// <summary>Like GetText, but inserts the values unchanged: strings aren't used as keys, and numbers get no separators.</summary>
    public string GetTextNotParseValue(string key, params object?[] values) => Find(key, values, parse: false);

    public string GetTextNotParseValue(int key, params object?[] values) => GetTextNotParseValue(KeyOf(key), values);

    public void AddNewServerItem(string key) => items[key] = GTovrinProtocolImpl.GetCurLanById(key);

    /// <summary>The language until the player chooses one: Chinese in the Chinese editions, otherwise the system's, or English.</summary>
    internal static GameLanguage FirstLanguage =>
        PlatformManager.Instance.IsChineseEdition ? GameLanguage.chinese_s
        : Array.FindIndex(languages, static language => language.Code.StartsWith(Locale.Language, StringComparison.Ordinal)) is > 0 and var systemLanguage
            ? (GameLanguage)systemLanguage
            : GameLanguage.english;

    static string KeyOf(int id) => id.ToString(CultureInfo.InvariantCulture);

    string Find(string key, object?[] values, bool parse)
    {
        if (key.StartsWith(NoTranslatePrefix, StringComparison.Ordinal))
            return key[NoTranslatePrefix.Length..];
        if (!items.TryGetValue(key, out string? text))
            return key;
        for (int i = 0; i < values.Length; i++)
            text = text.Replace($"#STR{i}#", parse ? Parse(values[i]) : values[i]?.ToString());
        return text;
    }

    string? Parse(object? value) => value switch
    {
        string key => GetText(key),
        int or long or uint or ulong => string.Format(numberFormats.GetValueOrDefault(curLanguage, NumberFormatInfo.InvariantInfo), "{0:N0}", value),
        _ => value?.ToString(),
    };

    void LoadLanguageFile()
    {
        items.Clear();
        if (ReadFile(curLanguage, ".txt") is { } file)
        {
            TranslationFile.Read(file, items);
            if (items.Count == 0)
                Log.Error($"No text can be read from the file of the language {curLanguage}");
        }
        foreach (var row in DBManager.Getinstance().GetRestextList().Rows)
            items.TryAdd(KeyOf(row.ID), row.GetText(curLanguage));
        foreach (string key in GTovrinProtocolImpl.ServerTextKeys)
            AddNewServerItem(key);
        ReloadImages();

        // A language may have other texts for some places in windows, for example because the usual ones are too long.
        string? windowTexts = ReadFile(curLanguage, ".xml");
        UIStrings.SetSource(windowTexts);
        GLanguageExtensionClass.Refresh();
        if (windowTexts != null)
            UIStrings.Translate(GRoot.Instance);
    }

    static bool HasFile(GameLanguage language) => RM.GetInstance().CheckResExists(PathOf(language, ".txt").ToLowerInvariant());

    static string PathOf(GameLanguage language, string extension) => $"Language/1000/{language}{extension}";

    /// <summary>Null if the language has no such file.</summary>
    static string? ReadFile(GameLanguage language, string extension)
    {
        string path = PathOf(language, extension);
        string? text = RM.GetInstance().LoadResource<DataAsset>(path)?.Text;
        if (text != null)
            RM.GetInstance().UnLoadAssetBundleWithResourceItem(path, force: true);
        return text;
    }

    /// <summary>Images with text are in separate packages, one for each language.</summary>
    static void ReloadImages()
    {
        const string package = "LanguageText";
        for (var language = GameLanguage.chinese_s; language <= GameLanguage.chinese_exam; language++)
            UIPackage.GetByName(language == GameLanguage.chinese_s ? package : $"{package}_{language}")?.ReleaseAssets();
        UIPackage.GetByName(package)?.ReloadAssets();
    }
}
