namespace Engine.Scripting;

/// <summary>A Lua table that C# reads and writes. Metatables work as in scripts.</summary>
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

    /// <summary>Returns null for a missing value, or throws if T can't be null.</summary>
    public T? Get<T>(object key) => Environment.Helpers.Get.Call<T>(this, key);

    /// <summary>Returns false if the value is missing or can't be converted to T.</summary>
    public bool TryGet<T>(object key, out T? value) => Environment.TryCall(Environment.Helpers.Get, this, key, out value);

    /// <summary>All keys and values, in no particular order. Don't add keys while iterating.</summary>
    public IEnumerable<KeyValuePair<object, object?>> Pairs()
    {
        object? last = null;
        while (Environment.Helpers.Next.Call(this, last) is [{ } key, var value])
            yield return KeyValuePair.Create(last = key, value);
    }

    /// <summary>Reads the value at a path such as "Net.OnAck". Null if any part of the path is missing.</summary>
    public T? GetAt<T>(string path) where T : class
    {
        var (table, name) = Owner(path);
        return table?.Get<T>(name);
    }

    /// <summary>Sets the value at a path such as "Net.OnAck". The tables on the path must exist.</summary>
    public void SetAt(string path, object? value)
    {
        var (table, name) = Owner(path);
        (table ?? throw new KeyNotFoundException($"there is no table for '{path}'"))[name] = value;
    }

    public void SetMetatable(LuaTable? metatable) => Environment.Helpers.SetMetatable.Call<object>(this, metatable);

    /// <summary>Returns the table that contains the value at a path, and the name of the value in it.</summary>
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
