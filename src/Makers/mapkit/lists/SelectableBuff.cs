namespace GKMap;

public enum DurationTypeE
{
    Time = 1,
    Count = 2,
}

/// <summary>A temporary effect on a unit, limited by time or by the number of uses.</summary>
public sealed class SelectableBuff : Selectable
{
    [ExcelCheck("唯一编号")] public int ID { get; set; }
    [ExcelCheck("BUFF名称")] public string BuffName { get; set; } = "";
    [ExcelCheck("BUFF类型")] public int BuffType { get; set; }
    [ExcelCheck("BUFF替换规则")] public int ReplaceType { get; set; }
    [ExcelCheck("BUFF优先级")] public int Priority { get; set; }
    [ExcelCheck("最大叠加")] public int BuffStack { get; set; }
    [ExcelCheck("DEBUFF的抵抗命中类型")] public int hitratetype { get; set; }
    [ExcelCheck("Buff效果（集合）")] public List<EffectData> Effect { get; set; } = [];
    [ExcelCheck("生效方式")] public DurationTypeE DurationWay { get; set; } = DurationTypeE.Time;

    /// <summary>In milliseconds.</summary>
    [ExcelCheck("持续时间(毫秒)")] public int Duration { get; set; }
    [ExcelCheck("生效间隔")] public int Interval { get; set; }
    [ExcelCheck("生效次数")] public int DurationCount { get; set; }

    /// <summary>Whether the buff stays when the player reconnects.</summary>
    [ExcelCheck("断线重连")] public bool OfflineKeep { get; set; }
    [ExcelCheck("Buff表现位置")] public List<int> BUFFposition { get; set; } = [];
    [ExcelCheck("buff名称textID")] public int textID_title { get; set; }
    [ExcelCheck("buff详细描述textID")] public int textID_detail { get; set; }

    /// <summary>The position among the buffs that are shown.</summary>
    [ExcelCheck("显示优先级")] public int EffectPriority { get; set; }

    /// <summary>Whether the UI shows the duration.</summary>
    [ExcelCheck("是否在UI显示持续时间")] public bool DurationonOff { get; set; }
    [ExcelCheck("buff图标")] public string BUFFicon { get; set; } = "";

    /// <summary>1 for a helpful buff, 2 for a harmful one.</summary>
    [ExcelCheck("增减益表现")] public int Gainorloss { get; set; }
    [ExcelCheck("模型身上的buff特效")] public int avatarbuff { get; set; }
    [ExcelCheck("模型头顶的buff特效")] public int avatarbufftop { get; set; }
    [ExcelCheck("模型脚下的buff特效")] public int avatarbuffdown { get; set; }
    [ExcelCheck("UI界面的buff效果")] public int Uibuff { get; set; }
    [ExcelCheck("不需要显示")] public bool CantShow { get; set; }
}

/// <summary>An attribute that a buff changes.</summary>
public sealed class EffectData : IExcelConverter
{
    [SelectableProp("属性ID")] public string EffectAttribute { get; set; } = "";
    [SelectableProp("属性类型")] public string EffectType { get; set; } = "";
    [SelectableProp("属性值")] public string EffectValue { get; set; } = "";

    public string GetValue() => $"{EffectAttribute},{EffectType},{EffectValue}";

    public void SetValue(string text)
    {
        if (text.Split(',') is [var attribute, var type, var value])
            (EffectAttribute, EffectType, EffectValue) = (attribute, type, value);
    }
}
