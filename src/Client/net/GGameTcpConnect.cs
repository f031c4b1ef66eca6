namespace Game;

/// <summary>The connection to the game server.</summary>
[NotReplaceable]
public sealed class GGameTcpConnect() : GTCPConnect(sendLength: 262144)
{
    public const string Name = "TCPConnect";
}
