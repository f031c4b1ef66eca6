using Engine;
using Tovrin;

namespace Game;

/// <summary>The properties of a unit that the server manages. Changes raise events.</summary>
[ForScripts]
public sealed class PropData : ObjectPoolItem<PropData>
{
    /// <summary>Only scripts can use this number.</summary>
    public const float Range = 5;

    /// <summary>The value of integers that the server has never sent.</summary>
    public const int Unset = int.MaxValue;

    /// <summary>For scripts: the tags of levels.</summary>
    public static readonly uint[] propLevelDic = [0, 10003, 10004, 10005, 10006, 10007, 10008, 10009];

    const int MaxGhostValue = 100_000_000;

    readonly int[] numbers = new int[(int)ValueType.PropMaxnumber];
    readonly string[] texts = new string[(int)ValueType.PropMaxnumber];
    Actor? ownerActor;

    public PropData() => poolRecycle();

    public uint ObjId { get; set; }

    public UnitData? OwnerUnitData { get; set; }

    /// <summary>The unit's current buffs by id.</summary>
    public Dictionary<int, StatusBuffItem> mBuffDic { get; } = [];

    /// <summary>The property whose change is being reported.</summary>
    public ValueType CurUsedValueType { get; set; }

    /// <summary>The reason for the server's change that is being applied, or 1 at other times.</summary>
    public int CurReason { get; set; }

    /// <summary>Whether a property was written since the end of the last frame.</summary>
    public bool BDirty { get; set; }

    /// <summary>In world units per second.</summary>
    public float Speed { get; set; }

    public float PosX => this[ValueType.PropPosX] * 0.01f;

    public float PosY => this[ValueType.PropPosY] * 0.01f;

    public float PosZ => this[ValueType.PropPosZ] * 0.01f;

    public float LightRange => this[ValueType.PropLightRadius] * 0.01f;

    public Actor? OwnerActor => ownerActor ??= GameApp.Instance.UnitManager.GetUnitByObjId(ObjId) as Actor;

    /// <summary>The current values of all integers that the server has sent.</summary>
    internal IEnumerable<Property_Info_int> Integers => numbers.Index().Where(static property => property.Item != Unset)
        .Select(static property => new Property_Info_int { Type = (ValueType)property.Index, Value = property.Item });

    public int this[ValueType type]
    {
        get => GetPropUint(type, 0);
        set => SetPropUint(type, value, bSendPropChangeMsg: true);
    }

    public int GetPropUint(ValueType type, int defaultValue)
    {
        int value = numbers[(int)type];
        return value == Unset ? defaultValue : value;
    }

    /// <returns>Whether an event was or will be raised.</returns>
    public bool SetPropUint(ValueType type, int value, bool bSendPropChangeMsg)
    {
        BDirty = true;
        int before = numbers[(int)type];
        numbers[(int)type] = value;

        // Each repeated lock takes effect again.
        if (value == before && type != ValueType.PropLock)
            return false;
        Report(PropMsgType.Int, type, bSendPropChangeMsg);
        return true;
    }

    public string GetPropString(ValueType type, string defaultValue) =>
        texts[(int)type] is { Length: > 0 } value ? value : defaultValue;

    /// <returns>Whether an event was or will be raised.</returns>
    public bool SetPropString(ValueType type, string value, bool bSendPropChangeMsg)
    {
        BDirty = true;
        if (value == texts[(int)type])
            return false;
        texts[(int)type] = value;
        Report(PropMsgType.String, type, bSendPropChangeMsg);
        return true;
    }

    /// <summary>Sets the ghost flag. Raises the event even if the value is the same.</summary>
    public void SetPropGhost(ValueType type, int value)
    {
        BDirty = true;
        numbers[(int)type] = value is > -MaxGhostValue and < MaxGhostValue ? value : Unset;
        Report(PropMsgType.Int, type, now: true);
    }

    /// <summary>Applies all properties that the server sent.</summary>
    /// <param name="bSendPropChangeMsg">Raise the events at once, instead of when the unit is complete.</param>
    public void SetData(Server_Prop? data, bool bSendPropChangeMsg)
    {
        if (data == null)
            return;
        if (!bSendPropChangeMsg)
            PropMsgBuffer.Instance.ClearBuffer();
        ObjId = data.ObjId;
        bool changed = false;
        foreach (var property in data.PropertyInt)
            changed |= IsKnown(property.Type) && SetPropUint(property.Type, property.Value, bSendPropChangeMsg);
        foreach (var property in data.PropertyString)
            changed |= IsKnown(property.Type) && SetPropString(property.Type, property.Value, bSendPropChangeMsg);
        if (changed)
            ReportPlayerChange(bSendPropChangeMsg);
    }

    public void InitBuffData(Common_Creature data)
    {
        mBuffDic.Clear();
        foreach (var buff in data.Buffs)
        {
            if (!mBuffDic.ContainsKey(buff.Statusguid))
            {
                OwnerUnitData?.StartEffect(buff.Statusid);
                OwnerUnitData?.ShowStack(buff);
                OwnerUnitData?.StartUIMsg(buff.Statusid, buff.Statusguid, buff.Lefetime, buff.Stack / 100f);
            }
            mBuffDic[buff.Statusguid] = buff.Clone();
        }
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        ObjId = 0;
        Array.Fill(numbers, Unset);
        Array.Fill(texts, "");
        mBuffDic.Clear();
        ownerActor = null;
        BDirty = true;
        CurUsedValueType = ValueType.PropInvalid;
        CurReason = 1;
    }

    /// <summary>Unknown properties are ignored, so that the others still count.</summary>
    bool IsKnown(ValueType type)
    {
        if (type is >= 0 and < ValueType.PropMaxnumber)
            return true;
        Log.Warning($"The server sent an unknown property of unit {ObjId}, which is ignored: {(int)type}");
        return false;
    }

    void Report(PropMsgType kind, ValueType type, bool now)
    {
        CurUsedValueType = type;
        if (now)
            GameApp.Instance.DispatchOnePropChangeEvent(ObjId, type, this);
        else
            PropMsgBuffer.Instance.BufferPropMsg(new PropMsgNode(kind, ObjId, type, this));
    }

    void ReportPlayerChange(bool now)
    {
        CurUsedValueType = ValueType.PropInvalid;
        if (ObjId == GameApp.Instance.UnitManager.UserObjId)
        {
            if (now)
                GameEvents.HeroPropChanged.Raise();
            else
                PropMsgBuffer.Instance.BufferPropMsg(new PropMsgNode(PropMsgType.Hero, 0, ValueType.PropInvalid, null));
        }
        CurReason = 1;
    }
}
