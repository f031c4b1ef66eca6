using PallixResource;

namespace Game;

/// <summary>Chooses the column of a language.</summary>
[ForScripts]
public static class RestextExtension
{
    /// <summary>Returns the Chinese text for languages without a column.</summary>
    public static string GetText(this Restext row, GameLanguage lan) => lan switch
    {
        GameLanguage.japanese => row.Japanese,
        GameLanguage.english => row.English,
        GameLanguage.korean => row.Korea,
        GameLanguage.Indonesian => row.Indonesian,
        GameLanguage.chinese_exam => row.ChineseExam,
        _ => row.Chinese,
    };
}
