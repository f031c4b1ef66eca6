using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// A server, and a client that is connected to it without encryption and sequence numbers. The test writes every byte that the server
/// sends.
/// </summary>
sealed class RawServer : IDisposable
{
    const string Name = "Raw";

    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    long sent;

    public RawServer()
    {
        Headless.Start();
        listener.Start();
        GNetManager.Instance.AddConnect(Name, Connect);
        Connect.AddProtocol(Protocol);
        Connect.AddEventListener(IConnect.EVENT_NET_CONNECT_RECEIVE_PONG, _ => Pongs++);
        Connect.AddEventListener(IConnect.EVENT_NET_CONNECT_ERROR, _ => Errors++);
        Connect.IP = "localhost";
        Connect.Port = ((IPEndPoint)listener.LocalEndpoint).Port;
        Assert.True(Connect.ConnectAsync());
        Socket = listener.AcceptSocket();
        Socket.NoDelay = true;
        Headless.Until(() => Connect.Connected);
    }

    public GTCPConnect Connect { get; } = new(sendLength: 30000);

    public TimeProtocol Protocol { get; } = new();

    public Socket Socket { get; }

    public int Pongs { get; private set; }

    public int Errors { get; private set; }

    /// <summary>A data frame, with any of the four optional words after its header.</summary>
    /// <param name="announced">The bits in the header that announce the optional words.</param>
    public static byte[] Frame(long time, uint announced = 0)
    {
        var message = new Server_Time_Delay { Timestamp = time };
        return Frame((uint)ServerMessageID.ServerTimeDelay, message.ToByteArray(), announced);
    }

    public static byte[] Frame(uint id, byte[] body, uint announced = 0)
    {
        var envelope = new MsgHead { Proto = "unused", Id = id, Data = ByteString.CopyFrom(body) }.ToByteArray();
        return [.. Word(announced | (uint)envelope.Length), .. new byte[4 * uint.PopCount(announced)], .. envelope];
    }

    public static byte[] Word(uint word)
    {
        var bytes = new byte[4];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, word);
        return bytes;
    }

    /// <summary>Waits until the client has read the bytes.</summary>
    public void Send(params byte[] bytes)
    {
        Socket.Send(bytes);
        sent += bytes.Length;
        Headless.Until(() => Singleton<NetStreamLogger>.Instance.ServerRawAllBytes == sent);
    }

    /// <summary>The next frame from the client, in hexadecimal.</summary>
    public string Receive()
    {
        var bytes = new byte[100];
        return Convert.ToHexStringLower(bytes.AsSpan(0, Socket.Receive(bytes)));
    }

    public void Dispose()
    {
        Socket.Dispose();
        listener.Dispose();
    }
}
