using Engine;
using Engine.Assets;

namespace Game;

/// <summary>Whether a text can be shown to others, and what is left of it.</summary>
[ForScripts]
public static class WordMaskUtil
{
    public const int userDefinedDictID = 1;

    /// <summary>Words of this game, one in each line.</summary>
    const string OwnWords = "Text/1000/UserDefinedDict.txt";

    const string SpecialCharacters = "-.,，。";
    const string MoreSpecialCharacters = "-.,，。，．()（）?？!！[]［］{}｛｝&＆*＊$￥#＃@＠";

    internal static string DictFile => Path.Combine(Folders.Persistent, "mw_default.txt");

    /// <summary>The newest words are where the player logs in.</summary>
    public static void Init()
    {
        if (Uri.TryCreate(ServerManager.Instance.strLobbyURL, UriKind.Absolute, out var service))
            Init(new Uri(service, "/maskword").ToString(), MoreSpecialCharacters);
    }

    /// <param name="wordMaskURL">Where the newest words are.</param>
    public static void Init(string wordMaskURL) => Init(wordMaskURL, SpecialCharacters);

    internal static int Start(string wordMaskURL, string specialCharacters = SpecialCharacters) =>
        MaskWord.IInit(specialCharacters, DictFile, wordMaskURL, isAsync: true);

    /// <summary>The words of this game are there beside those of the service.</summary>
    internal static int CreateOwnDict() =>
        MaskWord.ICreateSelfDict(userDefinedDictID, RM.GetInstance().LoadResource<DataAsset>(OwnWords, 1)?.Text ?? "");

    static void Init(string wordMaskURL, string specialCharacters)
    {
        Start(wordMaskURL, specialCharacters);
        CreateOwnDict();
    }

    public static bool CheckHaveMaskWord(string targetWord, bool useSelfDict) =>
        (useSelfDict ? MaskWord.ISearchWord2(targetWord, userDefinedDictID) : MaskWord.ISearchWord(targetWord)) > 0;

    /// <summary>While there are no words yet, it stays as it is.</summary>
    public static string ReplaceWord(string targetWord, bool useSelfDict)
    {
        string replaced = targetWord;
        if (useSelfDict)
            MaskWord.IReplaceWord2(targetWord, ref replaced, userDefinedDictID);
        else
            MaskWord.IReplaceWord(targetWord, ref replaced);
        return replaced;
    }

    /// <summary>Names begin with a letter or digit.</summary>
    /// <returns>Whether this one does, or is empty.</returns>
    public static bool CheckHaveSpecialCharacter(string targetWord) =>
        targetWord.Length == 0 || char.IsAsciiLetterOrDigit(targetWord[0]) || targetWord[0] is >= '\u4e00' and <= '\u9fbb';
}
