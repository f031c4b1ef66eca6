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

/// <summary>What a skill may be used on.</summary>
[ForScripts]
public static class ResskillExtension
{
    /// <param name="flags">A unit's, which tell what it is made of. Without any masks the skill takes every unit.</param>
    public static bool TargetRangeLstContains(this Resskill row, int flags) =>
        row.TargetRangeLst?.Exists(mask => (flags & mask) == mask) ?? true;
}

/// <summary>The tags of a structure.</summary>
[ForScripts]
public static class Resstructure_templateExtension
{
    /// <summary>Reads the cells anew; an empty one leaves its tags as they were.</summary>
    public static void Initial(this Resstructure_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
        if (row.ReceiveTag != "")
            row.receive_tags = DBResourceSys.Getinstance().StringToList(row.ReceiveTag);
    }

    /// <summary>Whether it accepts something with one of these tags.</summary>
    public static bool BInReceiveTags(this Resstructure_template row, List<string> tags) =>
        tags.Exists(row.receive_tags.Contains);
}
