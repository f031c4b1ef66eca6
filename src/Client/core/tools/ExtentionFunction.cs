using System.Collections;
using System.Globalization;
using System.Text;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Extension methods for scene objects, and for numbers in strings of tables and scripts.</summary>
[ForScripts]
public static class ExtentionFunction
{
    public static T GetOrAddComponent<T>(this SceneObject gameObject) where T : Component, new() => gameObject.GetOrAdd<T>();

    public static int[] ToInts(this string? content, char separator) =>
        string.IsNullOrEmpty(content) ? [] : Array.ConvertAll(content.Split(separator), ToInt);

    /// <summary>Reads numbers separated by commas. Returns none if any of them is invalid.</summary>
    internal static int[] ToIntsOrNone(this string content)
    {
        try
        {
            return content.ToInts(',');
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            Log.Error($"\"{content}\" isn't a list of integers");
            return [];
        }
    }

    public static int ToInt(this string content) => int.Parse(content, NumberStyles.Integer, CultureInfo.InvariantCulture);

    /// <summary>Skips invalid pairs.</summary>
    /// <param name="text">In the form "key,value;key,value". Quotes are ignored.</param>
    public static Dictionary<int, int> LuaString2Dic(this string? text)
    {
        var result = new Dictionary<int, int>();
        foreach (string item in (text ?? "").Replace("\"", "").Split(';', StringSplitOptions.RemoveEmptyEntries))
        {
            if (item.Split(',') is [var key, var value, ..] && TryRead(key, out int number) && TryRead(value, out int count))
                result[number] = count;
            else
                Log.Error($"\"{item}\" isn't a pair of integers, in \"{text}\"");
        }
        return result;

        static bool TryRead(string text, out int number) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);
    }

    /// <summary>Returns the elements with a space after each.</summary>
    public static string ToString1(this IEnumerable sequence)
    {
        var text = new StringBuilder();
        foreach (object? element in sequence)
            text.Append(CultureInfo.InvariantCulture, $"{element} ");
        return text.ToString();
    }
}
