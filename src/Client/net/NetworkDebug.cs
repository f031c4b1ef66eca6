using Engine;

namespace Game;

/// <summary>Writes bytes to the log, for scripts that examine messages.</summary>
[ForScripts]
[NotReplaceable]
public static class NetworkDebug
{
    public static void WriteByteArray(byte[] bytes, int pos, int len) =>
        Log.Info(string.Concat(bytes.Skip(pos).Take(len).Select(static value => $"{value:X2} ")));

    /// <summary>Does nothing; scripts may call it.</summary>
    public static void Close() { }
}
