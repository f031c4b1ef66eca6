/*
 * Describes a room tag as a list entry of two texts.
 */
namespace GKMap;

/// <summary>A tag for rooms.</summary>
public sealed class SelectableTag : Selectable
{
    [ExcelCheck("名字")] public string Name { get; set; } = "";
    [ExcelCheck("备注")] public string Tips { get; set; } = "";
}
