namespace PallixResource;

/// <summary>What the people of the world do and say.</summary>
public sealed partial class ResnpcscriptListImp
{
    readonly HashSet<string> NPCLookup = [];

    public override void FormatData() =>
        NPCLookup.UnionWith(Rows.Select(row => row.Prefabs.Trim().Trim('"')).Where(prefab => prefab != ""));

    public bool IsNpc(string? prefab) => !string.IsNullOrEmpty(prefab) && NPCLookup.Contains(prefab.Trim());
}
