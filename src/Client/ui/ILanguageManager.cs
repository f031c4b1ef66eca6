namespace Game;

/// <summary>The texts of the game in the player's language.</summary>
public interface ILanguageManager
{
    /// <summary>Of the current language, such as "en" or "zh-Hans".</summary>
    string CurLanguageCode { get; }

    void InitGameLanguage();

    /// <param name="values">Take the places that the text leaves for them.</param>
    string GetText(string key, params object[] values);

    /// <summary>The server has sent a text; <see cref="GTovrinProtocolImpl.GetCurLanById"/> has it.</summary>
    void AddNewServerItem(string key);
}
