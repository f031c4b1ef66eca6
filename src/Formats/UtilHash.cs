namespace Game;

/// <summary>The number by which animations, symbols and layers are compared instead of by their names.</summary>
public static class UtilHash
{
    static readonly Dictionary<uint, string> names = [];

    /// <summary>Capital letters from A to Z count as small ones.</summary>
    public static uint Hash(string? name)
    {
        uint hash = 0;
        foreach (char letter in name ?? "")
            hash = hash * 65599 + (char.IsAsciiLetterUpper(letter) ? (uint)letter + 32 : letter);
        return hash;
    }

    /// <summary>Remembers the name, so that <see cref="GetString"/> finds it.</summary>
    public static uint AddCache(string name)
    {
        uint hash = Hash(name);
        AddCache(hash, name);
        return hash;
    }

    public static void AddCache(uint hash, string name) => names[hash] = name.ToLowerInvariant();

    /// <summary>Empty for a hash that no file has named.</summary>
    public static string GetString(uint hash) => names.GetValueOrDefault(hash, "");
}
