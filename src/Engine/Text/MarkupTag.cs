using System.Buffers;
using System.Globalization;

namespace Engine.Text;

/// <summary>One tag of markup. Only those are found that have their partner or need none.</summary>
sealed class MarkupTag
{
    /// <summary>Longer ones are text; so that a flood of brackets from outside costs little.</summary>
    const int LongestTag = 1000;

    // Beyond these nobody can read it.
    const float SmallestLetters = 1;
    const float LargestLetters = 500;

    const float LargestPicture = 4096;

    static readonly SearchValues<char> letters =
        SearchValues.Create("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");

    static readonly HashSet<string> names = ["b", "i", "u", "s", "color", "size", "font", "a", "url", "img", "br"];

    readonly Dictionary<string, string> values = [];
    bool proper;

    MarkupTag(string name, bool square, bool closes, int start, int end)
    {
        (Name, Square, Closes, Start, End) = (name, square, closes, start, end);
    }

    public string Name { get; }

    public bool Closes { get; }

    public int Start { get; }

    /// <summary>After its bracket.</summary>
    public int End { get; private set; }

    public InlinePicture? Picture { get; private set; }

    /// <summary>Of letters; none when it names no such size.</summary>
    public float? Size => float.TryParse(Value("size"), CultureInfo.InvariantCulture, out float size) && size > 0
        ? Math.Clamp(size, SmallestLetters, LargestLetters)
        : null;

    bool Square { get; }

    public string? Value(string name) => values.GetValueOrDefault(name);

    public static List<MarkupTag> Find(string markup)
    {
        var found = new List<MarkupTag>();
        var open = new Stack<MarkupTag>();
        var openCounts = new Dictionary<(string, bool), int>();
        int at = NextBracket(markup, 0);
        while (at >= 0)
        {
            var tag = Read(markup, at);
            at = NextBracket(markup, tag?.End ?? at + 1);
            if (tag == null)
                continue;
            found.Add(tag);
            var kind = (tag.Name, tag.Square);
            int count = openCounts.GetValueOrDefault(kind);
            if (tag.Name is "br" or "img")
            {
                tag.proper = true;
            }
            else if (!tag.Closes)
            {
                open.Push(tag);
                openCounts[kind] = count + 1;
            }
            else if (count > 0)
            {
                MarkupTag partner;
                do
                {
                    partner = open.Pop();
                    openCounts[(partner.Name, partner.Square)]--;
                }
                while ((partner.Name, partner.Square) != kind);
                tag.proper = partner.proper = true;
            }
        }
        found.RemoveAll(static tag => !tag.proper);
        return found;
    }

    static int NextBracket(string markup, int from)
    {
        int found = markup.AsSpan(from).IndexOfAny('[', '<');
        return found < 0 ? -1 : found + from;
    }

    static MarkupTag? Read(string markup, int start)
    {
        bool square = markup[start] == '[';
        int length = markup.AsSpan(start, Math.Min(LongestTag, markup.Length - start)).IndexOf(square ? ']' : '>');
        if (length < 0)
            return null;
        var inner = markup.AsSpan(start + 1, length - 1);
        bool closes = inner.StartsWith("/");
        if (closes)
            inner = inner[1..];
        int nameLength = inner.IndexOfAnyExcept(letters);
        string name = (nameLength < 0 ? inner : inner[..nameLength]).ToString().ToLowerInvariant();
        if (!names.Contains(name))
            return null;
        var rest = inner[name.Length..].Trim();
        var tag = new MarkupTag(name, square, closes, start, start + length + 1);
        if (closes)
            return rest.IsEmpty && name is not ("br" or "img") ? tag : null;
        if (!tag.ReadValues(rest))
            return null;
        return name == "img" && !tag.ReadPicture(markup) ? null : tag;
    }

    /// <summary>Reads "=value", which gives the tag's own value, or "name=value" pairs.</summary>
    bool ReadValues(ReadOnlySpan<char> text)
    {
        if (text.StartsWith("="))
            values[Name is "url" or "a" ? "href" : Name] = text[1..].Trim().Trim("'\"").ToString();
        else if (!Square && !ReadPairs(text))
            return false;
        else if (Square && !text.IsEmpty)
            return false;
        return Name switch
        {
            "color" => Value("color") is { } color && RichText.TryParseColor(color, out _),
            "size" => Size != null,
            "url" or "a" => Value("href") != null,
            _ => true,
        };
    }

    bool ReadPairs(ReadOnlySpan<char> text)
    {
        while (!text.IsEmpty && !text.SequenceEqual("/"))
        {
            int equals = text.IndexOf('=');
            if (equals <= 0)
                return false;
            string name = text[..equals].Trim().ToString().ToLowerInvariant();
            text = text[(equals + 1)..].TrimStart();
            char quote = text.IsEmpty ? ' ' : text[0];
            bool quoted = quote is '"' or '\'';
            if (quoted)
                text = text[1..];
            int end = text.IndexOf(quoted ? quote : ' ');
            if (end < 0 && quoted)
                return false;
            values[name] = (end < 0 ? text.TrimEnd('/') : text[..end]).ToString();
            text = end < 0 ? [] : text[(end + 1)..].Trim();
        }
        return true;
    }

    bool ReadPicture(string markup)
    {
        if (!Square)
        {
            Picture = Value("src") is { } source ? new InlinePicture(source, Number("width"), Number("height")) : null;
            return Picture != null;
        }
        const string close = "[/img]";
        var rest = markup.AsSpan(End, Math.Min(LongestTag, markup.Length - End));
        int length = rest.IndexOf(close, StringComparison.OrdinalIgnoreCase);
        if (length <= 0)
            return false;
        Picture = new InlinePicture(rest[..length].ToString());
        End += length + close.Length;
        return true;
    }

    float Number(string name) =>
        float.TryParse(Value(name), CultureInfo.InvariantCulture, out float value) && value > 0 ? Math.Min(value, LargestPicture) : 0;
}
