namespace PallixResource;

/// <summary>The clues that tasks lead to.</summary>
public sealed partial class Respkc_clueListImp
{
    /// <summary>The first one of that template. It looks through all of them.</summary>
    public Respkc_clue? GetConfigByPrefab(string prefab) => Rows.FirstOrDefault(row => row.Prefab == prefab);
}
