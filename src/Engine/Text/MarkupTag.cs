/*
 * Finds the tags in a markup string and decides which of them count. Find goes from bracket to
 * bracket and has Read turn each into a tag with its values or picture, or into null if it is
 * malformed; scanning then resumes one character later. Tags that need a partner wait on a stack
 * until a closing tag with the same name and bracket type arrives, and those left unpaired are
 * dropped from the result. RichText.Parse uses Start and End to cut out the text between the tags.
 */
using System.Buffers;
using System.Globalization;

namespace Engine.Text;

/// <summary>A tag of markup. Opening and closing tags are only valid in pairs.</summary>
sealed class MarkupTag
{
    /// <summary>Longer tags are treated as text. This limits the time for malicious input with many brackets.</summary>
    const int MaxTagLength = 1000;

    // Limits for readable text and reasonable images.
    const float MinFontSize = 1;
    const float MaxFontSize = 500;

    const float MaxImageSize = 4096;

    static readonly SearchValues<char> letters =
        SearchValues.Create("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ");

    static readonly HashSet<string> names = ["b", "i", "u", "s", "color", "size", "font", "a", "url", "img", "br"];

    readonly Dictionary<string, string> values = [];
    bool valid;

    MarkupTag(string name, bool squareBrackets, bool closes, int start, int end)
    {
        (Name, HasSquareBrackets, IsClosing, Start, End) = (name, squareBrackets, closes, start, end);
    }

    public string Name { get; }

    public bool IsClosing { get; }

    public int Start { get; }

    /// <summary>The position after the closing bracket.</summary>
    public int End { get; private set; }

    public InlinePicture? Picture { get; private set; }

    /// <summary>The font size, or null if it is missing or invalid.</summary>
    public float? Size => float.TryParse(Value("size"), CultureInfo.InvariantCulture, out float size) && size > 0
        ? Math.Clamp(size, MinFontSize, MaxFontSize)
        : null;

    bool HasSquareBrackets { get; }

    public string? Value(string name) => values.GetValueOrDefault(name);

    /// <summary>
    /// Returns the valid tags in order of position, without overlaps and properly nested, so that
    /// the caller can keep styles on a stack. In "[b][i]x[/b]", the closing tag takes both [i] and
    /// [b] off the stack, but only [b] becomes valid, and [i] is shown as text.
    /// </summary>
    public static List<MarkupTag> Find(string markup)
    {
        var found = new List<MarkupTag>();
        var open = new Stack<MarkupTag>();
        // Tells whether a closing tag has a partner at all. Without this check, a stray "[/u]"
        // would empty the stack and invalidate the tags that are still open.
        var openCounts = new Dictionary<(string, bool), int>();
        int at = FindBracket(markup, 0);
        while (at >= 0)
        {
            var tag = Read(markup, at);
            at = FindBracket(markup, tag?.End ?? at + 1);
            if (tag == null)
                continue;
            found.Add(tag);
            var kind = (tag.Name, tag.HasSquareBrackets);
            int count = openCounts.GetValueOrDefault(kind);
            if (tag.Name is "br" or "img")
            {
                tag.valid = true;
            }
            else if (!tag.IsClosing)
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
                    openCounts[(partner.Name, partner.HasSquareBrackets)]--;
                }
                while ((partner.Name, partner.HasSquareBrackets) != kind);
                tag.valid = partner.valid = true;
            }
        }
        found.RemoveAll(static tag => !tag.valid);
        return found;
    }

    static int FindBracket(string markup, int from)
    {
        int found = markup.AsSpan(from).IndexOfAny('[', '<');
        return found < 0 ? -1 : found + from;
    }

    static MarkupTag? Read(string markup, int start)
    {
        bool squareBrackets = markup[start] == '[';
        int length = markup.AsSpan(start, Math.Min(MaxTagLength, markup.Length - start)).IndexOf(squareBrackets ? ']' : '>');
        if (length < 0)
            return null;
        // For "[b]" at position 0, length is 2, so the inner part is "b" and End becomes 3.
        var inner = markup.AsSpan(start + 1, length - 1);
        bool closes = inner.StartsWith("/");
        if (closes)
            inner = inner[1..];
        // "[b1]" gives the name "b" and leaves "1", which ReadValues rejects, while "[bold]" isn't
        // in the list of names.
        int nameLength = inner.IndexOfAnyExcept(letters);
        string name = (nameLength < 0 ? inner : inner[..nameLength]).ToString().ToLowerInvariant();
        if (!names.Contains(name))
            return null;
        var rest = inner[name.Length..].Trim();
        var tag = new MarkupTag(name, squareBrackets, closes, start, start + length + 1);
        if (closes)
            return rest.IsEmpty && name is not ("br" or "img") ? tag : null;
        if (!tag.ReadValues(rest))
            return null;
        return name == "img" && !tag.ReadPicture(markup) ? null : tag;
    }

    /// <summary>Reads either "=value" or several "name=value" pairs.</summary>
    bool ReadValues(ReadOnlySpan<char> text)
    {
        if (text.StartsWith("="))
            values[Name is "url" or "a" ? "href" : Name] = text[1..].Trim().Trim("'\"").ToString();
        else if (!HasSquareBrackets && !ReadPairs(text))
            return false;
        else if (HasSquareBrackets && !text.IsEmpty)
            return false;
        // Here "[size=0]" is rejected and stays text. A font tag passes even with an unreadable
        // colour or size, which RichText.Apply then ignores.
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
        // A lone slash is the end of a tag such as "<br/>", not a value.
        while (!text.IsEmpty && !text.SequenceEqual("/"))
        {
            int equals = text.IndexOf('=');
            if (equals <= 0)
                return false;
            string name = text[..equals].Trim().ToString().ToLowerInvariant();
            if (name.Contains('<'))
                return false; // Text such as "I <i think <img src='x'/>"
            text = text[(equals + 1)..].TrimStart();
            char quote = text.IsEmpty ? ' ' : text[0];
            bool quoted = quote is '"' or '\'';
            if (quoted)
                text = text[1..];
            int end = text.IndexOf(quoted ? quote : ' ');
            if (end < 0 && quoted)
                return false;
            // Without quotes, a value ends at the next space or at the end of the tag, where the
            // slash is cut off: "width=10/" gives "10". If a name is repeated, the last value
            // wins.
            values[name] = (end < 0 ? text.TrimEnd('/') : text[..end]).ToString();
            text = end < 0 ? [] : text[(end + 1)..].Trim();
        }
        return true;
    }

    bool ReadPicture(string markup)
    {
        if (!HasSquareBrackets)
        {
            Picture = Value("src") is { } source ? new InlinePicture(source, Number("width"), Number("height")) : null;
            return Picture != null;
        }
        const string close = "[/img]";
        var rest = markup.AsSpan(End, Math.Min(MaxTagLength, markup.Length - End));
        int length = rest.IndexOf(close, StringComparison.OrdinalIgnoreCase);
        // An image without a key, or whose closing tag isn't within the limit, is treated as text.
        if (length <= 0)
            return false;
        Picture = new InlinePicture(rest[..length].ToString());
        // Find continues after "[/img]", so brackets within the key aren't read as tags.
        End += length + close.Length;
        return true;
    }

    /// <summary>
    /// Returns 0 if the value is missing, unreadable or not positive, which doesn't invalidate the
    /// picture.
    /// </summary>
    float Number(string name) =>
        float.TryParse(Value(name), CultureInfo.InvariantCulture, out float value) && value > 0
            ? Math.Min(value, MaxImageSize)
            : 0;
}
