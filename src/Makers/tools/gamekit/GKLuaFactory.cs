namespace Game;

/// <summary>What tools need to write Lua tables.</summary>
public static class GKLuaFactory
{
    public static string GetTabIndexString(int index) => new('\t', Math.Max(0, index));

    /// <summary>Text as it may stand between quotes; without this it could end them and go on as code.</summary>
    public static string Escape(string text) => text
        .Replace("\\", "\\\\").Replace("\"", "\\\"").Replace("\n", "\\n").Replace("\r", "\\r").Replace("\0", "\\0");
}
