namespace Game;

/// <summary>The texts of the game in the player's language.</summary>
public interface ILanguageManager
{
    void InitGameLanguage();

    /// <param name="values">Take the places that the text leaves for them.</param>
    string GetText(string key, params object[] values);
}

/// <summary>No language: each text is its key.</summary>
sealed class NoLanguageManager : Singleton<NoLanguageManager>, ILanguageManager
{
    public void InitGameLanguage() { }

    public string GetText(string key, params object[] values) => key;
}
