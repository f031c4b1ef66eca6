namespace Game;

/// <summary>
/// For scripts: which builds (the looks of animated figures) are replaced by another model, and what their animations are called there.
/// </summary>
[ForScripts]
public sealed class TempAnimationMapTableManager
{
    const string Tree = "evergreen_new";
    const string TreeModel = "2006";

    /// <summary>The tree's animations, with their names in the other model.</summary>
    static readonly (string Name, string Replacement)[] treeNames =
    [
        ("sway1_loop_normal", "idle_normal_loop_level3"),
        ("grow_short_to_normal", "level2-to-level3"),
        ("sway2_loop_normal", "idle_normal_blown_loop_level3"),
        ("sway2_loop_tall", "idle_normal_blown_loop_level4"),
        ("grow_normal_to_tall", "level3-to-level4"),
        ("sway1_loop_tall", "idle_normal_loop_level4"),
        ("grow_tall_to_old", "level4-to-level5"),
        ("sway2_loop_short", "idle_normal_blown_loop_level2"),
        ("grow_old_to_short", "level5-to-level2"),
        ("sway1_loop_short", "idle_normal_loop_level2"),
        ("chop_short", "normal_chop_level2"),
        ("chop_normal", "normal_chop_level3"),
        ("chop_tall", "normal_chop_level4"),
    ];

    readonly Dictionary<string, TempInfo> buildMap = [];

    TempAnimationMapTableManager()
    {
        AddMapRelation1(Tree, TreeModel, [.. treeNames.Select(static pair => pair.Name)]);
        AddMapRelation2(Tree, TreeModel, [.. treeNames.Select(static pair => pair.Replacement)]);
    }

    public static TempAnimationMapTableManager Ins { get; } = new();

    /// <summary>Replaces a build by a model. <see cref="AddMapRelation2"/> sets the new names, in the same order.</summary>
    public void AddMapRelation1(string build, string model, List<string> animations)
    {
        if (!buildMap.TryGetValue(build, out var info))
            buildMap[build] = info = new TempInfo();
        info.SpineName = model;
        foreach (string animation in animations)
            info.aniNameMap[animation] = "";
    }

    /// <exception cref="InvalidOperationException">The build has no model.</exception>
    public void AddMapRelation2(string build, string model, List<string> replacements)
    {
        if (!buildMap.TryGetValue(build, out var info))
            throw new InvalidOperationException("映射表配置错误！！"); // "The table of replacements is wrong!!"
        for (int i = 0; i < Math.Min(replacements.Count, info.aniNameMap.Count); i++)
            info.aniNameMap.SetAt(i, replacements[i]);
    }

    /// <returns>Whether the build is replaced by another model.</returns>
    public bool CheckReplaceModelPath(string build, ref string model)
    {
        if (!buildMap.TryGetValue(build, out var info))
            return false;
        model = info.SpineName;
        return true;
    }

    /// <summary>Returns the animation's name in the model that replaces the build, or the same name if nothing replaces it.</summary>
    public string CheckReplaceModelAnimation(string build, string animation) =>
        buildMap.GetValueOrDefault(build)?.aniNameMap.GetValueOrDefault(animation) ?? animation;

    sealed class TempInfo
    {
        public string SpineName { get; set; } = "";

        public OrderedDictionary<string, string> aniNameMap { get; } = [];
    }
}
