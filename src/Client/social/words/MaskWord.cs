using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// Finds and masks offensive words. The list is a file that a service updates; until it exists, the game's own short list is used.
/// Servers check all texts anyway. A check in the client only saves a request.
/// </summary>
[ForScripts]
public static class MaskWord
{
    public const int kOK = 1;
    public const int kWaiting = 256;
    /// <summary>There is no dictionary with this id.</summary>
    public const int kSelfDictIdError = unchecked((int)0x80000001);

    /// <summary>The file is missing or damaged, so the game's own words are used.</summary>
    public const int kLocalDictError = unchecked((int)0x80000002);

    /// <summary><see cref="IInit"/> hasn't been called.</summary>
    public const int kInitializeError = unchecked((int)0x80000003);

    /// <summary>The service didn't send a valid list, so the words aren't updated.</summary>
    public const int kExceptionError = unchecked((int)0x80100000);

    /// <summary>The words are still being loaded.</summary>
    public const int kKernelInitError = unchecked((int)0x80200000);

    static readonly HttpClient web = new() { Timeout = TimeSpan.FromSeconds(3) };

    /// <summary>
    /// The game's own short list. These words are also found within longer ones, so none of them may be part of a harmless word.
    /// </summary>
    static readonly DictInfo ownWords = new("""
        asshole arsehole blowjob cumshot dickhead douchebag dumbass fuck handjob
        Hurensohn hurensohn Missgeburt missgeburt Scheiße scheiße Scheisse scheisse Schwuchtel schwuchtel Wichser wichser
        傻逼 傻屄 煞笔 操你 草泥马 他妈的 干你娘 王八蛋 狗日的 婊子 贱人 鸡巴 强奸 色情 裸聊 赌博 六合彩
        """.Replace(' ', '\n'));

    /// <summary>Additional words, by dictionary id.</summary>
    static readonly Dictionary<int, StringSearch> dicID2SS = [];

    static volatile int startResult;
    static volatile string info = "";
    static volatile StringSearch? search;
    static string ignoredLetters = "";

    /// <param name="specialChars">Characters to ignore between the letters of a word. Null for none.</param>
    /// <param name="stdDictFile">The file for the service's words.</param>
    /// <param name="dictURL">The service's address.</param>
    /// <returns><see cref="kWaiting"/> if <paramref name="isAsync"/> is set, otherwise the result.</returns>
    public static int IInit(string? specialChars, string stdDictFile, string dictURL, bool isAsync)
    {
        (startResult, info) = (kKernelInitError, "");
        dicID2SS.Clear();
        ignoredLetters = specialChars ?? "";
        var loading = Task.Run(() => Load(stdDictFile, dictURL));
        if (isAsync)
            return kWaiting;
        loading.Wait();
        return startResult;
    }

    public static int IGetInitRes() => startResult;

    /// <summary>The log of the initialization.</summary>
    public static string init_str_info => info;

    /// <returns>1 if there is an offensive word; 0 if there is none; below 0 before the initialization.</returns>
    public static int ISearchWord(string text) => Replace(text, '*', additionalWords: null, out _);

    /// <inheritdoc cref="ISearchWord"/>
    public static int ISearchWord2(string text, int dictID) => Replace(text, '*', dicID2SS.GetValueOrDefault(dictID), out _);

    /// <returns>See <see cref="ISearchWord"/>.</returns>
    public static int IReplaceWord(string text, ref string replaced) => IReplaceWordEx(text, ref replaced, '*');

    /// <inheritdoc cref="IReplaceWord"/>
    public static int IReplaceWordEx(string text, ref string replaced, char mask)
    {
        int result = Replace(text, mask, additionalWords: null, out string masked);
        if (result >= 0)
            replaced = masked;
        return result;
    }

    /// <inheritdoc cref="IReplaceWord"/>
    public static int IReplaceWord2(string text, ref string replaced, int dictID) => IReplaceWordEx2(text, ref replaced, '*', dictID);

    /// <inheritdoc cref="IReplaceWord"/>
    public static int IReplaceWordEx2(string text, ref string replaced, char mask, int dictID)
    {
        var dictionary = dicID2SS.GetValueOrDefault(dictID);
        int result = Replace(text, mask, dictionary, out string masked);
        if (result >= 0 && dictionary == null)
            return kSelfDictIdError;
        if (result >= 0)
            replaced = masked;
        return result;
    }

    /// <summary>Creates or replaces a dictionary of additional words.</summary>
    /// <param name="words">One per line.</param>
    public static int ICreateSelfDict(int dictID, string words)
    {
        if (dictID < 0)
            return kSelfDictIdError;
        dicID2SS[dictID] = new StringSearch(words.Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries));
        return kOK;
    }

    public static int IDelSelfDict(int dictID)
    {
        dicID2SS.Remove(dictID);
        return dictID < 0 ? kSelfDictIdError : kOK;
    }

    static int Replace(string? text, char mask, StringSearch? additionalWords, out string masked)
    {
        masked = text ??= ""; // Scripts may pass nil.
        if (startResult == kKernelInitError)
            return kKernelInitError;
        if (search is not { } words)
            return kInitializeError;

        // The positions of all letters that aren't ignored.
        int[] positions = [.. Enumerable.Range(0, text.Length).Where(position => !ignoredLetters.Contains(text[position]))];
        string plain = string.Concat(positions.Select(position => text[position]));
        StringSearchResult[] found = [.. words.FindAll(plain), .. additionalWords?.FindAll(plain) ?? []];
        if (found.Length == 0)
            return 0;
        char[] letters = text.ToCharArray();
        foreach (var (index, word) in found)
        {
            for (int i = index; i < index + word.Length; i++)
                letters[positions[i]] = mask;
        }
        masked = new string(letters);
        return 1;
    }

    static async Task Load(string file, string url)
    {
        var words = ReadFile(file);
        search = new StringSearch((words ?? ownWords).Words);
        startResult = words == null ? kLocalDictError : kOK;
        info = words == null ? "Read Local Dict Error.\n" : "Read Local Dict OK.\n";
        try
        {
            var newest = JsonSerializer.Deserialize<Md5Info>(await web.GetStringAsync(url + "/md5")) ?? throw new JsonException("the response is empty");
            if (words != null && words.Sum.Equals(newest.md5, StringComparison.OrdinalIgnoreCase))
            {
                info += "In Memory Dict is New.\n";
                return;
            }
            info += "Local Dict is Old.\n";
            string response = await web.GetStringAsync(url + "/data");
            if (!Read(response).Sum.Equals(newest.md5, StringComparison.OrdinalIgnoreCase))
                throw new JsonException("the words don't match their checksum");

            // Used from the next start on.
            SafeFile.Write(file, Encoding.UTF8.GetBytes(response));
        }
        catch (Exception e)
        {
            Log.Warning($"The list of offensive words can't be updated: {e.Message}");
            info += $"Maybe Http Exception.\n{e.Message}\n";
            startResult = kExceptionError;
        }
    }

    static DictInfo? ReadFile(string file)
    {
        try
        {
            return File.Exists(file) ? Read(File.ReadAllText(file)) : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Warning($"{file} can't be read: {e.Message}");
            return null;
        }
    }

    static DictInfo Read(string text) =>
        JsonSerializer.Deserialize<DictInfo>(text) is { data: not null } info ? info : throw new JsonException("there are no words in it");

    // The service's JSON format.
    sealed record Md5Info(string? md5);

    sealed record DictInfo(string data)
    {
        public string[] Words => data.Split('\n', StringSplitOptions.RemoveEmptyEntries);

        public string Sum => Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(data)));
    }
}
