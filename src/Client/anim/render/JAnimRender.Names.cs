namespace Game;

public sealed partial class JAnimRender
{
    bool namesChanged;

    // Lists of names for tools and scripts, filled by UpdateNameList.
    public List<string> AnimNameList { get; } = [];

    public List<string> BankNameList { get; } = [];

    public List<string> BuildNameList { get; } = [];

    public List<string> FolderNameList { get; } = [];

    public static string HashString(uint hash) => UtilHash.GetString(hash);

    public static uint HashParse(string name) => UtilHash.Hash(name);

    public List<string> GetFolderList() => FolderNameList;

    /// <summary>Lists the animations of the current bank, or all if it has none.</summary>
    /// <param name="isEditor">Whether to list banks, builds and layers, too. Here, layers are called folders.</param>
    public void UpdateNameList(bool isEditor)
    {
        if (!namesChanged && !isEditor)
            return;
        namesChanged = false;
        uint bank = UtilHash.Hash(BankName);
        AnimNameList.Clear();
        ListAnimations(file => file.mRootSymbol == bank);
        if (AnimNameList.Count == 0)
            ListAnimations(static _ => true);
        if (!isEditor)
            return;
        BankNameList.Clear();
        BankNameList.Add(NoBank);
        BankNameList.AddRange(banks.Select(HashString));
        BuildNameList.Clear();
        BuildNameList.AddRange(builds.Values.Select(static build => build.mName));
        FolderNameList.Clear();
        FolderNameList.AddRange(Elements().Select(static element => element.mFolderHash).Distinct().Select(HashString));
    }

    /// <param name="build">The name of a build, which contains the images of symbols. Empty for the current build.</param>
    public List<string> GetSymbolsList(string build)
    {
        var found = builds.GetValueOrDefault(build) ?? playBuild;
        return found == null ? [] : [.. found.mBuildSymbols.Select(static symbol => HashString(symbol.mSymbolName))];
    }

    /// <summary>All symbols in the current animation, and those that override some of them.</summary>
    public List<string> GetAnimSymbolsList()
    {
        if (playAnim == null)
            return [];
        var overrides = SymbolsOveridesList.Select(static entry => entry.mNewSymbolHash).Where(static hash => hash != 0);
        return [.. Elements().Select(static element => element.mSymbolHash).Concat(overrides).Distinct().Select(HashString)];
    }

    void ListAnimations(Func<JAnimsDesc, bool> condition)
    {
        foreach (var file in animFiles.Values)
        {
            if (condition(file))
                AnimNameList.AddRange(file.mAnims.Select(static anim => anim.mName));
        }
    }

    IEnumerable<JAnimElement> Elements() => playAnim?.mFrames.SelectMany(static frame => frame.elements) ?? [];

    void ClearNameLists()
    {
        AnimNameList.Clear();
        BankNameList.Clear();
        BuildNameList.Clear();
        FolderNameList.Clear();
    }
}
