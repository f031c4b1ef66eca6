using System.Globalization;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>The text of a key in the player's language, with values and a time in their places.</summary>
    public static string GetTextSpecial(string key, IReadOnlyList<string> values, string time) =>
        LanguageManager.Instance.GetText(key, HandleObjectArray(values)).Replace("{time}", time);

    public static string GetTextSpecial(int key, IReadOnlyList<string> values, string time) =>
        GetTextSpecial(key.ToString(CultureInfo.InvariantCulture), values, time);
}
