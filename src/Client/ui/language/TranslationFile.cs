namespace Game;

/// <summary>
/// The texts that a language brings with it, as translators get them: nine lines of header, then for each text a line with
/// its key in quotes, one that is not read, the text in quotes, which may go on over further lines, and two empty ones.
/// </summary>
static class TranslationFile
{
    const int HeaderLines = 9;
    const int FewestLines = 12;
    const int EntryLines = 5;

    public static void Read(string file, IDictionary<string, string> into)
    {
        string[] lines = file.Split("\r\n");
        if (lines.Length < FewestLines)
            return;
        int at = HeaderLines;
        while (at + 2 < lines.Length)
        {
            string[] parts = lines[at].Split('"');
            if (parts.Length < 2)
            {
                at += EntryLines;
                continue;
            }
            int end = at + 3;
            while (end < lines.Length && lines[end].Length > 0)
                end++;
            into[parts[1]] = Unquote(string.Join('\n', lines[(at + 2)..end]));
            at = end + 2;
        }
    }

    static string Unquote(string text)
    {
        int first = text.IndexOf('"');
        int last = text.LastIndexOf('"');
        return last > first ? text[(first + 1)..last] : "";
    }
}
