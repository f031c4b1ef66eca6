namespace Game;

/// <summary>The servers that a player can choose from.</summary>
[ForScripts]
public sealed class ServerLstInfo
{
    public int ret { get; set; }

    public string msg { get; set; } = "";

    public ServerLstInfoData data { get; set; } = new();
}

/// <summary>The servers, in the login service's order.</summary>
[ForScripts]
public sealed class ServerLstInfoData
{
    public List<ServerLstInfoServers> servers { get; set; } = [];
}

/// <summary>A server that a player can choose.</summary>
[ForScripts]
public sealed class ServerLstInfoServers
{
    public int id { get; set; }

    public string name { get; set; } = "";

    public string addr { get; set; } = "";

    public int port { get; set; }

    public int status { get; set; }

    public ulong openstamp { get; set; }
}

/// <summary>A group of servers in the list.</summary>
[ForScripts]
public sealed class ZoneInfo
{
    public int zoneid { get; set; }

    public string zonename { get; set; } = "";
}
