using Engine.Ui;

namespace Game;

/// <summary>Lets scripts hear of events for as long as one of their windows lives.</summary>
[ForScripts]
public sealed class LuaEventHelper : Singleton<LuaEventHelper>
{
    readonly LuaCallbackDicUtil<long, GEventCallbackLua> propCallbackDic = new();
    readonly LuaCallbackDicUtil<string, GEventCallbackLua> callbackDic = new();
    readonly LuaCallbackDicUtil<uint, GEventCallbackLua> netCallDic = new();

    /// <summary>Hears when a property changes.</summary>
    /// <param name="key1">Whose property; 0 stands for everybody.</param>
    /// <param name="key2">Which property.</param>
    public void Add(int key1, int key2, Action<GEvent> callback, GComponent owner)
    {
        var record = propCallbackDic.AddOneCallback(owner, PropertyKey(key1, key2));
        record.key = (key1, key2);
        Append(record, callback);
        if (key1 == 0)
            GameApp.Instance.RefreshWhiteLst((ValueType)key2);
        GameApp.Instance.AddEventPropListenerWithData(key1, key2, callback, owner);
    }

    public void Remove(int key1, int key2, Action<GEvent> callback, GComponent owner)
    {
        if (Take(propCallbackDic, PropertyKey(key1, key2), callback, owner))
            GameApp.Instance.RemovePropEventListenerWithData(key1, key2, callback, owner);
    }

    public void AddProp(ValueType type, uint objId, Action<GEvent> callback, GComponent owner) =>
        Add((int)objId, (int)type, callback, owner);

    public void RemoveProp(ValueType type, uint objId, Action<GEvent> callback, GComponent owner) =>
        Remove((int)objId, (int)type, callback, owner);

    /// <summary>Hears an event of the game by its name.</summary>
    public void Add(string type, Action<GEvent> callback, GComponent owner)
    {
        var record = callbackDic.AddOneCallback(owner, type);
        record.name = type;
        Append(record, callback);
        GameApp.Instance.AddEventListenerWithData(type, callback, owner);
    }

    public void Remove(string type, Action<GEvent> callback, GComponent owner)
    {
        if (Take(callbackDic, type, callback, owner))
            GameApp.Instance.RemoveEventListenerWithData(type, callback, owner);
    }

    /// <summary>Hears a message of a server, after the game itself has reacted to it.</summary>
    public void AddNet(uint cmd, Action<GEvent> callback, GComponent owner)
    {
        var record = netCallDic.AddOneCallback(owner, cmd);
        record.net_cmd = cmd;
        Append(record, callback);
        GNetManager.Instance.AddNetMsgReceiverWithData(cmd, callback, owner);
    }

    public void RemoveNet(uint cmd, Action<GEvent> callback, GComponent owner)
    {
        if (Take(netCallDic, cmd, callback, owner))
            GNetManager.Instance.RemoveNetMsgReciverWithData(cmd, callback, owner);
    }

    /// <summary>Ends everything that was registered for a window.</summary>
    public void RemoveAll(GComponent owner)
    {
        End(propCallbackDic, owner, static (record, callback) => GameApp.Instance.RemovePropEventListenerWithData(
            record.key.Object, record.key.Property, callback, record.self));
        End(callbackDic, owner, static (record, callback) =>
            GameApp.Instance.RemoveEventListenerWithData(record.name!, callback, record.self));
        End(netCallDic, owner, static (record, callback) =>
            GNetManager.Instance.RemoveNetMsgReciverWithData(record.net_cmd, callback, record.self));
        LuaNetWorkManager.Instance.RemoveAllLuaNetMsgEvent(owner);
    }

    static long PropertyKey(int objId, int property) => (long)objId << 32 | (uint)property;

    /// <summary>Held once, however often it is registered.</summary>
    static void Append(GEventCallbackLua record, Action<GEvent> callback)
    {
        record.callback.Remove(callback);
        record.callback.Add(callback);
    }

    /// <returns>Whether there was anything registered under this key.</returns>
    static bool Take<K>(LuaCallbackDicUtil<K, GEventCallbackLua> registry, K key, Action<GEvent> callback, GComponent owner)
        where K : notnull
    {
        if (registry.GetOneCallback(owner, key) is not { } record)
            return false;
        record.callback.Remove(callback);
        if (record.callback.Count == 0)
            registry.RemoveOneCallback(owner, key);
        return true;
    }

    static void End<K>(
        LuaCallbackDicUtil<K, GEventCallbackLua> registry, GComponent owner, Action<GEventCallbackLua, Action<GEvent>> unregister)
        where K : notnull
    {
        foreach (var record in registry.GetAllCallback(owner) ?? [])
        {
            foreach (var callback in record.callback)
                unregister(record, callback);
        }
        registry.ClearCallback(owner);
    }
}
