namespace Engine.Scripting;

/// <summary>A Lua table that C# reads and writes. Metatables apply, as they do in scripts.</summary>
public sealed class LuaTable : LuaReference
{
    internal LuaTable(LuaEnv environment, int id, nint identity) : base(environment, id, identity)
    {
    }

    public object? this[object key]
    {
        get => Get<object>(key);
        set => Environment.Helpers.Set.Call<object>(this, key, value);
    }

    /// <summary>The value at a key; an absent one is null where T allows that and an error otherwise.</summary>
    public T? Get<T>(object key) => Environment.Helpers.Get.Call<T>(this, key);

    /// <summary>Reads a value if there is one that can be had as a T.</summary>
    public bool TryGet<T>(object key, out T? value) => Environment.TryCall(Environment.Helpers.Get, this, key, out value);

    /// <summary>All that is in it, in no order, which must not get new keys meanwhile.</summary>
    public IEnumerable<KeyValuePair<object, object?>> Pairs()
    {
        object? last = null;
        while (Environment.Helpers.Next.Call(this, last) is [{ } key, var value])
            yield return KeyValuePair.Create(last = key, value);
    }

    /// <summary>The value at a dotted path such as "Net.OnAck"; null when any step of it is absent.</summary>
    public T? GetAt<T>(string path) where T : class
    {
        var (table, name) = Owner(path);
        return table?.Get<T>(name);
    }

    /// <summary>Sets the value at a dotted path, whose tables must exist.</summary>
    public void SetAt(string path, object? value)
    {
        var (table, name) = Owner(path);
        (table ?? throw new KeyNotFoundException($"there is no table for '{path}'"))[name] = value;
    }

    public void SetMetatable(LuaTable? metatable) => Environment.Helpers.SetMetatable.Call<object>(this, metatable);

    (LuaTable? Table, string Name) Owner(string path)
    {
        string[] names = path.Split('.');
        LuaTable? table = this;
        foreach (string name in names.AsSpan(..^1))
        {
            table = table.TryGet(name, out LuaTable? next) ? next : null;
            if (table == null)
                break;
        }
        return (table, names[^1]);
    }
}
