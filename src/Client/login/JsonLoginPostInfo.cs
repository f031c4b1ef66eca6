namespace Game;

/// <summary>The login request. The property names are the JSON keys, in this order.</summary>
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

    /// <summary>The chosen server; 0 if there is none yet.</summary>
    public int Partition { get; set; }

    public int Subpartition { get; set; }

    public PlayerRegister? ClientInfo { get; set; }
}

/// <summary>The request for the list of servers.</summary>
[ForScripts]
public sealed class JsonServerListPostInfo
{
    public string? version { get; set; }
}

/// <summary>The request for the position in a server's queue.</summary>
[ForScripts]
public sealed class JsonQueuePing
{
    public string? OpenId { get; set; }

    public int Partition { get; set; }
}
