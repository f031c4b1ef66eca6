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

    public void Set(int number, Vector4 value) => At(number) = new Entry(number, value, null);

    public void Set(int number, float value) => Set(number, new Vector4(value, 0, 0, 0));

    public void Set(int number, Color value) => Set(number, value.ToVector());

    public void Set(int number, Texture? value) => At(number) = new Entry(number, default, value);

    public void Set(string name, Vector4 value) => Set(ShaderValue.Number(name), value);

    public void Set(string name, float value) => Set(ShaderValue.Number(name), value);

    public void Set(string name, Color value) => Set(ShaderValue.Number(name), value);

    public void Set(string name, Texture? value) => Set(ShaderValue.Number(name), value);

    /// <summary>Keywords are boolean shader values.</summary>
    public void SetKeyword(string name, bool on) => Set(name, on ? 1f : 0f);

    public bool TryGet(int number, out Vector4 value, out Texture? texture)
    {
        for (int i = 0; i < count; i++)
        {
            if (entries[i].Number == number)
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
            if (entry.Number < marked.Length && marked[entry.Number])
                return true;
        }
        return false;
    }

    public bool Has(string name) => TryGet(ShaderValue.Number(name), out _, out _);

    public Vector4 GetVector(string name) => TryGet(ShaderValue.Number(name), out var value, out _) ? value : default;

    public float GetFloat(string name) => GetVector(name).X;

    public Texture? GetTexture(string name) => TryGet(ShaderValue.Number(name), out _, out var texture) ? texture : null;

    public void Clear()
    {
        Array.Clear(entries, 0, count);
        count = 0;
    }

    /// <summary>Returns the entry for a value, and adds it if necessary.</summary>
    ref Entry At(int number)
    {
        for (int i = 0; i < count; i++)
        {
            if (entries[i].Number == number)
                return ref entries[i];
        }
        if (count == entries.Length)
            Array.Resize(ref entries, count * 2);
        return ref entries[count++];
    }

    readonly record struct Entry(int Number, Vector4 Value, Texture? Texture);
}

/// <summary>Assigns ids to the names of shader values, so that drawing doesn't compare strings.</summary>
public static class ShaderValue
{
    static readonly Dictionary<string, int> numbers = [];

    public static int Number(string name)
    {
        // Shaders can be created on any thread.
        lock (numbers)
        {
            if (!numbers.TryGetValue(name, out int number))
                numbers[name] = number = numbers.Count;
            return number;
        }
    }
}
