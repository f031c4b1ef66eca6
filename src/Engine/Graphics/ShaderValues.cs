using System.Numerics;

namespace Engine.Graphics;

/// <summary>
/// Named values for shaders: numbers, colours, textures and keywords. Elements of arrays have separate names such as
/// "_Corners[1]".
/// </summary>
[ForScripts]
public sealed class ShaderValues
{
    Entry[] entries = new Entry[4];
    int count;

    public void Set(int id, Vector4 value) => At(id) = new Entry(id, value, null);

    public void Set(int id, float value) => Set(id, new Vector4(value, 0, 0, 0));

    public void Set(int id, Color value) => Set(id, value.ToVector());

    public void Set(int id, Texture? value) => At(id) = new Entry(id, default, value);

    public void Set(string name, Vector4 value) => Set(ShaderValue.Id(name), value);

    public void Set(string name, float value) => Set(ShaderValue.Id(name), value);

    public void Set(string name, Color value) => Set(ShaderValue.Id(name), value);

    public void Set(string name, Texture? value) => Set(ShaderValue.Id(name), value);

    /// <summary>Keywords are boolean shader values.</summary>
    public void SetKeyword(string name, bool on) => Set(name, on ? 1f : 0f);

    public bool TryGet(int id, out Vector4 value, out Texture? texture)
    {
        for (int i = 0; i < count; i++)
        {
            if (entries[i].Id == id)
            {
                (value, texture) = (entries[i].Value, entries[i].Texture);
                return true;
            }
        }
        (value, texture) = (default, null);
        return false;
    }

    /// <param name="marked">For each id, whether to look for its value.</param>
    internal bool HasAny(ReadOnlySpan<bool> marked)
    {
        foreach (ref readonly var entry in entries.AsSpan(0, count))
        {
            if (entry.Id < marked.Length && marked[entry.Id])
                return true;
        }
        return false;
    }

    public bool Has(string name) => TryGet(ShaderValue.Id(name), out _, out _);

    public Vector4 GetVector(string name) => TryGet(ShaderValue.Id(name), out var value, out _) ? value : default;

    public float GetFloat(string name) => GetVector(name).X;

    public Texture? GetTexture(string name) => TryGet(ShaderValue.Id(name), out _, out var texture) ? texture : null;

    public void Clear()
    {
        Array.Clear(entries, 0, count);
        count = 0;
    }

    /// <summary>Returns the entry for a value, and adds it if necessary.</summary>
    ref Entry At(int id)
    {
        for (int i = 0; i < count; i++)
        {
            if (entries[i].Id == id)
                return ref entries[i];
        }
        if (count == entries.Length)
            Array.Resize(ref entries, count * 2);
        return ref entries[count++];
    }

    readonly record struct Entry(int Id, Vector4 Value, Texture? Texture);
}

/// <summary>Assigns ids to the names of shader values, so that drawing doesn't compare strings.</summary>
public static class ShaderValue
{
    static readonly Dictionary<string, int> ids = [];

    public static int Id(string name)
    {
        // Shaders can be created on any thread.
        lock (ids)
        {
            if (!ids.TryGetValue(name, out int id))
                ids[name] = id = ids.Count;
            return id;
        }
    }
}
