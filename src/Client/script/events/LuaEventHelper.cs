/*
 * Registers callbacks of script windows with GameApp, for property changes and named events, or
 * with GNetManager, for messages, and keeps its own records of them by window and key. An add
 * method first stores the callback in the registry for its kind of event, then registers it; a
 * remove method unregisters only if RemoveCallback finds a record. RemoveAll relies on these
 * records to undo a window's registrations, so it does not find a listener that was registered
 * directly with GameApp or GNetManager.
 */
using Engine.Ui;

namespace Game;

/// <summary>Lets windows of scripts listen to events. When a window closes, its listeners are removed.</summary>
[ForScripts]
public sealed class LuaEventHelper : Singleton<LuaEventHelper>
{
    readonly LuaCallbackDicUtil<long, GEventCallbackLua> propCallbackDic = new();
    readonly LuaCallbackDicUtil<string, GEventCallbackLua> callbackDic = new();
    readonly LuaCallbackDicUtil<uint, GEventCallbackLua> netCallDic = new();

    /// <summary>Listens to changes of a property.</summary>
    /// <param name="key1">The id of the unit, or 0 for all units.</param>
    /// <param name="key2">The property.</param>
    public void Add(int key1, int key2, Action<GEvent> callback, GComponent owner)
    {
        var record = propCallbackDic.AddOneCallback(owner, PropertyKey(key1, key2));
        // Keeps both ids, so that RemoveAll can unregister without taking the packed key apart.
        record.key = (key1, key2);
        Append(record, callback);
        if (key1 == 0)
            GameApp.Instance.RefreshWhiteLst((ValueType)key2);
        GameApp.Instance.AddEventPropListenerWithData(key1, key2, callback, owner);
    }

    public void Remove(int key1, int key2, Action<GEvent> callback, GComponent owner)
    {
        if (RemoveCallback(propCallbackDic, PropertyKey(key1, key2), callback, owner))
            GameApp.Instance.RemovePropEventListenerWithData(key1, key2, callback, owner);
    }

    public void AddProp(ValueType type, uint objId, Action<GEvent> callback, GComponent owner) =>
        Add((int)objId, (int)type, callback, owner);

    public void RemoveProp(ValueType type, uint objId, Action<GEvent> callback, GComponent owner) =>
        Remove((int)objId, (int)type, callback, owner);

    /// <summary>Listens to a global event.</summary>
    public void Add(string type, Action<GEvent> callback, GComponent owner)
    {
        var record = callbackDic.AddOneCallback(owner, type);
        record.name = type;
        Append(record, callback);
        GameApp.Instance.AddEventListenerWithData(type, callback, owner);
    }

    public void Remove(string type, Action<GEvent> callback, GComponent owner)
    {
        if (RemoveCallback(callbackDic, type, callback, owner))
            GameApp.Instance.RemoveEventListenerWithData(type, callback, owner);
    }

    /// <summary>Listens to a message from a server. The game reacts to it first.</summary>
    public void AddNet(uint cmd, Action<GEvent> callback, GComponent owner)
    {
        var record = netCallDic.AddOneCallback(owner, cmd);
        record.net_cmd = cmd;
        Append(record, callback);
        GNetManager.Instance.AddNetMsgReceiverWithData(cmd, callback, owner);
    }

    public void RemoveNet(uint cmd, Action<GEvent> callback, GComponent owner)
    {
        if (RemoveCallback(netCallDic, cmd, callback, owner))
            GNetManager.Instance.RemoveNetMsgReciverWithData(cmd, callback, owner);
    }

    /// <summary>Removes all listeners of a window.</summary>
    public void RemoveAll(GComponent owner)
    {
        // The lambdas capture nothing: the record holds the same ids and window that were used to
        // register.
        UnregisterAll(propCallbackDic, owner, static (record, callback) => GameApp.Instance.RemovePropEventListenerWithData(
            record.key.Object, record.key.Property, callback, record.self));
        UnregisterAll(callbackDic, owner, static (record, callback) =>
            GameApp.Instance.RemoveEventListenerWithData(record.name!, callback, record.self));
        UnregisterAll(netCallDic, owner, static (record, callback) =>
            GNetManager.Instance.RemoveNetMsgReciverWithData(record.net_cmd, callback, record.self));
        // Also tells the scripts to drop their own message listeners for this window; has no
        // effect while they provide no function for it.
        LuaNetWorkManager.Instance.RemoveAllLuaNetMsgEvent(owner);
    }

    /// <summary>
    /// The object id fills the upper 32 bits and the property the lower ones: ids 1 and 2 give
    /// 4294967298. The cast to uint keeps a negative property from setting all the upper bits.
    /// </summary>
    static long PropertyKey(int objId, int property) => (long)objId << 32 | (uint)property;

    /// <summary>Adds a callback only once, even if it is registered repeatedly.</summary>
    static void Append(GEventCallbackLua record, Action<GEvent> callback)
    {
        // Removing an equal callback first also moves it to the end: adding A, B, A leaves B, A.
        record.callback.Remove(callback);
        record.callback.Add(callback);
    }

    /// <returns>Whether there were callbacks for this key.</returns>
    static bool RemoveCallback<K>(LuaCallbackDicUtil<K, GEventCallbackLua> registry, K key, Action<GEvent> callback, GComponent owner)
        where K : notnull
    {
        if (registry.GetOneCallback(owner, key) is not { } record)
            return false;
        record.callback.Remove(callback);
        // An empty record goes back to the pool for reuse, so it must not be touched after this.
        if (record.callback.Count == 0)
            registry.RemoveOneCallback(owner, key);
        // True even if this callback was not in the list, so the caller still unregisters it.
        return true;
    }

    static void UnregisterAll<K>(
        LuaCallbackDicUtil<K, GEventCallbackLua> registry, GComponent owner, Action<GEventCallbackLua, Action<GEvent>> unregister)
        where K : notnull
    {
        foreach (var record in registry.GetAllCallback(owner) ?? [])
        {
            foreach (var callback in record.callback)
                unregister(record, callback);
        }
        // Must come last, because recycling clears the callbacks, ids and window that the loop
        // above reads from the records.
        registry.ClearCallback(owner);
    }
}
