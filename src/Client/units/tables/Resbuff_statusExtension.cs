using System.Globalization;
using PallixResource;

namespace Game;

/// <summary>Where a buff is shown.</summary>
[ForScripts]
public static class Resbuff_statusExtension
{
    public static void SplitBuffPositionField(this Resbuff_status row)
    {
        foreach (string piece in row.BUFFposition.Split(','))
        {
            if (int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int position))
                row.BuffPositionLst.Add(position);
        }
    }

    /// <summary>One effect is drawn at most: the first of those above the head, on the body and under the feet.</summary>
    public static void SplitEffectField(this Resbuff_status row)
    {
        int[] effects = [row.Avatarbufftop, row.Avatarbuff, row.Avatarbuffdown];
        int place = Array.FindIndex([1, 2, 3], row.BuffPositionLst.Contains);
        if (place >= 0)
            (row.EffectID, row.EffectPos) = (effects[place], place + 1);
    }

    /// <summary>The lists of buffs beside other units show it.</summary>
    public static bool ContainsUIPosition(this Resbuff_status row) => row.BuffPositionLst.Count > 0;
}
