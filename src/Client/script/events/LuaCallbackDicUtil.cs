using System.Runtime.InteropServices;
using Engine.Ui;

namespace Game;

/// <summary>Stores callbacks by window, so that they can be removed together with it.</summary>
public sealed class LuaCallbackDicUtil<K, V> where K : notnull where V : LuaEventBase<V>, new()
{
    readonly Dictionary<GComponent, Dictionary<K, V>> callbackDic = [];
    readonly List<KeyValuePair<GComponent, Dictionary<K, V>>> tempList = [];
    readonly List<KeyValuePair<K, V>> subTempList = [];

    /// <summary>Returns the item for a window and key, and creates it if necessary.</summary>
    public V AddOneCallback(GComponent owner, K key)
    {
        if (!callbackDic.TryGetValue(owner, out var records))
            callbackDic.Add(owner, records = []);
        ref var record = ref CollectionsMarshal.GetValueRefOrAddDefault(records, key, out _);
        record ??= ObjectPool<V>.New();
        record.self = owner;
        return record;
    }

    public void RemoveOneCallback(GComponent owner, K key)
    {
        if (!callbackDic.TryGetValue(owner, out var records) || !records.Remove(key, out var record))
            return;
        ObjectPool<V>.Delete(record);
        if (records.Count == 0)
            callbackDic.Remove(owner);
    }

    /// <param name="owner">If null, the callbacks of all windows are removed.</param>
    public void ClearCallback(GComponent? owner = null)
    {
        if (owner == null)
        {
            foreach (var all in callbackDic.Values)
                Recycle(all);
            callbackDic.Clear();
        }
        else if (callbackDic.Remove(owner, out var records))
        {
            Recycle(records);
        }
    }

    public V? GetOneCallback(GComponent owner, K key) => callbackDic.GetValueOrDefault(owner)?.GetValueOrDefault(key);

    /// <summary>Returns null if the window has none.</summary>
    public V[]? GetAllCallback(GComponent owner) => callbackDic.TryGetValue(owner, out var records) ? [.. records.Values] : null;

    /// <summary>Iterates over a copy, so that callbacks can add and remove items.</summary>
    public void Foreach(Action<GComponent, K, V, float> callback, float dt)
    {
        tempList.AddRange(callbackDic);
        foreach (var (owner, records) in tempList)
        {
            subTempList.AddRange(records);
            foreach (var (key, record) in subTempList)
                callback(owner, key, record, dt);
            subTempList.Clear();
        }
        tempList.Clear();
    }

    static void Recycle(Dictionary<K, V> records)
    {
        foreach (var record in records.Values)
            ObjectPool<V>.Delete(record);
    }
}
