/*
 * Turns a markup string into runs of text or pictures that have one style each. Parse gets the
 * valid tags from MarkupTag.Find, collects the text between them in a buffer and flushes it before
 * a tag changes the style or adds a picture. The current style is on top of a stack: an opening
 * tag pushes a changed copy, and its closing tag pops it. Entities are decoded only after the tags
 * have been found, so a decoded bracket can't start a tag, which Escape relies on.
 */
using System.Globalization;
using System.Text;
using Engine.Graphics;

namespace Engine.Text;

/// <summary>
/// Parses text with markup in square or angle brackets: [b] [i] [u] [s] [color=#rrggbb] [size=n] [url=x] [img]key[/img] and
/// &lt;font color= size= face=&gt;, &lt;a href=&gt;, &lt;br/&gt;, &lt;img src= width= height=&gt;. Invalid markup is treated
/// as text.
/// </summary>
[ForScripts]
public static class RichText
{
    static readonly Dictionary<string, Color> colors = new(StringComparer.OrdinalIgnoreCase)
    {
        ["black"] = Color.Black,
        ["white"] = Color.White,
        ["gray"] = new(0.5f, 0.5f, 0.5f),
        ["grey"] = new(0.5f, 0.5f, 0.5f),
        ["red"] = new(1, 0, 0),
        ["green"] = new(0, 0.5f, 0),
        ["lime"] = new(0, 1, 0),
        ["blue"] = new(0, 0, 1),
        ["yellow"] = new(1, 1, 0),
        ["orange"] = new(1, 0.65f, 0),
        ["purple"] = new(0.5f, 0, 0.5f),
        ["cyan"] = new(0, 1, 1),
        ["magenta"] = new(1, 0, 1),
    };

    public static List<TextRun> Parse(string markup, TextStyle style)
    {
        var tags = MarkupTag.Find(markup);
        var runs = new List<TextRun>();
        // The given style stays at the bottom, because each closing tag from Find has an opening
        // tag before it.
        var styles = new Stack<TextStyle>([style]);
        var text = new StringBuilder();
        int at = 0;
        foreach (var tag in tags)
        {
            AppendDecoded(text, markup.AsSpan(at, tag.Start - at));
            at = tag.End;
            if (tag.Name == "br")
            {
                // A line break keeps the style, so it joins the buffered text instead of starting
                // a new run.
                text.Append('\n');
                continue;
            }
            Flush(runs, text, styles.Peek());
            if (tag.Picture is { } picture)
                runs.Add(new TextRun(picture, styles.Peek()));
            else if (tag.IsClosing)
                styles.Pop();
            else
                styles.Push(Apply(tag, styles.Peek()));
        }
        AppendDecoded(text, markup.AsSpan(at));
        Flush(runs, text, styles.Peek());
        return runs;
    }

    /// <summary>Escapes text such as names and chat messages, so that it is shown literally within markup.</summary>
    public static string Escape(string text) =>
        text.Replace("&", "&amp;").Replace("<", "&lt;").Replace("[", "&#91;");

    internal static bool TryParseColor(string text, out Color color) =>
        colors.TryGetValue(text, out color) || Color.TryParse(text, out color);

    static TextStyle Apply(MarkupTag tag, TextStyle style)
    {
        switch (tag.Name)
        {
            case "b":
                return style with { Bold = true };
            case "i":
                return style with { Italic = true };
            case "u":
                return style with { Underline = true };
            case "s":
                return style with { Strike = true };
            case "a" or "url":
                return style with { Link = tag.Value("href") };
        }
        // Only tags without a case above get here, such as font, which can set several values at
        // once. What is missing or unreadable keeps the surrounding style.
        if (tag.Value("color") is { } name && TryParseColor(name, out var color))
            style = style with { Color = color };
        if (tag.Size is { } size)
            style = style with { Size = size };
        return tag.Value("face") is { } font ? style with { Font = font } : style;
    }

    static void Flush(List<TextRun> runs, StringBuilder text, TextStyle style)
    {
        // Adjacent tags, as in "[b][i]x", have no text between them and must not produce empty
        // runs.
        if (text.Length == 0)
            return;
        runs.Add(new TextRun(text.ToString(), style));
        text.Clear();
    }

    /// <summary>Adds text and decodes entities such as "&amp;lt;".</summary>
    static void AppendDecoded(StringBuilder text, ReadOnlySpan<char> plain)
    {
        while (plain.IndexOf('&') is >= 0 and int start)
        {
            text.Append(plain[..start]);
            plain = plain[start..];
            // Ten characters are enough for the longest valid number, "&#1114111;", and keep the
            // search short when text has many ampersands.
            int end = plain[..Math.Min(plain.Length, 10)].IndexOf(';');
            if (end < 0 || !TryReadEntity(plain[1..end], out var character))
            {
                // Only the ampersand is taken as text, and decoding goes on right after it, so
                // "&&lt;" becomes "&<".
                text.Append('&');
                plain = plain[1..];
                continue;
            }
            text.Append(character.ToString());
            plain = plain[(end + 1)..];
        }
        text.Append(plain);
    }

    static bool TryReadEntity(ReadOnlySpan<char> name, out Rune character)
    {
        character = name switch
        {
            "amp" => new Rune('&'),
            "lt" => new Rune('<'),
            "gt" => new Rune('>'),
            "quot" => new Rune('"'),
            "apos" => new Rune('\''),
            "nbsp" => new Rune('\u00A0'),
            _ => default,
        };
        // The default is the character with code 0, which none of the names stand for, so it means
        // that no name matched.
        if (character != default)
            return true;
        // Accepts decimal digits only, so "&#91;" becomes "[" but "&#x5B;" stays as it is.
        // TryCreate rejects surrogates and codes beyond Unicode.
        return name.StartsWith("#") && int.TryParse(name[1..], NumberStyles.None, null, out int code)
            && Rune.TryCreate(code, out character) && code > 0;
    }
}
