/*
 * Registers its handler before it starts, then answers each ClientTimeDelay with the same
 * timestamp, so that tests can match responses to requests and count them.
 */
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A server that returns the time it receives.</summary>
sealed class EchoServer : MessageServer
{
    public EchoServer()
    {
        On(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser, (peer, message) =>
        {
            Received++;
            peer.Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = message.Timestamp });
        });
        Start();
    }

    public int Received { get; private set; }
}
