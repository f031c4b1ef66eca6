using System.Runtime.InteropServices;

namespace Engine.Text;

/// <summary>
/// Finds words in Thai text, which has no spaces between them. Uses the dictionary of libthai if it is installed. Otherwise,
/// it uses characters that start or end a syllable.
/// </summary>
static unsafe class ThaiWords
{
    const char First = '\u0E00';
    const char Last = '\u0E7F';

    /// <summary>The first Thai character in the library's encoding, which uses a byte per character.</summary>
    const int FirstByte = 0xA0;

    static readonly delegate* unmanaged<byte*, int*, nuint, int> find = Load();

    public static bool Contains(char character) => character is >= First and <= Last;

    /// <summary>Marks the first character of each word, except for the first word.</summary>
    public static void Find(ReadOnlySpan<char> text, Span<bool> starts)
    {
        if (find == null)
        {
            for (int i = 1; i < text.Length; i++)
                starts[i] = StartsSyllable(text[i - 1], text[i]);
            return;
        }
        Span<byte> bytes = text.Length < 256 ? stackalloc byte[text.Length + 1] : new byte[text.Length + 1];
        Span<int> positions = text.Length < 256 ? stackalloc int[text.Length] : new int[text.Length];
        for (int i = 0; i < text.Length; i++)
            bytes[i] = (byte)(text[i] - First + FirstByte);
        bytes[text.Length] = 0;
        int count;
        fixed (byte* letters = bytes)
        fixed (int* found = positions)
            count = find(letters, found, (nuint)text.Length);
        foreach (int position in positions[..Math.Max(0, count)])
        {
            if (position < text.Length)
                starts[position] = true;
        }
    }

    static delegate* unmanaged<byte*, int*, nuint, int> Load()
    {
        bool loaded = NativeLibrary.TryLoad("libthai.so.0", out nint library);
        return loaded && NativeLibrary.TryGetExport(library, "th_brk", out nint function)
            ? (delegate* unmanaged<byte*, int*, nuint, int>)function
            : null;
    }

    /// <summary>Vowels that are written before their consonant start a syllable. Some characters always end one.</summary>
    static bool StartsSyllable(char before, char after) =>
        before is not (>= '\u0E40' and <= '\u0E44')
        && (after is >= '\u0E40' and <= '\u0E44' || before is '\u0E30' or '\u0E33' or '\u0E46' or '\u0E2F')
        && after is not ('\u0E30' or '\u0E32' or '\u0E33' or '\u0E45' or '\u0E46' or '\u0E2F');
}
