/*
 * Indexes room sizes by ID on first use; RogueLikeRoom looks them up when its template changes.
 */
namespace PallixResource;

/// <summary>How large the rooms are.</summary>
public sealed partial class Resroguelike_sizeListImp
{
    Dictionary<int, Resroguelike_size>? mDictById;

    public Dictionary<int, Resroguelike_size> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}
