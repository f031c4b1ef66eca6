/*
 * Turns values into the text that variables put into Lua tables.
 */
using System.Globalization;
using Game;

namespace ZERur;

/// <summary>Formats values for Lua tables.</summary>
static class LuaText
{
    /// <summary>
    /// The invariant culture keeps the point in 0.5. With a decimal comma, Lua would read two table
    /// entries.
    /// </summary>
    public static string Of(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    public static string Quoted(string? text) => $"\"{GKLuaFactory.Escape(text ?? "")}\"";

    public static string Table(params ReadOnlySpan<float> numbers)
    {
        var texts = new string[numbers.Length];
        for (int i = 0; i < texts.Length; i++)
            texts[i] = Of(numbers[i]);
        // The outer braces are literal: 1 and 0.5 become {1,0.5}.
        return $"{{{string.Join(',', texts)}}}";
    }
}
