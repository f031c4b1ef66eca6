using Engine;
using Engine.Assets;

namespace Game;

/// <summary>Checks and masks texts that other players will see.</summary>
[ForScripts]
public static class WordMaskUtil
{
    public const int userDefinedDictID = 1;

    /// <summary>This game's own words, one per line.</summary>
    const string OwnWords = "Text/1000/UserDefinedDict.txt";

    // Ignored between the letters of a word.
    const string SpecialCharacters = "-.,，。";
    const string MoreSpecialCharacters = "-.,，。，．()（）?？!！[]［］{}｛｝&＆*＊$￥#＃@＠";

    internal static string DictFile => Path.Combine(Folders.Persistent, "mw_default.txt");

    /// <summary>Uses the login service's list of offensive words.</summary>
    public static void Init()
    {
        if (Uri.TryCreate(ServerManager.Instance.strLobbyURL, UriKind.Absolute, out var service))
            Init(new Uri(service, "/maskword").ToString(), MoreSpecialCharacters);
    }

    /// <param name="wordMaskURL">The address of the list.</param>
    public static void Init(string wordMaskURL) => Init(wordMaskURL, SpecialCharacters);

    internal static int Start(string wordMaskURL, string specialCharacters = SpecialCharacters) =>
        MaskWord.IInit(specialCharacters, DictFile, wordMaskURL, isAsync: true);

    /// <summary>Adds this game's own words to those of the service.</summary>
    internal static int CreateOwnDict() =>
        MaskWord.ICreateSelfDict(userDefinedDictID, RM.GetInstance().LoadResource<DataAsset>(OwnWords)?.Text ?? "");

    static void Init(string wordMaskURL, string specialCharacters)
    {
        Start(wordMaskURL, specialCharacters);
        CreateOwnDict();
    }

    public static bool CheckHaveMaskWord(string targetWord, bool useSelfDict) =>
        (useSelfDict ? MaskWord.ISearchWord2(targetWord, userDefinedDictID) : MaskWord.ISearchWord(targetWord)) > 0;

    /// <summary>Before the initialization, the text stays unchanged.</summary>
    public static string ReplaceWord(string targetWord, bool useSelfDict)
    {
        string replaced = targetWord;
        if (useSelfDict)
            MaskWord.IReplaceWord2(targetWord, ref replaced, userDefinedDictID);
        else
            MaskWord.IReplaceWord(targetWord, ref replaced);
        return replaced;
    }

    /// <summary>Names must start with a digit, or with a Latin or Chinese letter.</summary>
    /// <returns>Despite the method's name, true if the name is valid or empty.</returns>
    public static bool CheckHaveSpecialCharacter(string targetWord) =>
        targetWord.Length == 0 || char.IsAsciiLetterOrDigit(targetWord[0]) || targetWord[0] is >= '\u4e00' and <= '\u9fbb';
}
