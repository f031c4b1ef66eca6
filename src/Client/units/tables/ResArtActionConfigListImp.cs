/*
 * Groups the action rows by ResID into one ArtAction each, so that a search goes first by
 * resource, then by action name.
 */
using Game;

namespace PallixResource;

/// <summary>How things show the actions done with them.</summary>
public sealed partial class ResArtActionConfigListImp
{
    readonly Dictionary<int, ArtAction> mItemMap = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            GetItemAndAdd(row.ResID).AddConfig(row);
    }

    public ArtAction GetItemAndAdd(int resId) => GetItem(resId) ?? (mItemMap[resId] = new ArtAction());

    public ArtAction? GetItem(int resId) => mItemMap.GetValueOrDefault(resId);

    /// <summary>
    /// An id of 0 gives null here, even if some row has it.
    /// </summary>
    public ArtActionItem? GetArtActionItem(int resId, string actionName) =>
        resId == 0 ? null : GetItem(resId)?.GetItem(actionName);
}
