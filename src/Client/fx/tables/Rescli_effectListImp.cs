/*
 * Splits each non-empty Mutitype at '%' into ConditionMapping without empty parts, so "a%%b" gives
 * a and b.
 */
namespace PallixResource;

/// <summary>The effects that are drawn.</summary>
public sealed partial class Rescli_effectListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows.Where(row => row.Mutitype != ""))
            row.ConditionMapping = [.. row.Mutitype.Split('%', StringSplitOptions.RemoveEmptyEntries)];
    }
}
