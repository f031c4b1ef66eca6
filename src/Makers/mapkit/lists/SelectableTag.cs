namespace GKMap;

/// <summary>A word for a kind of room.</summary>
public sealed class SelectableTag : Selectable
{
    [ExcelCheck("名字")] public string Name { get; set; } = "";
    [ExcelCheck("备注")] public string Tips { get; set; } = "";
}
