/*
 * Defers indexing the rows by ID until DictById is first read, then keeps the resulting
 * dictionary.
 */
namespace PallixResource;

/// <summary>What can happen in a room.</summary>
public sealed partial class ResroguelikeeventsListImp
{
    Dictionary<int, Resroguelikeevents>? mDictById;

    public Dictionary<int, Resroguelikeevents> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}
