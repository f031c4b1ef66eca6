using Tovrin;

namespace Game;

/// <summary>Events for changes of a unit's properties and dependencies, and for changes of buffs.</summary>
public sealed partial class GameApp
{
    /// <summary>The unit id with which listeners register for the changes of all units.</summary>
    internal const uint AllUnits = 0;

    [ForScripts]
    public enum BuffType
    {
        Add,
        Delete,
        Update,
    }

    /// <summary>Properties with listeners for all units.</summary>
    public HashSet<ValueType> propWhiteLst { get; set; } = [];

    /// <param name="objId">0 for all units.</param>
    public void AddOnePropChangeEventWithData(ValueType type, Action<GEvent> func, uint objId, object? listenerData = null)
    {
        if (objId == AllUnits)
            RefreshWhiteLst(type);
        AddEventPropListenerWithData((int)objId, (int)type, func, listenerData);
    }

    /// <summary>Adds the property to those with listeners for all units.</summary>
    public void RefreshWhiteLst(ValueType type) => propWhiteLst.Add(type);

    public void RemoveOnePropChangeEvent(ValueType type, Action<GEvent> func, uint objId) =>
        RemovePropEventListener((int)objId, (int)type, func);

    /// <summary>Only removes this very delegate, not others that call the same method.</summary>
    public void RemoveOnePropChangeEventStrict(ValueType type, Action<GEvent> func, uint objId) =>
        RemovePropEventListenerStrict((int)objId, (int)type, func);

    public void DispatchOnePropChangeEvent(uint objId, ValueType type, object? data)
    {
        DispatchPropEvent((int)objId, (int)type, data);
        if (propWhiteLst.Contains(type))
            DispatchPropEvent((int)AllUnits, (int)type, data);
    }

    public string MakeOnePropMsgKey(uint objId, ValueType type) => $"OneProMsg_{objId}_{type}";

    /// <summary>The event for changes of the units on which a unit depends, or which depend on it.</summary>
    public static string MakeOneRelyMsgKey(uint objId) => $"OneRelyMsg_{objId}";

    public void AddOneRelyChangeEventWithData(Action<GEvent> func, uint objId, object? listenerData = null) =>
        AddEventListenerWithData(MakeOneRelyMsgKey(objId), func, listenerData);

    public void RemoveOneRelyChangeEvent(Action<GEvent> func, uint objId) =>
        RemoveEventListener(MakeOneRelyMsgKey(objId), func);

    public void DispatchOneRelyChangeEvent(Server_Rely_Change ps) => DispatchEvent(MakeOneRelyMsgKey(ps.ObjId), ps);

    public string MakeBuffMsgKey(BuffType type, int buffTemplateId) => $"BuffMsg{type}_{buffTemplateId}";

    public void AddBuffChangeEvent(BuffType type, int buffTemplateId, Action<GEvent> func) =>
        AddEventListener(MakeBuffMsgKey(type, buffTemplateId), func);

    public void RemoveBuffChangeEvent(BuffType type, int buffTemplateId, Action<GEvent> func) =>
        RemoveEventListener(MakeBuffMsgKey(type, buffTemplateId), func);

    public void DispatchBuffChangeEvent(BuffType type, int buffTemplateId, buff_info info) =>
        DispatchEvent(MakeBuffMsgKey(type, buffTemplateId), info);
}
