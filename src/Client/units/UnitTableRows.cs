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

    /// <summary>At most one effect is shown: the first of those above the head, on the body and under the feet.</summary>
    public static void SplitEffectField(this Resbuff_status row)
    {
        int[] effects = [row.Avatarbufftop, row.Avatarbuff, row.Avatarbuffdown];
        int index = Array.FindIndex([1, 2, 3], row.BuffPositionLst.Contains);
        if (index >= 0)
            (row.EffectID, row.EffectPos) = (effects[index], index + 1);
    }

    /// <summary>Whether the buff is listed for other units too.</summary>
    public static bool ContainsUIPosition(this Resbuff_status row) => row.BuffPositionLst.Count > 0;
}

/// <summary>The possible targets of a skill.</summary>
[ForScripts]
public static class ResskillExtension
{
    /// <param name="flags">The components of a unit. A skill without masks accepts every unit.</param>
    public static bool TargetRangeLstContains(this Resskill row, int flags) =>
        row.TargetRangeLst?.Exists(mask => (flags & mask) == mask) ?? true;
}

[ForScripts]
public static class Resstructure_templateExtension
{
    /// <summary>Parses the row's lists of tags. If a list is empty, the row keeps its previous tags.</summary>
    public static void Initial(this Resstructure_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
        if (row.ReceiveTag != "")
            row.receive_tags = DBResourceSys.Getinstance().StringToList(row.ReceiveTag);
    }

    public static bool BInReceiveTags(this Resstructure_template row, List<string> tags) =>
        tags.Exists(row.receive_tags.Contains);
}
