namespace Game;

/// <summary>Helpers for writing Lua tables.</summary>
public static class GKLuaFactory
{
    public static string GetTabIndexString(int index) => new('\t', Math.Max(0, index));

    /// <summary>Escapes text between quotes. Otherwise, it could end the string and continue as code.</summary>
    public static string Escape(string text) => text
        .Replace("\\", "\\\\").Replace("\"", "\\\"").Replace("\n", "\\n").Replace("\r", "\\r").Replace("\0", "\\0");
}
