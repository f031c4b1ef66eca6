namespace Game;

/// <summary>The connection to the lobby, which handles characters, friends, guilds and mail.</summary>
[NotReplaceable]
public sealed class GLobbyTcpConnect() : GTCPConnect(sendLength: 30720)
{
    public const string Name = "TCPConnectLobby";
}
