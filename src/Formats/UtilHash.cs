namespace Game;

/// <summary>Hashes the names of animations, symbols and layers.</summary>
public static class UtilHash
{
    static readonly Dictionary<uint, string> names = [];

    /// <summary>Uses the sdbm algorithm. Ignores the case of the letters A to Z.</summary>
    public static uint Hash(string? name)
    {
        uint hash = 0;
        foreach (char letter in name ?? "")
            hash = hash * 65599 + (char.IsAsciiLetterUpper(letter) ? (uint)letter + 32 : letter);
        return hash;
    }

    public static uint AddCache(string name)
    {
        uint hash = Hash(name);
        AddCache(hash, name);
        return hash;
    }

    public static void AddCache(uint hash, string name) => names[hash] = name.ToLowerInvariant();

    /// <summary>Returns the name for a hash, or an empty string if <see cref="AddCache(string)"/> wasn't called for it.</summary>
    public static string GetString(uint hash) => names.GetValueOrDefault(hash, "");
}
