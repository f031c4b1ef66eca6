namespace PallixResource;

/// <summary>What an action opens or says before it is done, by its target and the item that is used.</summary>
public sealed partial class Resaction_uiListImp
{
    Dictionary<string, Resaction_ui> ActionPrefabLookUp = [];

    public override void FormatData() =>
        ActionPrefabLookUp = RowsBy(row => GetActionPrefabKey(row.Action, row.Prefab, row.ItemPrefab));

    public string GetActionPrefabKey(int action, string? prefab, string? itemPrefab) =>
        $"{action}&{NameOrNone(prefab)}&{NameOrNone(itemPrefab)}";

    /// <summary>The row of exactly these, or the one for all others of that action.</summary>
    public Resaction_ui? GetEntityByActionAndPrefabAndItemPrefab(int action, string? prefab, string? itemPrefab) =>
        ActionPrefabLookUp.GetValueOrDefault(GetActionPrefabKey(action, prefab, itemPrefab)) ??
        ActionPrefabLookUp.GetValueOrDefault(GetActionPrefabKey(action, "", ""));

    static string NameOrNone(string? name) => string.IsNullOrEmpty(name) ? "!" : name;
}
