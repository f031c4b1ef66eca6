/*
 * Describes a chest as a list entry, with two value types that convert themselves to
 * comma-separated text and back. GetValue joins the fields in a fixed order and SetValue reads
 * them by position, so both must change together. A number that is missing or unreadable doesn't
 * throw, and its property keeps the value it had.
 */
using System.Globalization;

namespace GKMap;

/// <summary>A chest and its possible contents.</summary>
public sealed class SelectableBoxItem : Selectable
{
    [ExcelCheck("唯一编号")] public int ID { get; set; }
    [ExcelCheck("名字")] public string Name { get; set; } = "";
    [ExcelCheck("战斗力区间")] public Power PowerInterval { get; set; } = new();
    [ExcelCheck("Level")] public int Level { get; set; }
    [ExcelCheck("主类型")] public string MainType { get; set; } = "";
    [ExcelCheck("副类型")] public int SubType { get; set; }
    [ExcelCheck("标签")] public List<string> Tag { get; set; } = [];
    [ExcelCheck("数量")] public int Num { get; set; }
    [ExcelCheck("物品列表")] public List<BoxItemPrefab> PrefabItems { get; set; } = [];
}

/// <summary>The strength of the players for whom a chest is meant.</summary>
public sealed class Power : IExcelConverter
{
    [SelectableProp("最小战斗力")] public int MinPower { get; set; }
    [SelectableProp("最大战斗力")] public int MaxPower { get; set; }

    public string GetValue() => $"{MinPower},{MaxPower}";

    /// <summary>
    /// Each bound is read on its own: "100" sets MinPower to 100 and leaves MaxPower alone, while
    /// ",500" sets only MaxPower.
    /// </summary>
    public void SetValue(string text)
    {
        string[] parts = text.Split(',');
        if (int.TryParse(parts[0], CultureInfo.InvariantCulture, out int least))
            MinPower = least;
        if (int.TryParse(parts.ElementAtOrDefault(1), CultureInfo.InvariantCulture, out int max))
            MaxPower = max;
    }
}

/// <summary>An item that a chest can contain.</summary>
public sealed class BoxItemPrefab : IExcelConverter
{
    [SelectableProp("预设名")] public string PrefabName { get; set; } = "";

    /// <summary>From 0 to 1.</summary>
    [SelectableProp("概率")] public float Probability { get; set; }
    [SelectableProp("耐久")] public float Durable { get; set; } = 1;

    /// <summary>
    /// The invariant culture keeps the decimal point. With a decimal comma, 0.5 would become "0,5"
    /// and SetValue would split it into two parts.
    /// </summary>
    public string GetValue() => string.Create(CultureInfo.InvariantCulture, $"{PrefabName},{Probability},{Durable}");

    /// <summary>
    /// The name is always replaced, even by an empty one. On a new object, "chair,0.5" gives
    /// Probability 0.5 and leaves Durable at 1.
    /// </summary>
    public void SetValue(string text)
    {
        string[] parts = text.Split(',');
        PrefabName = parts[0];
        if (float.TryParse(parts.ElementAtOrDefault(1), CultureInfo.InvariantCulture, out float probability))
            Probability = probability;
        if (float.TryParse(parts.ElementAtOrDefault(2), CultureInfo.InvariantCulture, out float durable))
            Durable = durable;
    }
}
