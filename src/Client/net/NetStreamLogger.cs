using System.Runtime.InteropServices;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>Counts messages by name, and the bytes sent to and received from each server.</summary>
/// <remarks>Bytes are also counted on other threads, hence the lock.</remarks>
[NotReplaceable]
public sealed class NetStreamLogger
{
    readonly Dictionary<string, NetLogNode> messages = [];
    readonly Dictionary<(string Ip, int Port), SocketValueNode> sockets = [];
    readonly Lock countLock = new();
    readonly double start = Clock.RealTime;

    /// <summary>Called with the id, name and body of each message.</summary>
    public Action<int, string, ByteString>? LogMsgMonitorCB { get; set; }

    /// <summary>Can add lines to the report.</summary>
    public Action<TextWriter>? ToFileCB { get; set; }

    // "Client" stands for what the client has sent, and "Server" for what it has received.
    public long AllBytes { get; private set; }

    public long ClientAllBytes { get; private set; }

    public long ServerAllBytes { get; private set; }

    public int ClientCount { get; private set; }

    public int ServerCount { get; private set; }

    /// <summary>All bytes sent, including headers and pings.</summary>
    public long ClientRawAllBytes { get; private set; }

    public long ServerRawAllBytes { get; private set; }

    public IReadOnlyDictionary<string, NetLogNode> Messages => messages;

    /// <param name="bytes">The length of the message with its envelope.</param>
    public void Log(int id, string name, int bytes, ReadOnlySpan<byte> body)
    {
        AllBytes += bytes;
        if (name.StartsWith("Client_", StringComparison.Ordinal))
        {
            ClientAllBytes += bytes;
            ClientCount++;
        }
        else if (name.StartsWith("Server_", StringComparison.Ordinal))
        {
            ServerAllBytes += bytes;
            ServerCount++;
        }
        ref var node = ref CollectionsMarshal.GetValueRefOrAddDefault(messages, name, out bool exists);
        node = new NetLogNode(
            exists ? node.ID : id, name, node.Count + 1, node.WholeBytes + bytes, Math.Max(node.MaxBytes, bytes));
        LogMsgMonitorCB?.Invoke(id, name, ByteString.CopyFrom(body));
    }

    public void LogRawClientLength(string ip, int port, int bytes)
    {
        lock (countLock)
        {
            ClientRawAllBytes += bytes;
            NodeOf(ip, port).ClientSize += bytes;
        }
    }

    public void LogRawServerLength(string ip, int port, int bytes)
    {
        lock (countLock)
        {
            ServerRawAllBytes += bytes;
            NodeOf(ip, port).ServerSize += bytes;
        }
    }

    public void ToFile(string filePath)
    {
        using var file = File.CreateText(filePath);
        lock (countLock)
            new NetStreamReport(this, Clock.RealTime - start, sockets).Write(file);
    }

    ref SocketValueNode NodeOf(string ip, int port) =>
        ref CollectionsMarshal.GetValueRefOrAddDefault(sockets, (ip, port), out _);
}

[NotReplaceable]
public readonly record struct NetLogNode(int ID, string MsgName, int Count, long WholeBytes, int MaxBytes);

[NotReplaceable]
public record struct SocketValueNode(long ClientSize, long ServerSize);
