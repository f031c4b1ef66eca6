/*
 * Turns two text cells of each skill row into target masks and the size of a rectangle,
 * independent of the system's language.
 */
using System.Globalization;
using System.Numerics;

namespace PallixResource;

/// <summary>The skills that players learn.</summary>
public sealed partial class ResskillListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            // A blank cell leaves the list alone; while it is null, TargetRangeLstContains takes
            // every unit.
            if (!string.IsNullOrWhiteSpace(row.TargetRange))
                row.TargetRangeLst = ReadMasks(row.TargetRange);
            // Needs exactly two parts: "3,5" gives (3, 5), but "3" changes nothing.
            if (row.AOErectangle.Split(',') is [var width, var length])
                row.SkillRect = new Vector2(ReadNumber(width), ReadNumber(length));
        }
    }

    static List<int> ReadMasks(string cell)
    {
        var masks = new List<int>();
        foreach (string part in cell.Split(' '))
        {
            // Skips unreadable parts. If none is left, the list is empty and takes no unit.
            if (int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out int mask))
                masks.Add(mask);
        }
        return masks;
    }

    static float ReadNumber(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}
