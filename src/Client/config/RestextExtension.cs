using PallixResource;

namespace Game;

/// <summary>Finds a text's column.</summary>
[ForScripts]
public static class RestextExtension
{
    /// <summary>Languages without a column of their own have the Chinese text; an empty column stays empty.</summary>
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
