using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Saves files from the server, such as error logs.</summary>
[NotReplaceable]
public static class ServerLog
{
    /// <summary>Saves a file in the folder "ServerLog". An existing file is only replaced if the new content is complete.</summary>
    /// <param name="name">Must not contain a path.</param>
    /// <param name="packed">Compressed with zlib.</param>
    public static void Write(string name, ByteString packed)
    {
        if (name is "" or "." or ".." || name.AsSpan().IndexOfAny('/', '\\', '\0') >= 0 || Path.IsPathRooted(name))
        {
            Log.Error($"The server sent a file named \"{name}\"; only names without a path are accepted");
            return;
        }
        try
        {
            SafeFile.Write(Path.Combine(Folders.Persistent, "ServerLog", name), Decompression.ReadWhole(packed.ToByteArray()));
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            Log.Error($"The server's file \"{name}\" can't be saved: {e.Message}");
        }
    }
}

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Send_Filedata(Server_Send_Filedata message) =>
        ServerLog.Write(message.Filename, message.Data);
}
