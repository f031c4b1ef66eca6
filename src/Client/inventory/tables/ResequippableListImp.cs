/*
 * Indexes the rows by name in FormatData; until that has run, GetItem finds nothing.
 */
namespace PallixResource;

/// <summary>What wearing an item does.</summary>
public sealed partial class ResequippableListImp
{
    Dictionary<string, Resequippable> mdic = [];

    public override void FormatData() => mdic = RowsBy(row => row.Name);

    public Resequippable? GetItem(string name) => mdic.GetValueOrDefault(name);
}
