using PallixResource;

namespace Game;

/// <summary>What a skill may be used on.</summary>
[ForScripts]
public static class ResskillExtension
{
    /// <param name="flags">A unit's, which tell what it is made of. Without any masks the skill takes every unit.</param>
    public static bool TargetRangeLstContains(this Resskill row, int flags) =>
        row.TargetRangeLst?.Exists(mask => (flags & mask) == mask) ?? true;
}
