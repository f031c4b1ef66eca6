using Engine;
using Tovrin;

namespace Game;

/// <summary>The properties that the server keeps of one unit. Whoever cares for one hears of its changes.</summary>
[ForScripts]
public sealed class PropData : ObjectPoolItem<PropData>
{
    public const float Range = 5;

    /// <summary>What an integer that the server never sent is.</summary>
    public const int Unset = int.MaxValue;

    /// <summary>Scripts name the levels of some things by these.</summary>
    public static readonly uint[] propLevelDic = [0, 10003, 10004, 10005, 10006, 10007, 10008, 10009];

    const int MostGhost = 100_000_000;

    readonly int[] numbers = new int[(int)ValueType.PropMaxnumber];
    readonly string[] texts = new string[(int)ValueType.PropMaxnumber];
    Actor? ownerActor;

    public PropData() => poolRecycle();

    public uint ObjId { get; set; }

    public UnitData? OwnerUnitData { get; set; }

    /// <summary>What lies on the unit now, by instance; the records are its own.</summary>
    public Dictionary<int, StatusBuffItem> mBuffDic { get; } = [];

    /// <summary>The property that a listener is told of.</summary>
    public ValueType CurUsedValueType { get; set; }

    /// <summary>Why the server changes what it changes now; 1 at rest.</summary>
    public int CurReason { get; set; }

    /// <summary>Written to since the end of the last frame.</summary>
    public bool BDirty { get; set; }

    /// <summary>Units of the world a second.</summary>
    public float Speed { get; set; }

    public float PosX => this[ValueType.PropPosX] * 0.01f;

    public float PosY => this[ValueType.PropPosY] * 0.01f;

    public float PosZ => this[ValueType.PropPosZ] * 0.01f;

    public float LightRange => this[ValueType.PropLightRadius] * 0.01f;

    public Actor? OwnerActor => ownerActor ??= GameApp.Instance.UnitManager.GetUnitByObjId(ObjId) as Actor;

    /// <summary>Those that the server has sent, as they are now.</summary>
    internal IEnumerable<Property_Info_int> Integers => numbers.Index().Where(static known => known.Item != Unset)
        .Select(static known => new Property_Info_int { Type = (ValueType)known.Index, Value = known.Item });

    public int this[ValueType type]
    {
        get => GetPropUint(type, 0);
        set => SetPropUint(type, value, true);
    }

    public int GetPropUint(ValueType type, int defaultValue)
    {
        int value = numbers[(int)type];
        return value == Unset ? defaultValue : value;
    }

    /// <returns>Whether anybody was or will be told.</returns>
    public bool SetPropUint(ValueType type, int value, bool bSendPropChangeMsg)
    {
        BDirty = true;
        int before = numbers[(int)type];
        numbers[(int)type] = value;

        // A lock is repeated to take hold again.
        if (value == before && type != ValueType.PropLock)
            return false;
        Tell(PropMsgType.Int, type, bSendPropChangeMsg);
        return true;
    }

    public string GetPropString(ValueType type, string defaultValue) =>
        texts[(int)type] is { Length: > 0 } value ? value : defaultValue;

    /// <returns>Whether anybody was or will be told.</returns>
    public bool SetPropString(ValueType type, string value, bool bSendPropChangeMsg)
    {
        BDirty = true;
        if (value == texts[(int)type])
            return false;
        texts[(int)type] = value;
        Tell(PropMsgType.String, type, bSendPropChangeMsg);
        return true;
    }

    /// <summary>Tells everybody, changed or not.</summary>
    public void SetPropGhost(ValueType type, int value)
    {
        BDirty = true;
        numbers[(int)type] = value is > -MostGhost and < MostGhost ? value : Unset;
        Tell(PropMsgType.Int, type, now: true);
    }

    /// <summary>Takes over all that the server sent.</summary>
    /// <param name="bSendPropChangeMsg">Tell at once, instead of when the unit is complete.</param>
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
            TellPlayer(bSendPropChangeMsg);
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

    /// <summary>One unknown property doesn't spoil the others.</summary>
    bool IsKnown(ValueType type)
    {
        if (type is >= 0 and < ValueType.PropMaxnumber)
            return true;
        Log.Warning($"Unit {ObjId} has no property {(int)type}; what was sent for it is ignored");
        return false;
    }

    void Tell(PropMsgType kind, ValueType type, bool now)
    {
        CurUsedValueType = type;
        if (now)
            GameApp.Instance.DispatchOnePropChangeEvent(ObjId, type, this);
        else
            PropMsgBuffer.Instance.BufferPropMsg(new PropMsgNode(kind, ObjId, type, this));
    }

    void TellPlayer(bool now)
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
