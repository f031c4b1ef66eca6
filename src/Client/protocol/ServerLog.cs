using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Files that the server leaves with the player, such as a log of what it saw go wrong.</summary>
[NotReplaceable]
public static class ServerLog
{
    /// <summary>Writes a file into the folder "ServerLog". It replaces one of the same name, once it is whole.</summary>
    /// <param name="name">A plain name; any other is refused.</param>
    /// <param name="packed">A zlib stream.</param>
    public static void Write(string name, ByteString packed)
    {
        if (name is "" or "." or ".." || name.AsSpan().IndexOfAny('/', '\\', '\0') >= 0 || Path.IsPathRooted(name))
        {
            Log.Error($"The server sent a file named \"{name}\"; only a plain name is taken");
            return;
        }
        try
        {
            SafeFile.Write(Path.Combine(Folders.Persistent, "ServerLog", name), Inflating.Whole(packed.ToByteArray()));
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            Log.Error($"The server's file \"{name}\" is not kept: {e.Message}");
        }
    }
}

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Send_Filedata(Server_Send_Filedata message) =>
        ServerLog.Write(message.Filename, message.Data);
}
