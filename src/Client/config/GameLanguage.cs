namespace Game;

/// <summary>The languages of the game. Files and window packages bear their names.</summary>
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
