/*
 * Turns the text of a Lua table into nested LuaLiteral objects by recursive descent. Parse starts
 * ReadTable, which calls ReadEntry for each element; ReadEntry gets values from ReadValue, which
 * goes back to ReadTable at an opening brace. They share one position, passed by reference, and
 * move it past what they read. Malformed text ends the whole parse with a FormatException, so
 * callers don't get a partly read table.
 */
using System.Globalization;
using System.Text;

namespace Game;

/// <summary>
/// Reads the content of a Lua table without running it as code. It can contain numbers, strings and nested tables, with or without names.
/// </summary>
public sealed class LuaLiteral
{
    readonly List<object?> items = [];
    /// <summary>
    /// Entries with a name take no place among the items: in "1, a = 2, 3" the element at place 2
    /// is 3.
    /// </summary>
    readonly Dictionary<string, object?> named = [];

    /// <summary>The number of elements without a name.</summary>
    public int Count => items.Count;

    public static LuaLiteral Parse(string text)
    {
        int at = 0;
        var table = ReadTable(text, ref at, closed: false);
        return at == text.Length ? table : throw Unexpected(text, at);
    }

    /// <param name="place">The index, starting at 1.</param>
    public int Integer(int place) => At(place) is double number ? (int)number : 0;

    public string? Text(int place) => AsText(At(place));

    public LuaLiteral? Table(int place) => At(place) as LuaLiteral;

    public string? Text(string name) => AsText(named.GetValueOrDefault(name));

    /// <summary>
    /// Places past the end give null, but the place must be at least 1, since 0 would index the
    /// list at -1 and throw.
    /// </summary>
    object? At(int place) => place <= items.Count ? items[place - 1] : null;

    /// <summary>
    /// Numbers are kept as double, so 1.50 comes back as "1.5". Booleans and nested tables give
    /// null, like a missing value.
    /// </summary>
    static string? AsText(object? value) => value switch
    {
        string text => text,
        double number => number.ToString(CultureInfo.InvariantCulture),
        _ => null,
    };

    /// <param name="closed">Whether it ends with a brace, not at the end of the text.</param>
    static LuaLiteral ReadTable(string text, ref int at, bool closed)
    {
        var table = new LuaLiteral();
        bool separated = true;
        while (true)
        {
            SkipBlanks(text, ref at);
            // The end of the text closes only the outermost table, and a brace only a nested one.
            // In the opposite cases the loop goes on and throws, because no entry can start there.
            if (at == text.Length ? !closed : closed && text[at] == '}')
            {
                at += closed ? 1 : 0;
                return table;
            }
            // True before the first entry and after a comma or semicolon, so "1, 2," is accepted
            // while "1 2" throws.
            if (!separated)
                throw Unexpected(text, at);
            ReadEntry(text, ref at, table);
            SkipBlanks(text, ref at);
            separated = Peek(text, at) is ',' or ';';
            at += separated ? 1 : 0;
        }
    }

    static void ReadEntry(string text, ref int at, LuaLiteral table)
    {
        if (!char.IsAsciiLetter(Peek(text, at)) && Peek(text, at) != '_')
        {
            table.items.Add(ReadValue(text, ref at));
            return;
        }
        string name = ReadWord(text, ref at);
        SkipBlanks(text, ref at);
        if (Peek(text, at) != '=')
        {
            // A word without an equals sign must be true or false. Other words, including nil,
            // throw.
            table.items.Add(Constant(name) ?? throw Unexpected(text, at));
            return;
        }
        at++;
        SkipBlanks(text, ref at);
        table.named[name] = ReadValue(text, ref at);
    }

    static object? ReadValue(string text, ref int at)
    {
        switch (Peek(text, at))
        {
            case '{':
                at++;
                return ReadTable(text, ref at, closed: true);
            case '"' or '\'':
                return ReadQuoted(text, ref at);
            case var letter when char.IsAsciiLetter(letter):
                return Constant(ReadWord(text, ref at)) ?? throw Unexpected(text, at);
        }
        int start = at;
        // Gathers characters loosely and lets TryParse judge them: "1-2" is taken whole and
        // rejected. Letters aren't gathered, so "1e5" stops after the 1 and then fails for lack of
        // a separator.
        while (char.IsAsciiDigit(Peek(text, at)) || Peek(text, at) is '-' or '+' or '.')
            at++;
        return double.TryParse(text.AsSpan(start, at - start), NumberStyles.Float, CultureInfo.InvariantCulture, out double number)
            ? number
            : throw Unexpected(text, start);
    }

    static string ReadQuoted(string text, ref int at)
    {
        char quote = text[at++];
        var read = new StringBuilder();
        while (at < text.Length && text[at] != quote)
        {
            // Skips the backslash and keeps the next character as it is, so an escaped quote
            // doesn't end the string.
            if (text[at] == '\\' && at + 1 < text.Length)
                at++;
            read.Append(text[at++]);
        }
        // The loop ends at the closing quote or at the end of the text. The comparison uses the
        // old position, and the increment then steps over the quote.
        if (at++ == text.Length)
            throw Unexpected(text, text.Length);
        return read.ToString();
    }

    static string ReadWord(string text, ref int at)
    {
        int start = at;
        while (char.IsAsciiLetterOrDigit(Peek(text, at)) || Peek(text, at) == '_')
            at++;
        return text[start..at];
    }

    static object? Constant(string word) => word switch
    {
        "true" => true,
        "false" => false,
        _ => null,
    };

    static void SkipBlanks(string text, ref int at)
    {
        while (char.IsWhiteSpace(Peek(text, at)))
            at++;
    }

    /// <summary>
    /// The null character marks the end of the text. It is no blank, letter, digit or separator, so
    /// the scanning loops stop there without checking bounds themselves.
    /// </summary>
    static char Peek(string text, int at) => at < text.Length ? text[at] : '\0';

    static FormatException Unexpected(string text, int at) => new($"\"{text}\" can't be read from place {at + 1} on");
}
