using System.Net;
using System.Net.Sockets;
using Game;
using Servers;

namespace Play.Scenes;

/// <summary>
/// The client of the chat service, controlled by hand. The first scene that is open runs the service, and all others on this
/// computer join it.
/// </summary>
public sealed class ChatDemo : ServiceScene<ChatClientDemo>
{
    protected override void StartServices(string folder)
    {
        try
        {
            var database = DisposeOnClose(new Database(folder));
            DisposeOnClose(new TestChatServer(database)).Start(TestChatServer.UsualPort);
            DisposeOnClose(new TextServer(TextServer.UsualPort));
        }
        catch (Exception e) when (e is HttpListenerException or SocketException)
        {
            Console.WriteLine("A chat service is already running");
        }
    }
}
