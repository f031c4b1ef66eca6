using System.Net;
using System.Net.Sockets;
using Game;
using Servers;

namespace Play.Scenes;

/// <summary>
/// The client of the chat service, driven by hand. The first one that is open has the service, and all others on this machine join
/// it.
/// </summary>
public sealed class ChatDemo : ToolScene<ChatClientDemo>
{
    readonly string folder = Directory.CreateTempSubdirectory("chat-").FullName;
    ChatTrial? service;
    TextServer? texts;

    protected override void Furnish()
    {
        service = new ChatTrial(folder);
        try
        {
            service.Start(ChatTrial.UsualPort);
            texts = new TextServer(TextServer.UsualPort);
        }
        catch (Exception e) when (e is HttpListenerException or SocketException)
        {
            Console.WriteLine("Another one has the chat service already");
        }
        base.Furnish();
    }

    public override void Close()
    {
        base.Close();
        texts?.Dispose();
        service?.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
