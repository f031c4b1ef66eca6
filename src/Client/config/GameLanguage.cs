namespace Game;

/// <summary>The game's languages. Some files and UI packages are named after them.</summary>
[ForScripts]
public enum GameLanguage
{
    invalid,
    chinese_s,
    japanese,
    english,
    korean,
    Indonesian,
    german,
    italian,
    russian,
    spanish,
    txtlish,
    txtrtuguese_br,
    chinese_t,
    french,
    thai,
    turkish,
    abaric,
    chinese_exam,
}
