/*
 * Describes a map event as a list entry, with enums for its area and for the targets of its buff.
 */
namespace GKMap;

public enum AreaTypeE
{
    All = 0,
    Room = 1,
}

public enum BuffAimTypeE
{
    All = 1,
    Player = 2,
}

/// <summary>An event that affects a room or the whole map.</summary>
public sealed class SelectableEnviroment : Selectable
{
    [ExcelCheck("ID编号")] public int ID { get; set; }
    [ExcelCheck("环境名称")] public string Name { get; set; } = "";
    [ExcelCheck("事件类型")] public string Type { get; set; } = "";
    /// <summary>
    /// Without an initializer this starts at 0, which is All.
    /// </summary>
    [ExcelCheck("作用范围")] public AreaTypeE Area { get; set; }
    [ExcelCheck("环境类型")] public string eventType { get; set; } = "";
    [ExcelCheck("环境系数")] public int Coefficient { get; set; }
    /// <summary>
    /// Needs its initializer, because BuffAimTypeE has no member for 0, the value an unset enum
    /// would have.
    /// </summary>
    [ExcelCheck("作用目标")] public BuffAimTypeE buffaim { get; set; } = BuffAimTypeE.All;
    [ExcelCheck("对应Buff")] public int buffID { get; set; }
    [ExcelCheck("天气枚举")] public string weathertype { get; set; } = "";
    [ExcelCheck("概率")] public int rate { get; set; }
    [ExcelCheck("文字描述")] public string Text { get; set; } = "";
    [ExcelCheck("标签")] public List<string> tag { get; set; } = [];
}
