using System.Runtime.InteropServices;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>Counts what the connections carry: each message by name, and the bytes to and from each server.</summary>
/// <remarks>Messages are counted on the main thread; bytes also where the sockets work, hence the lock.</remarks>
[NotReplaceable]
public sealed class NetStreamLogger
{
    readonly Dictionary<string, NetLogNode> messages = [];
    readonly Dictionary<(string Ip, int Port), SocketValueNode> sockets = [];
    readonly Lock counting = new();
    readonly double start = Clock.RealTime;

    /// <summary>Called with the id, the name and the body of each message, if anybody wants to see them.</summary>
    public Action<int, string, ByteString>? LogMsgMonitorCB { get; set; }

    /// <summary>Adds lines of its own to the report.</summary>
    public Action<TextWriter>? ToFileCB { get; set; }

    public long AllBytes { get; private set; }

    public long ClientAllBytes { get; private set; }

    public long ServerAllBytes { get; private set; }

    public int ClientCount { get; private set; }

    public int ServerCount { get; private set; }

    /// <summary>What really went out, with headers and pings.</summary>
    public long ClientRawAllBytes { get; private set; }

    public long ServerRawAllBytes { get; private set; }

    public IReadOnlyDictionary<string, NetLogNode> Messages => messages;

    /// <summary>Counts one message.</summary>
    /// <param name="bytes">The length of its envelope.</param>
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
        ref var node = ref CollectionsMarshal.GetValueRefOrAddDefault(messages, name, out bool known);
        node = new NetLogNode(
            known ? node.ID : id, name, node.Count + 1, node.WholeBytes + bytes, Math.Max(node.MaxBytes, bytes));
        LogMsgMonitorCB?.Invoke(id, name, ByteString.CopyFrom(body));
    }

    /// <summary>Bytes handed to a socket.</summary>
    public void LogRawClientLength(string ip, int port, int bytes)
    {
        lock (counting)
        {
            ClientRawAllBytes += bytes;
            NodeOf(ip, port).ClientSize += bytes;
        }
    }

    /// <summary>Bytes received from a socket.</summary>
    public void LogRawServerLength(string ip, int port, int bytes)
    {
        lock (counting)
        {
            ServerRawAllBytes += bytes;
            NodeOf(ip, port).ServerSize += bytes;
        }
    }

    /// <summary>Writes a report of everything.</summary>
    public void ToFile(string filePath)
    {
        using var file = File.CreateText(filePath);
        lock (counting)
            new NetStreamReport(this, Clock.RealTime - start, sockets).Write(file);
    }

    ref SocketValueNode NodeOf(string ip, int port) =>
        ref CollectionsMarshal.GetValueRefOrAddDefault(sockets, (ip, port), out _);
}

/// <summary>What was counted under one message name.</summary>
[NotReplaceable]
public readonly record struct NetLogNode(int ID, string MsgName, int Count, long WholeBytes, int MaxBytes);

/// <summary>Bytes to and from one server.</summary>
[NotReplaceable]
public record struct SocketValueNode(long ClientSize, long ServerSize);
