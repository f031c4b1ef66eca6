using System.Runtime.InteropServices;

namespace Engine.Text;

/// <summary>
/// Finds the words in Thai text, which has no blanks between them: with the dictionary of libthai where the system has it,
/// or else by signs that open or end a syllable.
/// </summary>
static unsafe class ThaiWords
{
    const char First = '\u0E00';
    const char Last = '\u0E7F';

    /// <summary>Thai letters in the encoding of the library, which has a byte for each.</summary>
    const int FirstByte = 0xA0;

    static readonly delegate* unmanaged<byte*, int*, nuint, int> find = Load();

    public static bool Contains(char letter) => letter is >= First and <= Last;

    /// <summary>Marks each letter that begins a word, except for the first one.</summary>
    public static void Find(ReadOnlySpan<char> text, Span<bool> starts)
    {
        if (find == null)
        {
            for (int i = 1; i < text.Length; i++)
                starts[i] = StartsSyllable(text[i - 1], text[i]);
            return;
        }
        Span<byte> bytes = text.Length < 256 ? stackalloc byte[text.Length + 1] : new byte[text.Length + 1];
        Span<int> places = text.Length < 256 ? stackalloc int[text.Length] : new int[text.Length];
        for (int i = 0; i < text.Length; i++)
            bytes[i] = (byte)(text[i] - First + FirstByte);
        bytes[text.Length] = 0;
        int count;
        fixed (byte* letters = bytes)
        fixed (int* found = places)
            count = find(letters, found, (nuint)text.Length);
        foreach (int place in places[..Math.Max(0, count)])
        {
            if (place < text.Length)
                starts[place] = true;
        }
    }

    static delegate* unmanaged<byte*, int*, nuint, int> Load()
    {
        bool there = NativeLibrary.TryLoad("libthai.so.0", out nint library);
        return there && NativeLibrary.TryGetExport(library, "th_brk", out nint function)
            ? (delegate* unmanaged<byte*, int*, nuint, int>)function
            : null;
    }

    /// <summary>Vowels written before their consonant open a syllable; some signs always end one.</summary>
    static bool StartsSyllable(char before, char after) =>
        before is not (>= '\u0E40' and <= '\u0E44')
        && (after is >= '\u0E40' and <= '\u0E44' || before is '\u0E30' or '\u0E33' or '\u0E46' or '\u0E2F')
        && after is not ('\u0E30' or '\u0E32' or '\u0E33' or '\u0E45' or '\u0E46' or '\u0E2F');
}
