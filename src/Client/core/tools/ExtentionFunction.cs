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

    public static int ToInt(this string content) => int.Parse(content, NumberStyles.Integer, CultureInfo.InvariantCulture);

    /// <param name="text">In the form "key,value;key,value". Quotes are ignored.</param>
    public static Dictionary<int, int> LuaString2Dic(this string? text)
    {
        var result = new Dictionary<int, int>();
        foreach (string item in (text ?? "").Replace("\"", "").Split(';', StringSplitOptions.RemoveEmptyEntries))
        {
            if (item.Split(',') is not [var key, var value, ..])
                throw new FormatException($"\"{item}\" isn't a pair of integers");
            result[key.ToInt()] = value.ToInt();
        }
        return result;
    }

    /// <summary>Reads numbers separated by commas from a table. Returns none if any of them is invalid.</summary>
    internal static int[] ToIntsOrNone(this string content) => ReadOrLog(content, static text => text.ToInts(',')) ?? [];

    /// <summary>Like <see cref="LuaString2Dic"/>, but for tables: returns none if any pair is invalid.</summary>
    internal static Dictionary<int, int> ToPairsOrNone(this string content) => ReadOrLog(content, LuaString2Dic) ?? [];

    static T? ReadOrLog<T>(string content, Func<string, T> read) where T : class
    {
        try
        {
            return read(content);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            Log.Error($"\"{content}\" doesn't consist of integers");
            return null;
        }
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
