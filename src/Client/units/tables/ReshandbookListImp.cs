/*
 * Indexes the handbook rows by prefab name when the table is formatted, and answers all lookups
 * from that index.
 */
namespace PallixResource;

/// <summary>What the player's handbook tells about creatures and things.</summary>
public sealed partial class ReshandbookListImp
{
    public Dictionary<string, Reshandbook> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Prefab);

    public Reshandbook? GetItemByPreafab(string prefab) => Dict.GetValueOrDefault(prefab);

    /// <summary>
    /// A prefab without an entry gives null, which counts as no boss.
    /// </summary>
    public bool CheckPrefabIsBoss(string prefab) => GetItemByPreafab(prefab)?.IsBoss == true;
}
