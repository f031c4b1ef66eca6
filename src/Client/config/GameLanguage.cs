namespace Game;

/// <summary>The game's languages. Some files and UI packages are named after them.</summary>
[ForScripts]
public enum GameLanguage
{
    invalid,
    chinese_s, // simplified
    japanese,
    english,
    korean,
    Indonesian,
    german,
    italian,
    russian,
    spanish,
    txtlish, // Polish
    txtrtuguese_br, // Brazilian Portuguese
    chinese_t, // traditional
    french,
    thai,
    turkish,
    abaric, // Arabic
    chinese_exam, // simplified, with texts of its own
}
