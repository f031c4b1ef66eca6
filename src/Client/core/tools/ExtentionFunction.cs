using System.Collections;
using System.Globalization;
using System.Text;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>What everybody needs for scene objects, and for the numbers that tables and scripts keep in texts.</summary>
[ForScripts]
public static class ExtentionFunction
{
    public static T GetOrAddComponent<T>(this SceneObject gameObject) where T : Component, new() => gameObject.GetOrAdd<T>();

    public static int[] ToInts(this string? content, char separator) =>
        string.IsNullOrEmpty(content) ? [] : Array.ConvertAll(content.Split(separator), ToInt);

    /// <summary>Those between commas; none, and an error in the log, if one of them is no number.</summary>
    internal static int[] ToIntsOrNone(this string content)
    {
        try
        {
            return content.ToInts(',');
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            Log.Error($"\"{content}\" isn't made of whole numbers");
            return [];
        }
    }

    public static int ToInt(this string content) => int.Parse(content, NumberStyles.Integer, CultureInfo.InvariantCulture);

    /// <summary>Leaves out, with an error in the log, what is no pair of numbers.</summary>
    /// <param name="text">"key,value;key,value"; quotes don't count.</param>
    public static Dictionary<int, int> LuaString2Dic(this string? text)
    {
        var result = new Dictionary<int, int>();
        foreach (string item in (text ?? "").Replace("\"", "").Split(';', StringSplitOptions.RemoveEmptyEntries))
        {
            if (item.Split(',') is [var key, var value, ..] && TryRead(key, out int number) && TryRead(value, out int count))
                result[number] = count;
            else
                Log.Error($"\"{item}\" is no pair of numbers, in \"{text}\"");
        }
        return result;

        static bool TryRead(string text, out int number) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);
    }

    /// <summary>The elements with a blank after each.</summary>
    public static string ToString1(this IEnumerable sequence)
    {
        var text = new StringBuilder();
        foreach (object? element in sequence)
            text.Append(CultureInfo.InvariantCulture, $"{element} ");
        return text.ToString();
    }
}
