/*
 * Prepares the rows of the action button table once they are loaded: FormatData indexes them by
 * button, mode and sorting packed into one number, which GetConfig builds again to find a row, and
 * splits their comma-separated cells into collections.
 */
using System.Globalization;
using Engine;

namespace PallixResource;

/// <summary>How the action buttons choose their targets.</summary>
public sealed partial class ResActBtnCfgListImp
{
    Dictionary<int, ResActBtnCfg> lookUp = [];

    public override void FormatData()
    {
        lookUp = RowsBy(row => CalIndex(row.BtnID, row.OptMode, row.TargetSortFilter));
        foreach (var row in Rows)
        {
            row.LTargetFilterLst.AddRange(NumbersIn(row.TargetFilterLink, row.ID));
            row.LInvalidLockType.AddRange(NumbersIn(row.InvalidLockType, row.ID));
            // Splitting an empty cell would give one empty string, which would then be in the set
            // as an entry.
            if (row.PreSelectBlackLst != "")
                row.LPreSelectBlackLst.UnionWith(row.PreSelectBlackLst.Split(','));
            if (row.SwitchBlackLst != "")
                row.SwitchBlackItems.UnionWith(row.SwitchBlackLst.Split(','));
        }
    }

    /// <summary>
    /// Mode and sorting must each be from 0 to 1023, or their bits run into the next field and
    /// different rows can get the same index. Button 3, mode 2 and sorting 5 give 3145728 + 2048 +
    /// 5 = 3147781.
    /// </summary>
    public int CalIndex(int button, int mode, int sorting) => sorting | button << 20 | mode << 10;

    /// <summary>
    /// Null if no row has exactly this combination; there is no fallback to another mode or
    /// sorting.
    /// </summary>
    public ResActBtnCfg? GetConfig(int button, int mode, int sorting) =>
        lookUp.GetValueOrDefault(CalIndex(button, mode, sorting));

    /// <summary>The first one of that button.</summary>
    public ResActBtnCfg? GetConfig(int button) => lookUp.Values.FirstOrDefault(row => row.BtnID == button);

    /// <summary>A piece that is no number is left out.</summary>
    static IEnumerable<int> NumbersIn(string cell, int row)
    {
        // Without this, an empty cell would be split into one empty piece and logged as an error.
        if (cell == "")
            yield break;
        foreach (string piece in cell.Split(','))
        {
            if (int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number))
                yield return number;
            else
                Log.Error($"Row {row} of the action buttons has \"{piece}\" where a number belongs");
        }
    }
}
