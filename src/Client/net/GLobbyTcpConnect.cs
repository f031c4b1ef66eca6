namespace Game;

/// <summary>The connection to the lobby: roles, friends, guild and mail.</summary>
[NotReplaceable]
public sealed class GLobbyTcpConnect() : GTCPConnect(sendLength: 30720)
{
    public const string Name = "TCPConnectLobby";
}
