namespace Game;

/// <summary>
/// Parses translation files: nine header lines, and then for each text a line with the key in quotes, a line that is ignored, the text
/// in quotes, which can have several lines, and two empty lines.
/// </summary>
static class TranslationFile
{
    const int HeaderLines = 9;
    const int MinLines = 12;
    const int EntryLines = 5;

    public static void Read(string file, IDictionary<string, string> into)
    {
        string[] lines = file.Split("\r\n");
        if (lines.Length < MinLines)
            return;
        int line = HeaderLines;
        while (line + 2 < lines.Length)
        {
            string[] parts = lines[line].Split('"');
            if (parts.Length < 2)
            {
                line += EntryLines;
                continue;
            }
            int end = line + 3;
            while (end < lines.Length && lines[end].Length > 0)
                end++;
            into[parts[1]] = Unquote(string.Join('\n', lines[(line + 2)..end]));
            line = end + 2;
        }
    }

    static string Unquote(string text)
    {
        int first = text.IndexOf('"');
        int last = text.LastIndexOf('"');
        return last > first ? text[(first + 1)..last] : "";
    }
}
