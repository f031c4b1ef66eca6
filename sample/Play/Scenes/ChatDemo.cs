using System.Net;
using System.Net.Sockets;
using Game;
using Servers;

namespace Play.Scenes;

/// <summary>
/// The client of the chat service, driven by hand. The first one that is open has the service, and all others on this machine join
/// it.
/// </summary>
public sealed class ChatDemo : ServiceScene<ChatClientDemo>
{
    protected override void StartServices(string folder)
    {
        try
        {
            Keep(new TestChatServer(Keep(new Database(folder)))).Start(TestChatServer.UsualPort);
            Keep(new TextServer(TextServer.UsualPort));
        }
        catch (Exception e) when (e is HttpListenerException or SocketException)
        {
            Console.WriteLine("A chat service is already running");
        }
    }
}
