using System.Globalization;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>A text in the player's language, with the values and the time inserted.</summary>
    public static string GetTextSpecial(string key, IReadOnlyList<string> values, string time) =>
        LanguageManager.Instance.GetText(key, HandleObjectArray(values)).Replace("{time}", time);

    public static string GetTextSpecial(int key, IReadOnlyList<string> values, string time) =>
        GetTextSpecial(key.ToString(CultureInfo.InvariantCulture), values, time);
}
