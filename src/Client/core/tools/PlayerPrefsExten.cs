using Engine;

namespace Game;

/// <summary>Stores booleans and lists in the preferences.</summary>
[ForScripts]
public static class PlayerPrefsExten
{
    public static bool GetBool(string key) => Preferences.GetInt(key) == 1;

    public static void SetBool(string key, bool flag) => Preferences.Set(key, flag ? 1 : 0);

    /// <summary>Elements must not contain commas, because they aren't escaped.</summary>
    public static void SetArray(string key, string[] items) => Preferences.Set(key, string.Join(',', items));

    public static string[] GetArray(string key)
    {
        string text = Preferences.GetText(key);
        return text.Length == 0 ? [] : text.Split(',');
    }
}
