namespace Engine.Scripting;

/// <summary>
/// Searches for Lua patterns in the same way as Lua's own library. Some patterns practically take forever, and only this
/// search can be interrupted.
/// </summary>
/// <param name="watch">Called regularly. Throws if the search has taken too long.</param>
ref struct PatternSearch(ReadOnlySpan<byte> text, ReadOnlySpan<byte> pattern, Span<PatternSearch.Capture> captures, Action watch)
{
    public const int MaxCaptures = 32;

    const int MaxDepth = 200;
    const int StepsBetweenChecks = 1 << 14;

    // Special values for the length of a capture.
    const int Open = -1;
    const int PositionOnly = -2;

    readonly ReadOnlySpan<byte> text = text;
    readonly ReadOnlySpan<byte> pattern = pattern;
    readonly Span<Capture> captures = captures;
    int depth;
    int steps;
    int count;

    /// <summary>The captures of the last match.</summary>
    public readonly ReadOnlySpan<Capture> Captures => captures[..count];

    /// <summary>Finds the first match.</summary>
    /// <param name="previousEnd">The end of the previous match. An empty match there doesn't count.</param>
    /// <param name="anchors">Whether ^ at the start of the pattern is an anchor.</param>
    public bool Find(int from, int previousEnd, bool anchors, out int start, out int end)
    {
        bool anchored = anchors && pattern is [(byte)'^', ..];
        for (start = from; start <= text.Length; start++)
        {
            (count, depth) = (0, 0);
            end = Match(start, anchored ? 1 : 0);
            if (end >= 0 && end != previousEnd)
            {
                ThrowIfCaptureIsOpen();
                return true;
            }
            if (anchored)
                break;
        }
        end = -1;
        return false;
    }

    readonly void ThrowIfCaptureIsOpen()
    {
        foreach (var capture in Captures)
        {
            if (capture.Length == Open)
                throw new ArgumentException("unfinished capture");
        }
    }

    /// <summary>Matches the rest of the pattern.</summary>
    /// <param name="at">The index in the text.</param>
    /// <param name="item">The index in the pattern.</param>
    /// <returns>The end of the match, or -1.</returns>
    int Match(int at, int item)
    {
        if (++depth > MaxDepth)
            throw new ArgumentException("pattern too complex");
        int end = MatchItems(at, item);
        depth--;
        return end;
    }

    int MatchItems(int at, int item)
    {
        while (item < pattern.Length)
        {
            int next;
            switch (pattern[item], item + 1 < pattern.Length ? pattern[item + 1] : 0)
            {
                case ((byte)'(', ')'):
                    return BeginCapture(at, item + 2, PositionOnly);
                case ((byte)'(', _):
                    return BeginCapture(at, item + 1, Open);
                case ((byte)')', _):
                    return EndCapture(at, item + 1);
                case ((byte)'$', _) when item + 1 == pattern.Length:
                    return at == text.Length ? at : -1;
                case ((byte)'%', 'b'): // %b() matches from an opening bracket to its closing one.
                    (at, next) = (SkipBalanced(at, item + 2), item + 4);
                    break;
                case ((byte)'%', 'f'): // %f[set] matches where characters of the set begin, for example at the start of a word.
                    if (item + 2 == pattern.Length || pattern[item + 2] != '[')
                        throw new ArgumentException("missing '[' after '%f' in pattern");
                    next = EndOf(item + 2);
                    bool begins = !IsIn(at == 0 ? (byte)0 : text[at - 1], item + 2, next)
                        && IsIn(at == text.Length ? (byte)0 : text[at], item + 2, next);
                    at = begins ? at : -1;
                    break;
                case ((byte)'%', >= '0' and <= '9'):
                    (at, next) = (SkipSame(at, pattern[item + 1] - '1'), item + 2);
                    break;
                default:
                    next = EndOf(item);
                    switch (next < pattern.Length ? pattern[next] : 0)
                    {
                        case '*':
                            return MatchMost(at, least: 0, item, next);
                        case '+':
                            return MatchMost(at, least: 1, item, next);
                        case '-':
                            return MatchLeast(at, item, next);
                        case '?':
                            if (Fits(at, item, next) && Match(at + 1, next + 1) is >= 0 and var end)
                                return end;
                            next++;
                            break;
                        default:
                            at = Fits(at, item, next) ? at + 1 : -1;
                            break;
                    }
                    break;
            }
            if (at < 0)
                return -1;
            item = next;
        }
        return at;
    }

    int MatchMost(int at, int least, int item, int next)
    {
        int length = 0;
        while (Fits(at + length, item, next))
            length++;
        for (; length >= least; length--)
        {
            if (Match(at + length, next + 1) is >= 0 and var end)
                return end;
        }
        return -1;
    }

    int MatchLeast(int at, int item, int next)
    {
        while (true)
        {
            if (Match(at, next + 1) is >= 0 and var end)
                return end;
            if (!Fits(at, item, next))
                return -1;
            at++;
        }
    }

    int BeginCapture(int at, int item, int length)
    {
        if (count == MaxCaptures)
            throw new ArgumentException("too many captures");
        captures[count++] = new Capture(at, length);
        int end = Match(at, item);
        if (end < 0)
            count--;
        return end;
    }

    int EndCapture(int at, int item)
    {
        int last = count - 1;
        while (last >= 0 && captures[last].Length != Open)
            last--;
        if (last < 0)
            throw new ArgumentException("invalid pattern capture");
        captures[last] = captures[last] with { Length = at - captures[last].Start };
        int end = Match(at, item);
        if (end < 0)
            captures[last] = captures[last] with { Length = Open };
        return end;
    }

    /// <summary>Skips a text in brackets, which may contain other brackets.</summary>
    /// <param name="item">The index of the opening bracket in the pattern. The closing one follows it.</param>
    int SkipBalanced(int at, int item)
    {
        if (item + 1 >= pattern.Length)
            throw new ArgumentException("malformed pattern (missing arguments to '%b')");
        if (at == text.Length || text[at] != pattern[item])
            return -1;
        int open = 1;
        for (int i = at + 1; i < text.Length; i++)
        {
            Step();
            if (text[i] == pattern[item + 1])
            {
                if (--open == 0)
                    return i + 1;
            }
            else if (text[i] == pattern[item])
            {
                open++;
            }
        }
        return -1;
    }

    /// <summary>Skips the same text as in an earlier capture. Patterns contain %1 to %9 for this.</summary>
    int SkipSame(int at, int capture)
    {
        if (capture < 0 || capture >= count || captures[capture].Length == Open)
            throw new ArgumentException($"invalid capture index %{capture + 1}");
        Step();
        var (start, length) = captures[capture];
        return length >= 0 && text[at..].StartsWith(text.Slice(start, length)) ? at + length : -1;
    }

    /// <summary>Whether a character of the text matches the pattern from item to next.</summary>
    bool Fits(int at, int item, int next)
    {
        Step();
        return at < text.Length && IsIn(text[at], item, next);
    }

    void Step()
    {
        if (++steps % StepsBetweenChecks == 0)
            watch();
    }

    /// <summary>Finds the end of a pattern item that matches a single character.</summary>
    readonly int EndOf(int item)
    {
        if (pattern[item] == '%' && item + 1 == pattern.Length)
            throw new ArgumentException("malformed pattern (ends with '%')");
        if (pattern[item] != '[')
            return pattern[item] == '%' ? item + 2 : item + 1;

        // A closing bracket at the start of a set is one of its characters.
        int i = item + (item + 1 < pattern.Length && pattern[item + 1] == '^' ? 2 : 1);
        for (bool first = true; first || i < pattern.Length && pattern[i] != ']'; first = false)
            i += i < pattern.Length && pattern[i] == '%' ? 2 : 1;
        return i < pattern.Length ? i + 1 : throw new ArgumentException("malformed pattern (missing ']')");
    }

    readonly bool IsIn(byte letter, int item, int next)
    {
        if (pattern[item] != '[')
            return pattern[item] == '.' || (pattern[item] == '%' ? IsInClass(pattern[item + 1], letter) : pattern[item] == letter);
        bool negated = pattern[item + 1] == '^';
        int last = next - 1;
        for (int i = item + (negated ? 2 : 1); i < last; i++)
        {
            bool found;
            if (pattern[i] == '%')
            {
                found = IsInClass(pattern[++i], letter);
            }
            else if (i + 2 < last && pattern[i + 1] == '-')
            {
                found = letter >= pattern[i] && letter <= pattern[i + 2];
                i += 2;
            }
            else
            {
                found = pattern[i] == letter;
            }
            if (found)
                return !negated;
        }
        return negated;
    }

    /// <param name="kind">The character after %: a class such as %a, its complement such as %A, or an escaped character.</param>
    static bool IsInClass(byte kind, byte letter)
    {
        char c = (char)letter;
        bool? found = (kind | 0x20) switch
        {
            'a' => char.IsAsciiLetter(c),
            'c' => c is < ' ' or '\x7f',
            'd' => char.IsAsciiDigit(c),
            'g' => c is > ' ' and < '\x7f',
            'l' => char.IsAsciiLetterLower(c),
            'p' => c is > ' ' and < '\x7f' && !char.IsAsciiLetterOrDigit(c),
            's' => c is ' ' or (>= '\t' and <= '\r'),
            'u' => char.IsAsciiLetterUpper(c),
            'w' => char.IsAsciiLetterOrDigit(c),
            'x' => char.IsAsciiHexDigit(c),
            _ => null,
        };
        return found is { } inClass ? inClass != char.IsAsciiLetterUpper((char)kind) : kind == letter;
    }

    /// <param name="Length">Negative for a position capture.</param>
    public readonly record struct Capture(int Start, int Length);
}
