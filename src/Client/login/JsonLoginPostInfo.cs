namespace Game;

/// <summary>What the login service is told to log somebody in. The names are the keys on the wire, in this order.</summary>
[ForScripts]
public sealed class JsonLoginPostInfo
{
    public string? Platform { get; set; }

    public string? OpenId { get; set; }

    public string? Token { get; set; }

    public string? ClientId { get; set; }

    public int Os { get; set; }

    public int ChannelId { get; set; }

    public string? Account { get; set; }

    public string? Passwrd { get; set; }

    /// <summary>The chosen server; 0: none yet.</summary>
    public int Partition { get; set; }

    public int Subpartition { get; set; }

    public PlayerRegister? ClientInfo { get; set; }
}

/// <summary>Asks for the servers that can be chosen.</summary>
[ForScripts]
public sealed class JsonServerListPostInfo
{
    public string? version { get; set; }
}

/// <summary>Asks how far somebody has moved up in a server's queue.</summary>
[ForScripts]
public sealed class JsonQueuePing
{
    public string? OpenId { get; set; }

    public int Partition { get; set; }
}
